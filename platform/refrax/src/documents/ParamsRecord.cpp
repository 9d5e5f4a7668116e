/*
 * Turns a parameter object into a flat list of named texts and colour lists, and back. The parts
 * describe themselves through eachField, which hands each field's name and value to a visitor;
 * FieldWriter and FieldReader are the two visitors, so both directions share one list of names.
 * Nested parts are walked recursively with a dotted prefix. store() writes the part that belongs
 * to the kind, while restore() fills a fresh object and hands it over only when every value has
 * been accepted.
 */
#include "documents/ParamsRecord.h"

#include "documents/StoredColour.h"

#include <charconv>
#include <cmath>
#include <unordered_map>

namespace {

// The same number as unreadableDocument, so callers see a senseless value and a damaged text
// alike.
constexpr RFStatus senselessValue = 44;
// The position is the numeric value of the kind, so the order must follow the enum. These texts
// stand in stored documents; renaming one makes restore() refuse the older ones.
constexpr const wchar_t* kindNames[] = {L"", L"Printer", L"Display", L"Link"}; // by ParamsKind

template<class T>
concept Arithmetic = std::is_arithmetic_v<T>;

// True for types with a static eachField that takes the part and a visitor. It steers such types
// to the recursive overloads below.
template<class Part>
concept HasFields = requires(Part& part) { Part::eachField(part, [](auto&&...) {}); };

// --- Values as texts: numbers are separated by blanks

template<Arithmetic Number>
void append(std::string& text, Number number) {
    // The blank goes before each number but the first, so 380 and 0.5 give "380 0.5" with nothing
    // trailing.
    if (!text.empty())
        text += ' ';
    // Without a given precision to_chars picks the shortest digits that read back as the same
    // number, regardless of locale. For a double 32 characters are ample.
    char digits[32];
    if constexpr (std::is_same_v<Number, bool>)
        text += number ? '1' : '0';
    else
        text.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

template<Arithmetic Number>
Number takeNumber(std::string_view& text) {
    // from_chars has no form for bool, so one is read as an int, and anything but 0 counts as
    // true.
    std::conditional_t<std::is_same_v<Number, bool>, int, Number> number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // An empty text, a word or a number out of range fails in from_chars. It does accept "inf" and
    // "nan", hence the second test.
    require(error == std::errc() && std::isfinite(double(number)), senselessValue);
    // Moves the caller's view past the number and one blank, so repeated calls walk through a
    // list: "380 10" yields 380 and leaves "10".
    text.remove_prefix(end - text.data());
    if (text.starts_with(' '))
        text.remove_prefix(1);
    return Number(number);
}

// --- The light that prints are seen under

struct Light {
    // These defaults hold for fields that a record lacks, so a light without a type is read as
    // D50.
    int type = YK_ILLUMINANT_D50;
    double kelvin = 0;
    std::string name;
    std::vector<double> spectrum; // of a light of its own, with its wavelengths
    double first = 0, interval = 0;

    // Serves writing with a const light and reading with a mutable one. The names are part of the
    // stored form: after a change, older records would fall back to the defaults.
    static void eachField(auto& light, auto&& visit) {
        visit("Type", light.type);
        visit("Temperature", light.kelvin);
        visit("Name", light.name);
        visit("Spectrum", light.spectrum);
        visit("SpectrumStart", light.first);
        visit("SpectrumInterval", light.interval);
    }

    explicit Light(const _YKIlluminant& illuminant)
        : type(illuminant.type)
        , kelvin(illuminant.kelvin)
        , name(illuminant.name) {
        if (!illuminant.spectrum)
            return;
        const auto samples = illuminant.spectrum->coordinates();
        spectrum.assign(samples.begin(), samples.end());
        first = illuminant.spectrum->sampling.first;
        interval = illuminant.spectrum->sampling.interval;
    }
    Light() = default;

    // The name is set after the light is built, so the stored one replaces whatever the factory
    // gave it.
    Ref<_YKIlluminant> illuminant() const {
        auto illuminant = makeIlluminant();
        illuminant->name = name;
        return illuminant;
    }

private:
    Ref<_YKIlluminant> makeIlluminant() const {
        if (type == YK_ILLUMINANT_DAYLIGHT)
            return _YKIlluminant::daylight(kelvin);
        if (type == YK_ILLUMINANT_TUNGSTEN)
            return _YKIlluminant::tungsten(kelvin);
        if (type != YK_ILLUMINANT_CUSTOM)
            return _YKIlluminant::standard(type);
        // Besides refusing a custom light without samples, this keeps size() - 1 below from
        // wrapping round.
        require(!spectrum.empty(), senselessValue);
        const auto colour = Ref<_YKColor>::adopt(newColour(YK_SPECTRAL, spectrum));
        // The last wavelength isn't stored but derived: 36 samples from 380 in steps of 10 end at
        // 380 + 35 * 10 = 730.
        colour->sampling = {first, first + double(spectrum.size() - 1) * interval, interval};
        return _YKIlluminant::custom(*colour);
    }
};

// --- Both ways through the fields

class FieldWriter {
public:
    explicit FieldWriter(records::Parameters& record, std::string prefix = {})
        : record(record)
        , prefix(std::move(prefix)) {}

    // Some fields come with further arguments after the value. They are accepted and ignored here,
    // as in FieldReader.
    template<class Value, class... Allowed>
    void operator()(const char* name, const Value& value, Allowed...) {
        write(prefix + name, value);
    }

private:
    void writeText(const std::string& name, const std::string& text) {
        record.append_Field();
        record.back_Field().set_Name(lmx::to_wide(name));
        record.back_Field().set_Value(lmx::to_wide(text));
    }

    // Has to remain a plain overload: char is an arithmetic type, so the template for number lists
    // would otherwise take a string and write its characters as numbers.
    void write(const std::string& name, const std::string& text) { writeText(name, text); }
    template<Arithmetic Number>
    void write(const std::string& name, Number number) {
        std::string text;
        append(text, number);
        writeText(name, text);
    }
    template<class Numbers>
    requires Arithmetic<typename Numbers::value_type>
    void write(const std::string& name, const Numbers& numbers) {
        std::string text;
        for (const auto number : numbers)
            append(text, number);
        writeText(name, text);
    }
    // Texts may contain blanks, so they aren't joined but numbered from 1, as name.1, name.2. An
    // empty list leaves no field behind, which reads back as empty.
    void write(const std::string& name, const std::vector<std::string>& texts) {
        for (std::size_t i = 0; i < texts.size(); ++i)
            writeText(name + '.' + std::to_string(i + 1), texts[i]);
    }
    void write(const std::string& name, const Colours& colours) {
        record.append_Colors();
        records::Colors& list = record.back_Colors();
        list.set_Name(lmx::to_wide(name));
        ObjectWriter writer;
        for (const Ref<_YKColor>& colour : colours) {
            requireStorable(*colour);
            list.append_Object();
            // The size is taken after the append, so objects count from 1. Each carries a single
            // colour and no measurement condition, and the reader accordingly uses the first one.
            writer.write({{colour, unknownSpecification, isDeviceSpace(colour->space)}}, name, list.size_Object(), {},
                         list.back_Object());
        }
    }

    template<HasFields Part>
    void write(const std::string& name, const Part& part) {
        Part::eachField(part, FieldWriter(record, name + '.'));
    }
    // Parts that may be missing say that they are there.
    template<HasFields Part>
    void write(const std::string& name, const std::optional<Part>& part) {
        if (part)
            writePresent(name, *part);
    }
    void write(const std::string& name, const Ref<_YKProfileOBCParams>& brightener) {
        if (brightener)
            writePresent(name, *brightener);
    }
    // Of the environment only the illuminant is stored, in the form of a Light.
    void write(const std::string& name, const Ref<_YKViewingEnvironment>& environment) {
        if (environment)
            writePresent(name, Light(*environment->illuminant));
    }
    template<class Part>
    void writePresent(const std::string& name, const Part& part) {
        // The bare name holds the sign of presence and the dotted names hold the fields. Without
        // it a part could not be told from a missing one.
        write(name, true);
        write(name, part);
    }

    records::Parameters& record;
    const std::string prefix;
};

class FieldReader {
public:
    // emplace keeps the first of several equal names. The lists are pointers into the record,
    // which must therefore outlive the reader.
    explicit FieldReader(const records::Parameters& record) {
        for (std::size_t i = 0; i < record.size_Field(); ++i)
            texts.emplace(lmx::to_utf8(record.get_Field(i).get_Name()), lmx::to_utf8(record.get_Field(i).get_Value()));
        for (std::size_t i = 0; i < record.size_Colors(); ++i)
            lists.emplace(lmx::to_utf8(record.get_Colors(i).get_Name()), &record.get_Colors(i));
    }

    template<class Part>
    void readPart(Part& part, const std::string& prefix = {}) {
        Part::eachField(part, [&](const char* name, auto& value, auto...) { read(prefix + name, value); });
        // Tested once all fields are in, as values may only make sense together. Nested parts have
        // passed their own test by then.
        require(makesSense(part), senselessValue);
    }

private:
    const std::string* find(const std::string& name) const {
        const auto found = texts.find(name);
        return found != texts.end() ? &found->second : nullptr;
    }
    // A missing field and a stored 0 both mean absent.
    bool isPresent(const std::string& name) const {
        bool present = false;
        read(name, present);
        return present;
    }

    void read(const std::string& name, std::string& value) const {
        if (const std::string* text = find(name))
            value = *text;
    }
    template<Arithmetic Number>
    void read(const std::string& name, Number& number) const {
        if (const std::string* text = find(name)) {
            std::string_view rest = *text;
            number = takeNumber<Number>(rest);
        }
    }
    // Needs a number for each element: "1 2" for an array of three is refused at the third, where
    // the text is used up.
    template<class Number, std::size_t count>
    void read(const std::string& name, std::array<Number, count>& numbers) const {
        if (const std::string* text = find(name)) {
            std::string_view rest = *text;
            for (Number& number : numbers)
                number = takeNumber<Number>(rest);
        }
    }
    // A field that is there replaces the whole list, and an empty text makes it empty. Without the
    // field the usual values stay.
    void read(const std::string& name, std::vector<double>& numbers) const {
        if (const std::string* text = find(name)) {
            numbers.clear();
            for (std::string_view rest = *text; !rest.empty();)
                numbers.push_back(takeNumber<double>(rest));
        }
    }
    // Cleared even when no field is found, because an empty list leaves no trace in the record and
    // the usual values would come back in its place. Reading stops at the first gap in the
    // numbers.
    void read(const std::string& name, std::vector<std::string>& values) const {
        values.clear();
        while (const std::string* text = find(name + '.' + std::to_string(values.size() + 1)))
            values.push_back(*text);
    }
    void read(const std::string& name, Colours& colours) const {
        colours.clear();
        const auto list = lists.find(name);
        if (list == lists.end())
            return;
        for (std::size_t i = 0; i < list->second->size_Object(); ++i) {
            StoredObject stored = readObject(list->second->get_Object(i));
            require(!stored.empty(), senselessValue);
            // There is no collection of specifications here, so a default one is used. The
            // spectrum must be completed before the colour is handed out.
            Specifications().completeSpectrum(stored.front());
            colours.push_back(stored.front().colour);
        }
    }

    template<HasFields Part>
    void read(const std::string& name, Part& part) {
        readPart(part, name + '.');
    }
    template<HasFields Part>
    void read(const std::string& name, std::optional<Part>& part) {
        // An absent part is a stored choice, so a default one has to go.
        part.reset();
        if (isPresent(name))
            readPart(part.emplace(), name + '.');
    }
    void read(const std::string& name, Ref<_YKProfileOBCParams>& brightener) {
        brightener = {};
        if (!isPresent(name))
            return;
        brightener = Ref<_YKProfileOBCParams>::adopt(new _YKProfileOBCParams);
        readPart(*brightener, name + '.');
    }
    void read(const std::string& name, Ref<_YKViewingEnvironment>& environment) {
        environment = {};
        if (!isPresent(name))
            return;
        Light light;
        readPart(light, name + '.');
        environment = Ref<_YKViewingEnvironment>::adopt(new _YKViewingEnvironment(light.illuminant()));
    }

    std::unordered_map<std::string, std::string> texts;
    std::unordered_map<std::string, const records::Colors*> lists;
};

// The part of the parameters that belongs to their kind.
template<class Params, class Use>
void usePart(Params& params, Use&& use) {
    // A kind without a part falls through and nothing is visited. The return type is that of the
    // visitor's result for the parts, void in both uses.
    switch (params.kind) {
    case ParamsKind::Printer:
        return use(params.printer);
    case ParamsKind::Display:
        return use(params.display);
    case ParamsKind::Link:
        return use(params.link);
    }
}

} // namespace

// Expects an empty record: fields are only appended, and FieldReader takes the first of equal
// names, so old values would win over new ones.
void store(const _YKProfileParams& params, records::Parameters& record) {
    record.set_Kind(kindNames[int(params.kind)]);
    usePart(params,
            [&](const auto& part) { std::remove_cvref_t<decltype(part)>::eachField(part, FieldWriter(record)); });
}

void restore(const records::Parameters& record, _YKProfileParams& params) {
    const auto name = std::ranges::find(kindNames, record.get_Kind());
    // Position 0 is the empty name, which stands for no usable kind and is refused like an unknown
    // one. "Display" is found at 2.
    require(name != std::begin(kindNames) && name != std::end(kindNames), senselessValue);
    const auto kind = ParamsKind(name - std::begin(kindNames));
    // A new object brings the usual values of its kind for names the record lacks, and keeps a
    // failure from touching the caller's object.
    const auto read = Ref<_YKProfileParams>::adopt(new _YKProfileParams(kind));
    usePart(*read, [&](auto& part) { FieldReader(record).readPart(part); });
    // All three parts are replaced, so nothing of the caller's former kind survives. Other members
    // of params are left alone.
    params.kind = kind;
    params.printer = std::move(read->printer);
    params.display = std::move(read->display);
    params.link = std::move(read->link);
}
