/*
 * Drives one USB instrument: Open picks a device from the platform's list, configures it and opens
 * its interface; commands, answers and events then travel over three pipes, with vendor control
 * requests beside them. Methods that talk to the device get the connection from Opened, which
 * throws when there is none. Reads share ReadPipe, which hands back a status and a byte count,
 * while failed writes and DeviceIo requests throw with the text from USBErrorText. CmdType1 joins
 * these steps into one exchange: announce the command's length, write the command, read the
 * answer.
 */
#include "USBDevice.h"

#include <cstdio>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {
namespace {

constexpr std::chrono::milliseconds pauseBeforeControlRequest{5};
// USB request types: both address the device with a vendor request, and bit 7, the difference
// between 0x40 and 0xC0, makes the data flow to the host.
constexpr std::uint8_t vendorRequestOut = 0x40, vendorRequestIn = 0xC0;
constexpr std::uint8_t announceCommand = 0x97;

constexpr std::pair<usb::Status, const char*> statusTexts[] = {
    {usb::Success, "no error"},
    {usb::GeneralError, "general error"},
    {usb::NotPermitted, "access denied"},
    {usb::BadArgument, "invalid argument"},
    {usb::ExclusiveAccess, "device already open by other process"},
    {usb::Timeout, "I/O Timeout"},
    {usb::Overrun, "data overrun"},
    {usb::Aborted, "transaction aborted"},
    {usb::NotResponding, "device not responding"},
    {usb::PipeStalled, "Pipe has stalled, error needs to be cleared"},
    {usb::TransactionTimeout, "transaction timed out"},
    {usb::NoAsyncPort, "no async port has been opened for interface"},
};

constexpr std::pair<int, const char*> requestNames[] = {
    {0x80, "Measure"},
    {0x81, "ReadFlash"},
    {0x82, "WriteFlash"},
    {0x83, "EraseFlash"},
    {0x85, "GetVersionString"},
    {0x86, "GetFirmwareParameter"},
    {0x87, "GetDeviceStatus"},
    {0x88, "RAMDownload"},
    {0x89, "FirmwareUpdate"},
    {0x8A, "GetChipID"},
    {0x8D, "SetIndicatorLED"},
    {0x8E, "SimulateEvent"},
    {0x8F, "GetInitializationParameter"},
};

// Serves the log only: DeviceIo sends a request whose code isn't in the table all the same.
const char* RequestName(int request) {
    for (const auto& [code, name] : requestNames)
        if (code == request)
            return name;
    return "unknwonCommand";
}

// "<lead>'0x01 02 03'", or nothing.
std::string Quoted(const char* lead, ByteSpan bytes) {
    return bytes.empty() ? "" : lead + ("'0x" + Hexadecimal(bytes, " %02X").substr(1)) + "'";
}

[[noreturn]] void Fail(DeviceError error, const std::string& what, usb::Status status) {
    throw BrightfangException(error, what + " (" + USBErrorText(status) + ")");
}

} // namespace

std::int16_t CountDevices(usb::Ids ids) {
    return std::int16_t(usb::platform()->list(ids).size());
}

std::string USBErrorText(std::uint32_t status) {
    for (const auto& [known, text] : statusTexts)
        if (known == status)
            return text;
    // A status outside the table is split into its top 6 bits, the next 12 and the low 14.
    // 0xE0004057, for instance, gives system 0x38, sub 0x001 and code 0x057.
    char text[80];
    std::snprintf(text, sizeof text, "Unknown USB error: 0x%08X - system: 0x%02X sub: 0x%03X code: 0x%03X", status,
                  status >> 26, status >> 14 & 0xFFF, status & 0x3FFF);
    return text;
}

USBDevice::USBDevice(usb::Ids ids)
    : Loggable("Brightfang.LowLevel.USBDevice")
    , _ids(ids) {}

USBDevice::~USBDevice() {
    // An exception that left a destructor would end the program. The base class is still whole
    // here, so Close can log.
    IgnoringExceptions([this] { Close(); });
}

// --- Opening and closing ---------------------------------------------------------------------------------------------

