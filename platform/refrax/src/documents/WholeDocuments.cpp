// Documents that are written and read in one call. Their arrays stand in patch order.

#include "documents/Conditions.h"
#include "documents/ProcessFileParams.h"
#include "documents/Stream.h"

namespace {

// The lights that whole documents know: with and without ultraviolet.
enum class Light { None, M0, M2 };

// One of the caller's arrays and the name of the group it becomes. Arrays that belong together
// repeat the same count, since nothing here compares one group with another.
struct Group {
    const char* name;
    int count;
    _YKColor* const* colours; // null: the document does without
    Light light = Light::None;
};

// Puts one array into the document. A null array or a count of 0 leaves no group behind, not an
// empty one, so optionalGroup later finds nothing under that name.
void addGroup(Document& document, const Group& group, const _YKProfileParams* params) {
    if (!group.colours || group.count == 0)
        return;
    const Colours colours = withLights(shareColours(group.colours, group.count), params);
    // Groups without a light carry the ink names of the parameters. Those with a light carry none
    // and point to a measurement condition instead.
    if (group.light == Light::None)
        return document.addColours(group.name, colours, inkNames(params));
    // Each lit group gets a condition of its own, named after it: "UVMeasurement" points to
    // "UVMeasurement_spec". Two groups of one document can so differ in their light.
    const std::string condition = std::string(group.name) + "_spec";
    document.addColours(group.name, colours, {}, condition);
    // M0 becomes illumination 0 with filter 1, M2 becomes 2 for both. The two settings have to
    // change together.
    const bool hasUltraviolet = group.light == Light::M0;
    setIllumination(document.condition(condition), hasUltraviolet ? 0 : 2);
    setFilter(document.condition(condition), hasUltraviolet ? 1 : 2);
}

// The common way into a document, for open streams as well as for newDocument. Groups go in as
// listed, then parameters and attributes, each left out when its pointer is null.
void addAll(Document& document, std::initializer_list<Group> groups, const _YKProfileParams* params,
            const _YKNameValueMap* attributes = nullptr) {
    for (const Group& group : groups)
        addGroup(document, group, params);
    if (params)
        document.setParams(*params);
    if (attributes)
        document.addAttributes(*attributes);
}

// Writes a document that needs no stream: it lives only for this call, and the caller gets its
// text. The groups are used before the call returns, so lists and arrays that are temporaries of
// the caller will do.
_YKUniString* newDocument(_YKUniString** message, RFStatus* status, std::initializer_list<Group> groups,
                          const _YKProfileParams* params, const _YKNameValueMap* attributes = nullptr) {
    return explained<_YKUniString*>(message, status, nullptr, [&] {
        Document document;
        addAll(document, groups, params, attributes);
        return newText(document.write());
    });
}

// --- Reading

// A group's colours, one for each patch; without a count any number but none.
Colours groupOf(const Document& document, std::string_view name, std::size_t count = 0) {
    Colours colours = document.colours(name);
    // Comes before the comparison of sizes, so a group without colours is reported as unknown even
    // where a count was asked for.
    if (colours.empty())
        throw DocumentError(unknownGroup, "no colors in group " + std::string(name));
    // With 24 targets and 23 measured colours, the message says that the group holds 23 colors
    // instead of 24. A count of 0 skips this test.
    if (count > 0 && colours.size() != count)
        throw DocumentError(sizeMismatch, "group " + std::string(name) + " holds " + std::to_string(colours.size()) +
                                              " colors instead of " + std::to_string(count));
    return colours;
}

// Only a missing group is forgiven: it gives no colours, which Stream::lend hands out as null. A
// group that is there but empty, or of another size than a count asked for, still throws.
Colours optionalGroup(const Document& document, std::string_view name, std::size_t count) {
    return document.findGroup(name) ? groupOf(document, name, count) : Colours();
}

// What the brighteners' part of the parameters is made of in documents that keep its colours as groups.
Ref<_YKProfileOBCParams> brightenerIn(const Document& document, const _YKCxf3ProcessFileParams& process,
                                      std::size_t patches) {
    // The names of these groups aren't fixed: the process parameters tell which group plays which
    // part.
    const std::string greys = process.group("OBCGrayValuesObjectType");
    // The grey targets decide whether there is a brightener part at all. Without them the result
    // is null. With them the four other groups are required, and a missing one fails the whole
    // read.
    if (!document.findGroup(greys))
        return {};
    auto brightener = Ref<_YKProfileOBCParams>::adopt(new _YKProfileOBCParams);
    brightener->greyTargets = groupOf(document, greys);
    // Two sizes are at work: measured greys have to match the grey targets, the M0 and M2
    // measurements below the patches of the chart.
    const std::size_t count = brightener->greyTargets.size();
    brightener->greyM0 = groupOf(document, process.group("GrayUVIncludeObjectType"), count);
    brightener->greyM2 = groupOf(document, process.group("OBCGrayUVExcludeObjectType"), count);
    brightener->m0 = groupOf(document, process.group("UVMeasurementsObjectType"), patches);
    brightener->m2 = groupOf(document, process.group("VisMeasurementsObjectType"), patches);
    return brightener;
}

// The document's parameters, or usual ones of the given kind, with all attributes.
Ref<_YKProfileParams> paramsIn(const Document& document, ParamsKind kind) {
    // The result is never null. A caller who has to tell a document without parameters from one
    // with them must ask hasParams itself, as the reading of ambient light does.
    auto params = Ref<_YKProfileParams>::adopt(new _YKProfileParams(kind));
    if (document.hasParams()) {
        document.restoreParams(*params);
    } else {
        // copyAttributes fills a map that has to exist already, so the parameters get a new one
        // first.
        params->attributes = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        document.copyAttributes(*params->attributes);
    }
    return params;
}

// Reads into the stream's own document, so the reference holds while the stream is open. A null
// text is refused by textOf before the document is touched.
const Document& readInto(Stream& stream, const _YKUniString* text) {
    stream.document.read(textOf(text));
    return stream.document;
}

} // namespace

