#include "SimulatedDevice.h"

#include "Coder.h"
#include "DeviceCenter.h"
#include "LocalTransport.h"
#include "ScreenProbe.h"

#include <corvanedevice/constants.h>
#include <corvanedevice/objects.h>
#include <corvanedevice/simulated.h>

#include <array>

namespace corvane {
namespace {

bool isOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

template<class Range, class Convert>
Ref<const Array> arrayOf(const Range& range, Convert convert) {
    auto array = make<Array>();
    for (const auto& element : range)
        array->values.push_back(convert(element));
    return array;
}

Ref<const Object> toObject(const simulation::Attribute& attribute) {
    struct {
        Ref<const Object> operator()(const std::string& value) const { return text(value); }
        Ref<const Object> operator()(int value) const { return make<const Number>(YKIndex(value)); }
        Ref<const Object> operator()(const std::vector<std::string>& values) const { return texts(values); }
        Ref<const Object> operator()(const std::map<std::string, int>& values) const {
            auto dictionary = make<Dictionary>();
            for (const auto& [key, value] : values)
                dictionary->set(text(key).get(), make<const Number>(YKIndex(value)).get());
            return dictionary;
        }
    } convert;
    return std::visit(convert, attribute);
}

Ref<const Dictionary> toDictionary(const simulation::Texts& entries) {
    auto dictionary = make<Dictionary>();
    for (const auto& [key, value] : entries)
        dictionary->set(text(key).get(), text(value).get());
    return dictionary;
}

void describe(DeviceRecord& record, const simulation::Record& instrument) {
    record.name = text(instrument.name);
    record.serialNumber = text(instrument.serialNumber);
    record.mode = text(instrument.mode);
    record.modes = texts(instrument.modes);
    record.calibration = instrument.calibration;
    record.softwareMeasure = instrument.softwareMeasure;
    for (const auto& [key, value] : instrument.attributes)
        record.attributes->set(text(key).get(), toObject(value).get());
}

Ref<const MeasurementColor> toColor(const simulation::Representation& representation) {
    auto color = make<MeasurementColor>();
    color->space = text(representation.space);
    color->values = arrayOf(representation.values, [](double value) { return text(decimal(value)); });
    for (const auto& [key, value] : representation.attributes)
        color->attributes->set(text(key).get(), text(value).get());
    return color;
}

Ref<const MeasurementSet> toSet(const std::vector<simulation::Reading>& readings) {
    auto set = make<MeasurementSet>();
    for (const auto& reading : readings) {
        auto measurement = make<Measurement>();
        measurement->mode = text(reading.mode);
        for (const auto& representation : reading.colors)
            measurement->colors.push_back(toColor(representation));
        set->measurements.push_back(measurement);
    }
    return set;
}

Ref<const Data> toData(const simulation::Answer& answer) {
    auto data = make<Data>();
    if (answer.list.empty())
        data->bytes.assign(answer.text.begin(), answer.text.end());
    else
        data->bytes = encode(arrayOf(answer.list, toDictionary).get());
    return data;
}

void fill(CommandResponse& response, const simulation::Answer& answer) {
    response.code = answer.code;
    response.message = text("");
    if (!answer.readings.empty())
        response.set = toSet(answer.readings);
    if (!answer.text.empty() || !answer.list.empty())
        response.data = toData(answer);
}

simulation::Command toCommand(const Command& command) {
    simulation::Command result{std::string(view(command.name.get())), {}};
    for (const auto& entry : command.arguments->entries)
        if (const String* value = textOf(entry.value.get()))
            result.arguments.emplace(entry.key->view(), value->view());
    return result;
}

bool fromHardware(const Command& command) {
    return view(asString(command.arguments->value("source"))) == "hardware";
}

} // namespace

SimulatedDevice::SimulatedDevice(const simulation::InstrumentSettings& settings, simulation::Scene& scene,
                                 LocalTransport& transport, DeviceCenter& center)
    : _transport(transport)
    , _center(center)
    , _instrument(simulation::makeInstrument(settings, scene, *this)) {}

// --- From the instrument

void SimulatedDevice::statusChanged() {
    DeviceRecord record;
    record.connected = record.available = record.enabled = true;
    describe(record, _instrument->record());
    if (_instrument->attached())
        _transport.postStatus(std::move(record));
    else
        _transport.postClose(std::move(record));
}

void SimulatedDevice::buttonPressed(const std::string& command) {
    if (command == "Measure")
        announce("BeginMeasure", "hardware");
    _transport.postCommand(ownCommand(command, "hardware"));
}

void SimulatedDevice::answerUnasked(const std::string& command) {
    answer(*ownCommand(command, nullptr), {});
}

std::optional<simulation::Host::Request> SimulatedDevice::request() {
    return pageRequest();
}

int SimulatedDevice::requestedSheet() {
    return sheetRequest();
}

bool SimulatedDevice::isAllHeard() const {
    return _transport.isAllHeard();
}

// --- To the instrument

Ref<Command> SimulatedDevice::ownCommand(const std::string& name, const char* source) const {
    auto command = make<Command>(name);
    command->deviceName = text(_instrument->record().name);
    command->devicePath = text(_instrument->record().path);
    if (source)
        command->arguments->set(kYKDeviceCommandArgSource, text(source).get());
    _center.stamp(*command);
    return command;
}

void SimulatedDevice::announce(const char* name, const char* source) {
    answer(*ownCommand(name, source), {});
}

void SimulatedDevice::answer(const Command& command, const simulation::Answer& answer) {
    auto response = make<CommandResponse>(command);
    fill(*response, answer);
    _transport.postResponse(response);
}

bool SimulatedDevice::calibratesByButton() const {
    return YKStringGetBoolValue(text(_instrument->record().text("AutoCalibratesOnButtonPress")).get());
}

int SimulatedDevice::refusal(const Command& command) const {
    const auto& record = _instrument->record();
    const std::string_view name = command.name->view();
    const bool byButton = fromHardware(command);
    if (name == "Calibrate" && byButton && !calibratesByButton())
        return simulation::NoCalibrationByButton;
    if (name == "SetMode" && record.calibration == -1)
        return simulation::CalibrationRunning;
    if (name != "Measure")
        return 0;
    if (record.calibration != 1 && !_instrument->measuresUncalibrated())
        return calibratesByButton() ? simulation::NotCalibrated : simulation::NoCalibrationByButton;
    return byButton || record.softwareMeasure ? 0 : simulation::NoSoftwareMeasurement;
}

void SimulatedDevice::receive(const Command& command) {
    const std::string_view path = view(command.devicePath.get()), name = command.name->view();
    if (!_instrument->attached() || (!path.empty() && path != _instrument->record().path))
        return;
    if (isOneOf(name, {"Poll", "poll", "Status"}))
        return statusChanged();
    if (isOneOf(name, {"Enable", "Disable", "Lock", "Unlock", "Quit"}))
        return answer(command, {});
    if (isOneOf(name, {"Calibrate", "CalibrateBlack"}))
        announce("BeginCalibrate", nullptr);
    if (const int code = refusal(command))
        return answer(command, {code});
    _instrument->command(toCommand(command), [this, command = Ref<const Command>(&command)](const auto& reply) {
        answer(*command, reply);
    });
}

} // namespace corvane

// --- The same conversions for the plug-in that carries an instrument in a process of its own

void YKSimulationDescribeDevice(YKDeviceRef device, const simulation::Record* record) {
    if (!device || !record)
        return;
    const std::lock_guard lock(device->mutex);
    corvane::describe(corvane::edit(device)->record, *record);
}

void YKSimulationReadCommand(YKDeviceCommandRef command, simulation::Command* result) {
    if (command && result)
        *result = corvane::toCommand(*command);
}

void YKSimulationFillResponse(YKDeviceCommandResponseRef response, const simulation::Answer* answer) {
    if (response && answer)
        corvane::fill(*corvane::edit(response), *answer);
}