void USBDevice::Open(std::int16_t index, const std::string& path) {
    // The former connection goes first, even if the checks below then fail; after a failed Open
    // the device is closed.
    Close();
    const std::vector<std::string> paths = _platform->list(_ids);
    if (paths.empty())
        throw BrightfangException(NoSuchUSBDevice, "No devices connected");
    if (index < 0)
        throw BrightfangException(NoSuchUSBDevice, "No such device connected");
    if (std::size_t(index) >= paths.size())
        throw BrightfangException(NoSuchUSBDevice, "No device connected?!");
    // The list is fetched anew on each call, so an index from an earlier look may now mean another
    // instrument; the path tells them apart.
    if (!path.empty() && paths[index] != path)
        throw BrightfangException(NoSuchUSBDevice, "Another device has taken its place");
    _path = paths[index];
    _connection = DealWithDevice(_path);
    WriteFormatted(Message, "Device opened: 0x%08zX", std::size_t(_connection.get()));
}

// The connection stays in a local pointer until all steps have succeeded, so a throw on the way
// releases it and Open never stores a half-opened one.
std::unique_ptr<usb::Connection> USBDevice::DealWithDevice(const std::string& path) const {
    std::unique_ptr<usb::Connection> device;
    if (const usb::Status status = _platform->open(path, device))
        Fail(OpeningFailed, "Unable to open device", status);
    if (device->ids() != _ids)
        throw BrightfangException(OpeningFailed, "Found unwanted device");
    // USB interfaces belong to a configuration, so one must be set before the interface is opened.
    ConfigureDevice(*device);
    const usb::Status status = device->openInterface();
    if (status == usb::ExclusiveAccess)
        throw BrightfangException(OpeningFailed, "Device already open by other process");
    if (status)
        Fail(OpeningFailed, "Unable to open interface", status);
    return device;
}

void USBDevice::ConfigureDevice(usb::Connection& device) const {
    int count = 0, first = 0;
    // A count of zero is refused even when the call itself succeeded, since there would be no
    // first configuration to set.
    if (const usb::Status status = device.countConfigurations(count); status || count == 0)
        Fail(OpeningFailed, "Unable to obtain the number of configurations", status);
    if (const usb::Status status = device.firstConfiguration(first))
        Fail(OpeningFailed, "Unable to get config descriptor for index 0", status);
    if (const usb::Status status = device.setConfiguration(first))
        Fail(OpeningFailed, "Unable to set the configuration", status);
    WriteFormatted(Message, "SetConfiguration on device 0x%08zX", std::size_t(&device));
}

void USBDevice::Close() {
    if (!_connection)
        return;
    // Each pipe has its own guard, so that a failure on one doesn't keep the others from being
    // aborted. This must come before the reset, as Abort needs the open connection.
    for (const Pipe pipe : {AnswerPipe, CommandPipe, EventPipe})
        IgnoringExceptions([&] { Abort(pipe); });
    WriteFormatted(Message, "Device closed: 0x%08zX", std::size_t(_connection.get()));
    _connection.reset();
}

// The reference is good only until Close or the next Open, which destroy the connection.
usb::Connection& USBDevice::Opened() const {
    if (!_connection)
        throw BrightfangException(DeviceNotOpen, "Device not open");
    return *_connection;
}

void USBDevice::Abort(std::uint8_t pipe) {
    const usb::Status status = Opened().abort(pipe);
    WriteFormatted(Message, "Abort pipe %d", pipe);
    if (status)
        throw BrightfangException(AbortFailed, "Device abort failed");
    // Reached only after a successful abort. Clearing the halt sets the data toggles back, so that
    // both ends agree on the next packet.
    ResetDataToggleBitOnDevice(pipe);
}

void USBDevice::ResetDataToggleBitOnDevice(std::uint8_t pipe) {
    const usb::Status status = Opened().clearHalt(pipe);
    WriteFormatted(Message, "ClearPipeStallBothEnds: 0x%08zX (%d)", std::size_t(_connection.get()), pipe);
    if (status)
        throw BrightfangException(ClearingStallFailed, "ClearPipeStallBothEnds");
}

// --- Transfers -------------------------------------------------------------------------------------------------------

