/*
 * Turns device records, commands and responses into encoded dictionaries and back. Tables pair a
 * key with a member, so that writing and reading use the same names. Reading decodes within
 * limits, then picks values through Fields, which puts an empty value for what is missing or of
 * the wrong type; the few values that must be there are checked separately. A refusal is an empty
 * optional or a null reference.
 */
#include "Payloads.h"

#include "Coder.h"

namespace corvane {
namespace {

constexpr std::size_t longestRecord = 64 << 10; // every receiver keeps it
constexpr DecodingLimits small{.objects = 2048, .entries = 256};
// A response may carry long series of readings, so it gets 1048576 objects where records and
// commands get 2048.
constexpr DecodingLimits readings{.objects = 1 << 20, .entries = 256};

template<class Owner, class Value>
struct Field {
    const char* key;
    Value Owner::* member;
};

// A new text needs only a row here: toPayload() counts and writes the rows, and recordFrom() reads
// them.
constexpr Field<DeviceRecord, Ref<const String>> recordTexts[] = {
    {"name", &DeviceRecord::name},
    {"path", &DeviceRecord::path},
    {"serial", &DeviceRecord::serialNumber},
    {"mode", &DeviceRecord::mode},
    {"version", &DeviceRecord::serviceVersion},
    {"lock", &DeviceRecord::lockHolder},
};
constexpr Field<DeviceRecord, bool> recordFlags[] = {
    {"software", &DeviceRecord::softwareMeasure},
    {"connected", &DeviceRecord::connected},
    {"available", &DeviceRecord::available},
    {"enabled", &DeviceRecord::enabled},
    {"proxy", &DeviceRecord::proxy},
};
constexpr Field<Command, Ref<const String>> commandTexts[] = {
    {"name", &Command::name}, {"device", &Command::deviceName}, {"path", &Command::devicePath}};
constexpr Field<Receipt, Ref<const String>> receiptTexts[] = {{"pid", &Receipt::process},
                                                              {"source", &Receipt::source},
                                                              {"context", &Receipt::context},
                                                              {"ticket", &Receipt::ticket}};

// --- Writing

template<class Owner>
void writeTexts(Encoder& out, const Owner& owner, const auto& fields) {
    for (const auto& field : fields)
        out.key(field.key).string(view((owner.*field.member).get()));
}

void write(Encoder& out, const Array* array) {
    // A null array goes out as an empty one, so the reader finds an array either way.
    array ? out.object(array) : out.beginArray(0);
}

void write(Encoder& out, const Command& command) {
    // The count must match the keys that follow: three texts with args, data and receipt make 6.
    out.beginDictionary(std::size(commandTexts) + 3);
    writeTexts(out, command, commandTexts);
    out.key("args").object(command.arguments.get());
    out.key("data").object(command.data.get());
    out.key("receipt").beginDictionary(std::size(receiptTexts));
    // A command must have its receipt by now, since it is dereferenced here.
    writeTexts(out, *command.receipt, receiptTexts);
}

void write(Encoder& out, const MeasurementSet& set) {
    out.beginArray(set.measurements.size());
    for (const auto& measurement : set.measurements) {
        out.beginDictionary(2);
        out.key("mode").string(view(measurement->mode.get()));
        out.key("colors").beginArray(measurement->colors.size());
        for (const auto& color : measurement->colors) {
            out.beginDictionary(3);
            out.key("space").string(view(color->space.get()));
            write(out.key("values"), color->values.get());
            out.key("attributes").object(color->attributes.get());
        }
    }
}

// --- Reading

// The fields of what should be a dictionary. One that is missing, or of another type, reads as empty.
class Fields {
public:
    // Keeps a bare pointer into the decoded tree, so the root must outlive this object and the
    // spans that elements() gives.
    explicit Fields(const Object* object)
        : _dictionary(castTo<Dictionary, Type::Dictionary>(object)) {}