// --- Charts and measurements

bool YKCxf3AddData(YKStreamHandle stream, int count, _YKColor* const* measured, _YKColor* const* targets,
                   YKProfileParamsRef params, _YKUniString** message, RFStatus* status) {
    return explained(message, status, false, [&] {
        // Neither array is required here: a null one just leaves its group out. Measured colours
        // count as M2, so they come with the condition "Measurement_spec", while targets have
        // none.
        addAll(Stream::of(stream).document, {{"Target", count, targets}, {"Measurement", count, measured, Light::M2}},
               params);
        return true;
    });
}

void YKCxf3AddMeasurementDataWithCustomAttributes(YKStreamHandle stream, int count, _YKColor* const* m2,
                                                  _YKColor* const* targets, YKProfileParamsRef params,
                                                  _YKNameValueMap* map, _YKUniString** message, RFStatus* status) {
    explained(message, status, [&] {
        // addGroup would drop a null array without a word, so a call that promises both groups has
        // to refuse it here.
        require(m2 && targets);
        addAll(Stream::of(stream).document, {{"Target", count, targets}, {"Measurement", count, m2, Light::M2}}, params,
               map);
    });
}

// One chart measured under both lights: the three arrays share one count and one patch order. The
// groups are called differently from the single "Measurement", so a reader that asks for that name
// won't find them.
bool YKCxf3AddUvInclUvExclData(YKStreamHandle stream, int count, _YKColor* const* targets, _YKColor* const* m0,
                               _YKColor* const* m2, YKProfileParamsRef params, _YKNameValueMap* map,
                               _YKUniString** message, RFStatus* status) {
    return explained(message, status, false, [&] {
        require(targets && m0 && m2);
        addAll(Stream::of(stream).document,
               {{"Target", count, targets},
                {"UVMeasurement", count, m0, Light::M0},
                {"VISMeasurement", count, m2, Light::M2}},
               params, map);
        return true;
    });
}

void YKMeasurementDataWithCustomAttributesUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text,
                                                            _YKNameValueMap* map, _YKColor*** measured,
                                                            _YKColor*** targets, int* count, _YKUniString** message,
                                                            _YKCxf3ProcessFileParams*, RFStatus* status) {
    explained(message, status, [&] {
        // Stands inside the explained body so that a null output pointer ends up in the status
        // like any other failure.
        clearOutputs(measured, targets, count);
        require(map);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        Colours targetColours = groupOf(document, "Target");
        // The targets set the size: every patch needs its measured colour, and a document without
        // measurements is an error here.
        Colours measuredColours = groupOf(document, "Measurement", targetColours.size());
        // Groups and attributes are all read before the first output is set, so a failure up to
        // here leaves null arrays and a count of 0. The arrays handed out below belong to the
        // stream.
        document.copyAttributes(*map);
        *count = int(targetColours.size());
        *targets = open.lend(std::move(targetColours));
        *measured = open.lend(std::move(measuredColours));
    });
}

void YKPatchDataWithCustomAttributesUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** targets,
                                                      int* count, void** reserved, _YKNameValueMap* map,
                                                      _YKUniString** message, RFStatus* status) {
    // This pointer may be null, so it can't go through clearOutputs, which requires each of its
    // pointers.
    if (reserved)
        *reserved = nullptr;
    explained(message, status, [&] {
        clearOutputs(targets, count);
        require(map);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        // Only the targets are asked for. A document that has measurements too is read just the
        // same, and they are not reported.
        Colours colours = groupOf(document, "Target");
        document.copyAttributes(*map);
        *count = int(colours.size());
        *targets = open.lend(std::move(colours));
    });
}

// --- Printer workflows, with and without optical brighteners

void YKDataUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** measured, _YKColor*** targets,
                             int* count, YKProfileParamsRef* params, _YKUniString** message,
                             _YKCxf3ProcessFileParams* process, RFStatus* status) {
    explained(message, status, [&] {
        clearOutputs(measured, targets, count, params);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        Colours targetColours = groupOf(document, "Target");
        const std::size_t patches = targetColours.size();
        // Measurements may be missing, and the caller then gets null for them. If they are there,
        // they have to match the targets. Without process parameters the group is the usual
        // "Measurement".
        Colours measuredColours = optionalGroup(document, process ? process->measuredGroup() : "Measurement", patches);
        // Held by a Ref until the outputs are set, so that a later throw doesn't leave the
        // parameters without an owner. The detach at the end passes them on to the caller, who
        // gets usual printer parameters if the document has none.
        Ref<_YKProfileParams> read = paramsIn(document, ParamsKind::Printer);
        // With process parameters the groups have the last word: a document without grey targets
        // ends up with no brightener, whatever its stored parameters said. Without them the
        // restored part stays.
        if (process)
            read->printer.brightener = brightenerIn(document, *process, patches);
        *count = int(patches);
        *targets = open.lend(std::move(targetColours));
        *measured = open.lend(std::move(measuredColours));
        *params = read.detach();
    });
}

// Two charts in one document, each with targets, M0 and M2. With a count of 100 and a greyCount of
// 10, three groups hold 100 colours and three hold 10.
bool YKCxf3AddOBCData(YKStreamHandle stream, int count, _YKColor* const* targets, _YKColor* const* m0,
                      _YKColor* const* m2, int greyCount, _YKColor* const* greyTargets, _YKColor* const* greyM0,
                      _YKColor* const* greyM2, YKProfileParamsRef params, _YKNameValueMap* map, _YKUniString** message,
                      RFStatus* status) {
    return explained(message, status, false, [&] {
        // All six arrays are needed, because YKOBCDataUnMarshalFromCxf3 fails if one of their
        // groups is missing.
        require(targets && m0 && m2 && greyTargets && greyM0 && greyM2);
        addAll(Stream::of(stream).document,
               {{"Target", count, targets},
                {"UVMeasurement", count, m0, Light::M0},
                {"VISMeasurement", count, m2, Light::M2},
                {"GrayTarget", greyCount, greyTargets},
                {"M0_Gray", greyCount, greyM0, Light::M0},
                {"M2_Gray", greyCount, greyM2, Light::M2}},
               params, map);
        return true;
    });
}

void YKOBCDataUnMarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, int* count, _YKColor*** targets,
                                _YKColor*** m0, _YKColor*** m2, int* greyCount, _YKColor*** greyTargets,
                                _YKColor*** greyM0, _YKColor*** greyM2, _YKNameValueMap* map, _YKUniString** message,
                                RFStatus* status) {
    explained(message, status, [&] {
        clearOutputs(count, targets, m0, m2, greyCount, greyTargets, greyM0, greyM2);
        require(map);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        // The sizes of both target groups are needed first, as the measure for the other groups.
        // The loop below then reads the targets again together with the rest.
        const int patches = int(groupOf(document, "Target").size()),
                  greys = int(groupOf(document, "GrayTarget").size());
        // Ties each output to its group and to the size it must have. The names have to stay those
        // that YKCxf3AddOBCData writes.
        const std::tuple<_YKColor***, const char*, int> arrays[] = {
            {targets, "Target", patches},       {m0, "UVMeasurement", patches}, {m2, "VISMeasurement", patches},
            {greyTargets, "GrayTarget", greys}, {greyM0, "M0_Gray", greys},     {greyM2, "M2_Gray", greys}};
        // Collected before anything is lent: if the last group is missing or has the wrong size,
        // no array has been handed out yet. Entry i belongs to row i of the table above.
        std::vector<Colours> colours;
        for (const auto& [array, name, size] : arrays)
            colours.push_back(groupOf(document, name, size));
        for (std::size_t i = 0; i < colours.size(); ++i)
            *std::get<0>(arrays[i]) = open.lend(std::move(colours[i]));
        document.copyAttributes(*map);
        *count = patches;
        *greyCount = greys;
    });
}

// --- Ambient light

_YKUniString* YKAmbientDataMarshalToCxf3(int count, _YKColor* color, YKProfileParamsRef params, _YKUniString** message,
                                         RFStatus* status) {
    // The document holds a single reading of the light, so any other count is refused.
    if (count != 1 || !color)
        return answer<_YKUniString*>(status, YK_BAD_PARAMETER, nullptr);
    const auto light = Ref<_YKColor>::adopt(new _YKColor(*color)); // the caller's stays as it is
    light->emissive = true;
    // addGroup wants an array of pointers. The copy is still owned by light, which outlives the
    // call below.
    _YKColor* const colors[] = {light.get()};
    return newDocument(message, status, {{"Ambient_Measurement", count, colors}}, params);
}

void YKAmbientDataUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** colors, int* count,
                                    YKProfileParamsRef* params, _YKUniString** message, RFStatus* status) {
    explained(message, status, [&] {
        clearOutputs(colors, count, params);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        // Asks for the measured colours in general and not for "Ambient_Measurement", and there
        // are no targets to compare their number with. Parameters are handed out only if the
        // document has some, otherwise null.
        Colours measured = document.measuredColours();
        if (measured.empty())
            throw DocumentError(noDocumentData, "no measured colors in the document");
        *params = document.hasParams() ? paramsIn(document, ParamsKind::Display).detach() : nullptr;
        *count = int(measured.size());
        *colors = open.lend(std::move(measured));
    });
}

// --- Parameters of any kind

