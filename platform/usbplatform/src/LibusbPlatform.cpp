/*
 * Reaches real USB devices through libusb. LibusbPlatform walks the bus afresh for list() and
 * open() and names a device by its folder in sysfs, so a path from list() can be handed to open()
 * later. open() wraps the libusb handle in a LibusbConnection, whose openInterface() must succeed
 * before read(), write(), abort() or clearHalt() find a pipe. Both directions run through one
 * transfer(), which waits for an asynchronous transfer that abort() may cancel from another
 * thread. The libusb context is shared by the platform and its connections and ends with the last
 * of them.
 */
#include "LibusbPlatform.h"

#include <libusb.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>

namespace usb {
namespace {

// The freeing function is part of the type, so the smart pointers below carry no extra state and
// don't call it for null.
template<auto Free>
struct Freeing {
    void operator()(auto* object) const { Free(object); }
};
using Context = std::shared_ptr<libusb_context>;
using Device = std::unique_ptr<libusb_device, Freeing<libusb_unref_device>>;
using Handle = std::unique_ptr<libusb_device_handle, Freeing<libusb_close>>;
using Transfer = std::unique_ptr<libusb_transfer, Freeing<libusb_free_transfer>>;
using Configuration = std::unique_ptr<libusb_config_descriptor, Freeing<libusb_free_config_descriptor>>;

// Some libusb calls answer a count instead of zero, as a control transfer does with its bytes, so
// anything from zero up is Success. Callers test the result with a plain if, which relies on
// Success being zero.
Status statusOfCall(int result) {
    switch (result) {
    case LIBUSB_ERROR_INVALID_PARAM:
        return BadArgument;
    case LIBUSB_ERROR_ACCESS:
        return NotPermitted;
    case LIBUSB_ERROR_BUSY:
        return ExclusiveAccess;
    case LIBUSB_ERROR_TIMEOUT:
        return Timeout;
    case LIBUSB_ERROR_OVERFLOW:
        return Overrun;
    case LIBUSB_ERROR_PIPE:
        return PipeStalled;
    case LIBUSB_ERROR_NO_DEVICE:
        return NotResponding;
    default:
        return result >= 0 ? Success : GeneralError;
    }
}

// For transfers that were submitted and then ended. Running out of time here is
// TransactionTimeout, while a synchronous call that does so gives Timeout.
Status statusOfTransfer(libusb_transfer_status status) {
    switch (status) {
    case LIBUSB_TRANSFER_COMPLETED:
        return Success;
    case LIBUSB_TRANSFER_TIMED_OUT:
        return TransactionTimeout;
    case LIBUSB_TRANSFER_CANCELLED:
        return Aborted;
    case LIBUSB_TRANSFER_STALL:
        return PipeStalled;
    case LIBUSB_TRANSFER_NO_DEVICE:
        return NotResponding;
    case LIBUSB_TRANSFER_OVERFLOW:
        return Overrun;
    default:
        return GeneralError;
    }
}

// Zeroed beforehand, so a failed query would read as ids of 0 and no configurations.
libusb_device_descriptor descriptorOf(libusb_device* device) {
    libusb_device_descriptor descriptor{};
    libusb_get_device_descriptor(device, &descriptor);
    return descriptor;
}

Ids idsOf(libusb_device* device) {
    const libusb_device_descriptor descriptor = descriptorOf(device);
    return {descriptor.idVendor, descriptor.idProduct};
}

// The device's folder under /sys/devices: the path by which the device service knows it.
std::string pathOf(libusb_device* device) {
    // Seven ports are the deepest chain that USB allows.
    std::uint8_t ports[7];
    const int depth = libusb_get_port_numbers(device, ports, sizeof ports);
    // Bus 1 with the ports 2 and 3 gives "1-2.3": a dash before the first port, dots before the
    // others. With no ports, or an error below zero, the loop adds nothing.
    std::string link = "/sys/bus/usb/devices/" + std::to_string(libusb_get_bus_number(device));
    for (int i = 0; i < depth; ++i)
        link += (i == 0 ? '-' : '.') + std::to_string(ports[i]);
    std::error_code missing;
    // The entry is a symbolic link into /sys/devices. If it can't be resolved, the link itself
    // serves as the path, so list() and open() still agree on it.
    const std::filesystem::path folder = std::filesystem::canonical(link, missing);
    return missing ? link : folder.string();
}

class LibusbConnection : public Connection {
public:
    LibusbConnection(Context context, Handle handle)
        : _context(std::move(context))
        , _handle(std::move(handle)) {}
    // The interface is released here while the handle is still open; the members go only after
    // this body.
    ~LibusbConnection() override {
        if (_interface >= 0)
            libusb_release_interface(_handle.get(), _interface);
    }