bool USBDevice::CmdType1(ByteSpan command, ByteVector& answer, std::size_t capacity, USBTimeoutType timeout) {
    usb::Connection& device = Opened();
    _platform->pause(pauseBeforeControlRequest);
    // The length is split over two 16-bit fields, high half first: a command of 0x12345 bytes is
    // announced as 0x0001 and 0x2345.
    device.control(
        {vendorRequestOut, announceCommand, std::uint16_t(command.size() >> 16), std::uint16_t(command.size())}, {});
    Write(CommandPipe, command, timeout);

    // More room than any answer needs, so that nothing of a long one is left in the pipe for the next command.
    ByteVector scratch(longestAnswer + 1);
    std::size_t count = 0;
    const bool isWhole = ReadPipe(AnswerPipe, scratch, count, timeout) == usb::Success;
    // An answer that fills the scratch buffer has 0x20000 bytes, one more than longestAnswer, and
    // is refused however large the capacity. On each refusal the caller's answer keeps its old
    // content.
    if (!isWhole || count == 0 || count > std::min(capacity, longestAnswer))
        return false;
    answer.assign(scratch.begin(), scratch.begin() + count);
    return true;
}

// The size of data sets the length of the transfer in both directions, so for a read the caller
// sizes it beforehand. Only the low 16 bits of value and index are sent.
void USBDevice::DeviceIo(std::int16_t request, std::uint32_t value, std::uint32_t index, bool toHost,
                         ByteVector& data) {
    usb::Connection& device = Opened();
    _platform->pause(pauseBeforeControlRequest);
    WriteFormatted(Message, "ControlRequest '%s' (0x%02X%s, %zu)", RequestName(request), unsigned(request),
                   toHost ? "" : Quoted(" ", data).c_str(), data.size());
    const usb::Status status = device.control({toHost ? vendorRequestIn : vendorRequestOut, std::uint8_t(request),
                                               std::uint16_t(value), std::uint16_t(index)},
                                              std::span(data).first(std::uint16_t(data.size())));
    // The qualified name is needed because this class's own Write, for pipes, hides the inherited
    // one. Logged before the check, so that failed requests show up too.
    Loggable::Write(Message, "\terr: " + USBErrorText(status) + (toHost ? Quoted(" - ", data) : ""));
    if (status)
        Fail(ControlRequestFailed, "Device IO failed", status);
}

void USBDevice::Write(std::uint8_t pipe, ByteSpan data, USBTimeoutType timeout) {
    usb::Connection& device = Opened();
    WriteFormatted(Message, "Write %zu bytes...", data.size());
    const usb::Status status = device.write(pipe, data, timeout);
    WriteFormatted(Message, "\terr: %s", USBErrorText(status).c_str());
    if (status)
        Fail(WriteFailed, "Device write failed", status);
    WriteDump(data);
}

// A failed read doesn't throw; it shows only as a smaller count. The buffer keeps its size, so the
// result tells how much of it is new.
std::uint32_t USBDevice::ReadX(std::uint8_t pipe, ByteVector& buffer, USBTimeoutType timeout) {
    std::size_t count = 0;
    ReadPipe(pipe, buffer, count, timeout);
    return std::uint32_t(count);
}

void USBDevice::ReadUnknownSize(std::uint8_t pipe, std::list<ByteVector>& chunks, std::size_t chunkSize,
                                USBTimeoutType timeout) {
    chunks.clear();
    // A full chunk may have more behind it, a short one ends the loop. With chunks of 512 bytes,
    // 1300 bytes come as 512, 512 and 276, while 1024 bytes leave an empty third chunk. The test
    // for zero keeps a chunkSize of 0 from looping forever.
    for (bool more = true; more;) {
        ByteVector& chunk = chunks.emplace_back(chunkSize);
        std::size_t count = 0;
        more = ReadPipe(pipe, chunk, count, timeout) == usb::Success && count == chunkSize && count > 0;
        chunk.resize(count);
    }
}

usb::Status USBDevice::ReadPipe(std::uint8_t pipe, ByteVector& buffer, std::size_t& count, USBTimeoutType timeout) {
    usb::Connection& device = Opened();
    WriteFormatted(Message, "Start read %zu bytes on pipe %d...", buffer.size(), pipe);
    // Reads on the event pipe use default timeouts, whatever the caller passed.
    const usb::Status status = device.read(pipe, buffer, count, pipe == EventPipe ? USBTimeoutType{} : timeout);
    WriteFormatted(Message, "\terr: %s - %zu bytes read with timeout %u/%u", USBErrorText(status).c_str(), count,
                   timeout.noData, timeout.completion);
    WriteDump(buffer);
    return status;
}

void USBDevice::WriteDump(ByteSpan bytes) const {
    // Asked first to save the work of making the text: CmdType1 alone has a buffer of 0x20000
    // bytes dumped for each answer.
    if (IsLibraryBound())
        Loggable::Write(Dump, Hexadecimal(bytes, "%02X "));
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