    const Object* operator[](const char* key) const { return _dictionary ? _dictionary->value(key) : nullptr; }
    Ref<const String> text(const char* key) const {
        const String* string = asString((*this)[key]);
        return string ? Ref(string) : corvane::text("");
    }
    int number(const char* key) const {
        const auto* number = castTo<Number, Type::Number>((*this)[key]);
        return number ? static_cast<int>(number->integer()) : 0;
    }
    Ref<const Data> data(const char* key) const { return Ref(castTo<Data, Type::Data>((*this)[key])); }
    std::span<const Ref<const Object>> elements(const char* key) const {
        const Array* array = asArray((*this)[key]);
        return array ? std::span(array->values) : std::span<const Ref<const Object>>();
    }
    Ref<const Array> texts(const char* key) const {
        auto texts = make<Array>();
        // Elements that are no strings are left out and the rest move up: "1", 5, "2" gives "1",
        // "2".
        std::ranges::copy_if(elements(key), std::back_inserter(texts->values),
                             [](const auto& element) { return asString(element.get()); });
        return texts;
    }
    void readDictionary(const char* key, Dictionary& target) const {
        // Without a dictionary under the key, the target keeps the entries it had.
        if (const Dictionary* found = Fields((*this)[key])._dictionary)
            target.entries = found->entries;
    }
    template<class Owner>
    void readTexts(Owner& owner, const auto& fields) const {
        for (const auto& field : fields)
            owner.*field.member = text(field.key);
    }

private:
    const Dictionary* const _dictionary;
};

// Turns empty texts into null. text() gives an empty one for a missing field, so missing and empty
// end up the same.
void dropIfEmpty(std::initializer_list<Ref<const String>*> strings) {
    for (Ref<const String>* string : strings)
        if ((*string)->view().empty())
            *string = nullptr;
}

Ref<const Command> readCommand(const Fields& fields) {
    auto command = make<Command>("");
    fields.readTexts(*command, commandTexts);
    dropIfEmpty({&command->deviceName, &command->devicePath});
    fields.readDictionary("args", *command->arguments);
    command->data = fields.data("data");
    const auto receipt = make<Receipt>();
    Fields(fields["receipt"]).readTexts(*receipt, receiptTexts);
    command->receipt = receipt;
    // By now a missing name has become an empty one, so the field itself is asked again: a command
    // with an empty name passes, one without a name is refused.
    return asString(fields["name"]) ? command : nullptr;
}

Ref<const Measurement> readMeasurement(const Fields& fields) {
    auto measurement = make<Measurement>();
    measurement->mode = fields.text("mode");
    dropIfEmpty({&measurement->mode});
    for (const auto& element : fields.elements("colors")) {
        // An element that is no dictionary still gives a colour, with nothing in it, so the number
        // of colours is kept.
        const Fields colorFields(element.get());
        auto color = make<MeasurementColor>();
        color->space = colorFields.text("space");
        color->values = colorFields.texts("values");
        colorFields.readDictionary("attributes", *color->attributes);
        measurement->colors.push_back(color);
    }
    return measurement;
}

} // namespace

std::vector<std::uint8_t> toPayload(const DeviceRecord& record) {
    // Works on a copy, since the path that is sent is the one devicePath() gives, not the stored
    // one.
    DeviceRecord located = record;
    located.path = Ref(record.devicePath());
    Encoder out;
    // Six texts, five flags, and modes, calibration and attributes make 14 keys.
    out.beginDictionary(std::size(recordTexts) + std::size(recordFlags) + 3);
    writeTexts(out, located, recordTexts);
    write(out.key("modes"), record.modes.get());
    out.key("calibration").whole(record.calibration);
    for (const auto& field : recordFlags)
        out.key(field.key).flag(record.*field.member);
    out.key("attributes").object(record.attributes.get());
    return std::move(out.bytes);
}

std::vector<std::uint8_t> toPayload(const Command& command) {
    Encoder out;
    write(out, command);
    return std::move(out.bytes);
}

std::vector<std::uint8_t> toPayload(const CommandResponse& response) {
    Encoder out;
    out.beginDictionary(5);
    write(out.key("command"), *response.command);
    out.key("code").whole(response.code);
    out.key("message").string(view(response.message.get()));
    out.key("data").object(response.data.get());
    out.key("set");
    // No set goes out as a null object and an empty set as an empty array, so that responseFrom()
    // can tell them apart.
    response.set ? write(out, *response.set) : out.object(nullptr);
    return std::move(out.bytes);
}

std::optional<DeviceRecord> recordFrom(std::span<const std::uint8_t> payload) {
    // Judged before any decoding. A payload of exactly 65536 bytes still passes.
    if (payload.size() > longestRecord)
        return {};
    const auto root = decode(payload.data(), payload.size(), small);
    const Fields fields(root.get());
    DeviceRecord record;
    fields.readTexts(record, recordTexts);
    // The serial number and the mode may stay empty texts. The four listed here become null, which
    // the check of name and path below relies on.
    dropIfEmpty({&record.name, &record.path, &record.serviceVersion, &record.lockHolder});
    record.modes = fields.texts("modes");
    record.calibration = fields.number("calibration");
    for (const auto& field : recordFlags)
        record.*field.member = fields.number(field.key);
    fields.readDictionary("attributes", *record.attributes);
    if (!record.name || !record.path)
        return {};
    return record;
}

Ref<const Command> commandFrom(std::span<const std::uint8_t> payload) {
    // The decoded root is a temporary that lives to the end of this statement, and so as long as
    // readCommand() needs it.
    return readCommand(Fields(decode(payload.data(), payload.size(), small).get()));
}

Ref<const CommandResponse> responseFrom(std::span<const std::uint8_t> payload) {
    const auto root = decode(payload.data(), payload.size(), readings);
    const Fields fields(root.get());
    const auto command = readCommand(Fields(fields["command"]));
    if (!command || !castTo<Number, Type::Number>(fields["code"])) // no code is no success
        return nullptr;
    auto response = make<CommandResponse>(*command);
    response->code = fields.number("code");
    response->message = fields.text("message");
    response->data = fields.data("data");
    if (asArray(fields["set"])) {
        auto set = make<MeasurementSet>();
        for (const auto& element : fields.elements("set"))
            set->measurements.push_back(readMeasurement(Fields(element.get())));
        response->set = set;
    }
    return response;
}

} // namespace corvane