    Ids ids() override { return idsOf(device()); }

    Status countConfigurations(int& count) override {
        count = descriptorOf(device()).bNumConfigurations;
        return Success;
    }

    Status firstConfiguration(int& value) override {
        // Stays null if the call fails; then value is left alone and only the status tells of it.
        libusb_config_descriptor* found = nullptr;
        const Status status = statusOfCall(libusb_get_config_descriptor(device(), 0, &found));
        if (const Configuration configuration{found})
            value = configuration->bConfigurationValue;
        return status;
    }

    // Setting the active one again would fail while somebody holds the interface.
    Status setConfiguration(int value) override {
        // No configuration has the number -1, so if the query fails, a real number is still passed
        // on to be set.
        int active = -1;
        libusb_get_configuration(_handle.get(), &active);
        return active == value ? Success : statusOfCall(libusb_set_configuration(_handle.get(), value));
    }

    // Claims the first interface of the active configuration, in its first alternate setting, and
    // numbers its endpoints as pipes from 1 in descriptor order. The list must be complete before
    // transfers start, since transfer() keeps a reference to an entry that a growing vector would
    // move.
    Status openInterface() override {
        libusb_config_descriptor* found = nullptr;
        if (const Status status = statusOfCall(libusb_get_active_config_descriptor(device(), &found)))
            return status;
        const Configuration configuration(found);
        if (configuration->bNumInterfaces == 0 || configuration->interface[0].num_altsetting == 0)
            return NoDevice;
        const libusb_interface_descriptor& first = configuration->interface[0].altsetting[0];
        if (const Status status = statusOfCall(libusb_claim_interface(_handle.get(), first.bInterfaceNumber)))
            return status;
        // Noted only after the claim succeeded, so the destructor never releases an interface that
        // this connection doesn't hold.
        _interface = first.bInterfaceNumber;
        for (const libusb_endpoint_descriptor& endpoint : std::span(first.endpoint, first.bNumEndpoints))
            _pipes.push_back(
                {endpoint.bEndpointAddress, std::uint8_t(endpoint.bmAttributes & LIBUSB_TRANSFER_TYPE_MASK)});
        return Success;
    }

    Status control(const ControlRequest& request, std::span<std::uint8_t> data) override {
        constexpr unsigned longestControlTransfer = 5000; // ms, by the USB standard
        return statusOfCall(libusb_control_transfer(_handle.get(), request.type, request.request, request.value,
                                                    request.index, data.data(), std::uint16_t(data.size()),
                                                    longestControlTransfer));
    }

    Status read(int pipe, std::span<std::uint8_t> buffer, std::size_t& count, Timeouts timeouts) override {
        return transfer(pipe, LIBUSB_ENDPOINT_IN, buffer, count, timeouts);
    }

    // A transfer that completes with fewer bytes than given counts as GeneralError, since the
    // caller gets no count to notice it by.
    Status write(int pipe, std::span<const std::uint8_t> data, Timeouts timeouts) override {
        std::size_t count = 0;
        const std::span bytes(const_cast<std::uint8_t*>(data.data()), data.size()); // libusb only reads them
        const Status status = transfer(pipe, LIBUSB_ENDPOINT_OUT, bytes, count, timeouts);
        return status == Success && count != data.size() ? GeneralError : status;
    }

    // Only asks for the cancellation. The thread waiting in transfer() gets Aborted once libusb
    // has finished the transfer. With nothing waiting this is a Success without effect on later
    // transfers.
    Status abort(int pipe) override {
        if (!exists(pipe))
            return BadArgument;
        // transfer() clears the pointer under this lock before it frees the transfer, so what is
        // found here is still alive.
        const std::lock_guard lock(_mutex);
        if (libusb_transfer* waiting = _pipes[pipe - 1].waiting)
            libusb_cancel_transfer(waiting);
        return Success;
    }

    Status clearHalt(int pipe) override {
        return exists(pipe) ? statusOfCall(libusb_clear_halt(_handle.get(), _pipes[pipe - 1].address)) : BadArgument;
    }

private:
    struct Pipe {
        std::uint8_t address, type;
        // Points to the transfer from its submission until its end was noticed, and is null
        // otherwise.
        libusb_transfer* waiting = nullptr;
    };

    libusb_device* device() const { return libusb_get_device(_handle.get()); }
    // Pipe numbers start at 1, so pipe n is entry n - 1 of the list. With an empty list no number
    // exists.
    bool exists(int pipe) const { return pipe >= 1 && std::size_t(pipe) <= _pipes.size(); }