_YKUniString* YKMarshalProfileParamsToCxf3(YKProfileParamsRef params, _YKUniString** message, RFStatus* status) {
    if (!params)
        return answer<_YKUniString*>(status, YK_BAD_PARAMETER, nullptr);
    // With no groups and no attributes, the parameters are all that goes into the document.
    return newDocument(message, status, {}, params);
}

YKProfileParamsRef YKUnmarshalProfileParamsFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKUniString** message,
                                                    RFStatus* status) {
    return explained<YKProfileParamsRef>(message, status, nullptr, [&] {
        // The printer kind is only where the object starts from, and restoreParams then fills it
        // from the document.
        const auto params = Ref<_YKProfileParams>::adopt(new _YKProfileParams(ParamsKind::Printer));
        readInto(Stream::of(stream), text).restoreParams(*params);
        return params.copy();
    });
}

// --- Print quality

_YKUniString* YKPrinterQAWorkflowMarshalToCxf3(int wedgeCount, _YKColor* const* wedgeTargets, _YKColor* const* wedgeM2,
                                               int referenceCount, _YKColor* const* referenceTargets,
                                               _YKColor* const* referenceM2, _YKNameValueMap* map,
                                               _YKUniString** message, RFStatus* status) {
    // There are no parameters to pass on, so the target groups carry no ink names. An array given
    // as null leaves out its group, which the reader below accepts for all but the wedge's
    // targets.
    return newDocument(message, status,
                       {{"ControlWedgeTarget", wedgeCount, wedgeTargets},
                        {"M2_ControlWedgeMeasurement", wedgeCount, wedgeM2, Light::M2},
                        {"ReferenceTarget", referenceCount, referenceTargets},
                        {"M2_ReferenceMeasurement", referenceCount, referenceM2, Light::M2}},
                       nullptr, map);
}

void YKPrinterQAWorkflowUnMarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, int* wedgeCount,
                                          _YKColor*** wedgeTargets, _YKColor*** wedgeM2, int* referenceCount,
                                          _YKColor*** referenceTargets, _YKColor*** referenceM2, _YKNameValueMap* map,
                                          _YKUniString** message, RFStatus* status) {
    explained(message, status, [&] {
        clearOutputs(wedgeCount, wedgeTargets, wedgeM2, referenceCount, referenceTargets, referenceM2);
        require(map);
        Stream& open = Stream::of(stream);
        const Document& document = readInto(open, text);
        Colours wedge = groupOf(document, "ControlWedgeTarget");
        // The 0 asks for no particular size: the reference is a chart of its own and needn't have
        // as many patches as the wedge.
        Colours reference = optionalGroup(document, "ReferenceTarget", 0);
        // If the wedge was measured, there has to be one colour for each of its targets.
        Colours measuredWedge = optionalGroup(document, "M2_ControlWedgeMeasurement", wedge.size());
        Colours measuredReference = optionalGroup(document, "M2_ReferenceMeasurement", reference.size());
        *wedgeCount = int(wedge.size());
        *referenceCount = int(reference.size());
        *wedgeTargets = open.lend(std::move(wedge));
        *wedgeM2 = open.lend(std::move(measuredWedge));
        *referenceTargets = open.lend(std::move(reference));
        *referenceM2 = open.lend(std::move(measuredReference));
        document.copyAttributes(*map);
    });
}

// --- Displays

_YKUniString* YKDisplayDataMarshalToCxf3(int count0, _YKColor* const* measured0, _YKColor* const* targets0, int count1,
                                         _YKColor* const* measured1, _YKColor* const* targets1,
                                         YKProfileParamsRef params, _YKUniString** message, RFStatus* status) {
    // Two charts, each with its own count. Measurements are given no light, so no conditions are
    // written for them, unlike those of the printer documents.
    return newDocument(message, status,
                       {{"Target", count0, targets0},
                        {"Measurement", count0, measured0},
                        {"OptTarget", count1, targets1},
                        {"OptMeasurement", count1, measured1}},
                       params);
}