    // Asynchronous, since only such a transfer can be cancelled from another thread.
    Status transfer(int number, int direction, std::span<std::uint8_t> bytes, std::size_t& count, Timeouts timeouts) {
        count = 0;
        if (!exists(number) || (_pipes[number - 1].address & LIBUSB_ENDPOINT_DIR_MASK) != direction)
            return BadArgument;
        Pipe& pipe = _pipes[number - 1];
        const Transfer transfer(libusb_alloc_transfer(0));
        if (!transfer)
            return GeneralError;

        // The callback sets it through user_data. It lives on this stack, as the transfer's owner
        // does, so the method must not return while a submitted transfer is unfinished.
        int done = 0;
        const auto finished = [](libusb_transfer* transfer) { *static_cast<int*>(transfer->user_data) = 1; };
        // libusb takes a timeout of 0 as no limit, hence the translation of Timeouts::never.
        libusb_fill_bulk_transfer(transfer.get(), _handle.get(), pipe.address, bytes.data(), int(bytes.size()),
                                  finished, &done, timeouts.completion == Timeouts::never ? 0 : timeouts.completion);
        // Bulk and interrupt transfers are filled in alike, so the type from the endpoint's
        // descriptor replaces the bulk type that the fill function set.
        transfer->type = pipe.type;

        // Held over submission and noting, so that abort() can't come between them and miss a
        // transfer that is already under way. A transfer that was refused has no callback to wait
        // for, so its status is returned at once.
        std::unique_lock lock(_mutex);
        if (const Status status = statusOfCall(libusb_submit_transfer(transfer.get())))
            return status;
        pipe.waiting = transfer.get();
        lock.unlock();
        // Another thread may handle the event that ends this transfer; libusb looks at done so as
        // not to sleep on after that. If event handling fails, the transfer is cancelled, but the
        // loop goes on until the callback has come, because libusb may use the buffer until then.
        // An interrupted call is just repeated.
        while (!done)
            if (const int result = libusb_handle_events_completed(_context.get(), &done);
                result < 0 && result != LIBUSB_ERROR_INTERRUPTED)
                libusb_cancel_transfer(transfer.get());
        lock.lock();
        pipe.waiting = nullptr;
        // Told even when the status is a failure, so a read that timed out or was aborted still
        // reports the bytes that arrived.
        count = std::size_t(transfer->actual_length);
        return statusOfTransfer(transfer->status);
    }

    // Declared before the handle and so destroyed after it: libusb needs its handles closed before
    // the context ends.
    const Context _context;
    const Handle _handle;
    int _interface = -1;
    std::vector<Pipe> _pipes;
    std::mutex _mutex; // for the pipes' waiting transfers
};

class LibusbPlatform : public USBPlatform {
public:
    // If libusb can't start, the context stays null, devices() is empty, list() finds nothing and
    // open() answers NoDevice.
    LibusbPlatform() {
        if (libusb_context* context = nullptr; libusb_init(&context) == LIBUSB_SUCCESS)
            _context.reset(context, libusb_exit);
    }

    std::vector<std::string> list(Ids ids) override {
        std::vector<std::string> paths;
        for (const Device& device : devices())
            if (idsOf(device.get()) == ids)
                paths.push_back(pathOf(device.get()));
        // Makes the order independent of the one in which libusb enumerates.
        std::ranges::sort(paths);
        return paths;
    }

    // Looks for the path among the devices present now. On failure the caller's connection is left
    // as it was. The open handle keeps a reference of its own to the device, so the list may go.
    Status open(const std::string& path, std::unique_ptr<Connection>& connection) override {
        for (const Device& device : devices()) {
            if (pathOf(device.get()) != path)
                continue;
            libusb_device_handle* handle = nullptr;
            const Status status = statusOfCall(libusb_open(device.get(), &handle));
            if (status == Success)
                connection = std::make_unique<LibusbConnection>(_context, Handle(handle));
            return status;
        }
        return NoDevice;
    }

private:
    std::vector<Device> devices() const {
        libusb_device** list = nullptr;
        const auto count = _context ? libusb_get_device_list(_context.get(), &list) : -1;
        if (count < 0)
            return {};
        // The list comes with one reference for each device, which the Device objects take over.
        // Hence the 0 below: it frees the array alone, where a 1 would drop the same references a
        // second time.
        std::vector<Device> devices(list, list + count);
        libusb_free_device_list(list, 0);
        return devices;
    }

    Context _context;
};

} // namespace

std::shared_ptr<USBPlatform> makeLibusbPlatform() {
    return std::make_shared<LibusbPlatform>();
}

} // namespace usb
