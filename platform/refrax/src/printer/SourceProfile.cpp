/*
 * Splits a printer profile that is to be improved into device values and the colours measured for
 * them, and later writes its document again with new patches merged in. The constructor tries the
 * document inside the profile first; where that gives no targets, or not one measurement for each,
 * it drops the document and takes the pairs from the profile's tables. From then on a null
 * document means that documentWith has nothing to extend. The group names that readChart picks are
 * kept, as documentWith files new readings under them.
 */
#include "printer/SourceProfile.h"

#include "documents/ProcessFileParams.h"
#include "profile/Transform.h"

#include <algorithm>
#include <map>
#include <numeric>

namespace {

constexpr const char* targetGroup = "Target";

// The colours have to be shared before the chart is released, as the array can't be read after
// that.
Colours adopted(_YKColor** colours, int count) {
    Colours result = shareColours(colours, count);
    YKReleaseChart(colours, count);
    return result;
}

// The most ink that a profile ever asks for. It is found in the dark.
double mostInk(const Ref<_YKProfile>& profile, int deviceSpace) {
    const auto toDevice = _YKTransform::fromLab(profile, 1);
    // The answer never falls below 100, even if the tables ask for less.
    double most = 100;
    for (double lightness = 0; lightness <= 40; lightness += 5)
        for (double a = -60; a <= 60; a += 10)
            for (double b = -60; b <= 60; b += 10) {
                // Channels that the profile lacks stay 0 and add nothing to the sum.
                std::array<double, 8> inks{};
                toDevice->apply(Triple{lightness, a, b}.data(), inks.data());
                most = std::max(most, std::accumulate(inks.begin(), inks.end(), 0.0));
            }
    return std::min(most, 100.0 * fixedCoordinateCount(deviceSpace));
}

// Two sets of patches as one.
class Union {
public:
    // Old places are looked up by rounded values, and equal old patches are all remembered. New
    // ones of weight 0 are left out; one without an equal gets an empty list. There has to be a
    // reading for each new target.
    Union(const Colours& oldTargets, const Colours& newTargets, std::span<const ChartPatch> read) {
        std::map<std::vector<long>, std::vector<std::size_t>> places;
        for (std::size_t i = 0; i < oldTargets.size(); ++i)
            places[valuesOf(oldTargets[i])].push_back(i);
        for (std::size_t i = 0; i < newTargets.size(); ++i)
            if (read[i].weight > 0)
                replaced.emplace_back(i, places[valuesOf(newTargets[i])]);
    }

    // Works by position alone, so that targets and measurements stay parallel if each goes through
    // the same union. With 100 old patches and 10 new ones, of which one has no weight and three
    // equal one old patch each, both end up with 106.
    Colours operator()(Colours old, const Colours& added) const {
        for (const auto& [patch, places] : replaced) {
            for (const std::size_t place : places)
                old[place] = added[patch];
            if (places.empty())
                old.push_back(added[patch]);
        }
        return old;
    }

private:
    // Documents keep a few decimals only.
    static std::vector<long> valuesOf(const Ref<_YKColor>& colour) {
        // Rounded to hundredths, 49.996 and 50.004 both give 5000 and count as the same patch.
        std::vector<long> values;
        for (const double coordinate : std::as_const(*colour).coordinates())
            values.push_back(std::lround(100 * coordinate));
        return values;
    }
    std::vector<std::pair<std::size_t, std::vector<std::size_t>>> replaced; // new patches, places of equal old ones
};

} // namespace

SourceProfile::SourceProfile(const std::string& path, const _YKCxf3ProcessFileParams* roles)
    : params(Ref<_YKProfileParams>::adopt(new _YKProfileParams(ParamsKind::Printer)))
    , profile(_YKProfile::open(path)) {
    if (const std::string text = profile->cxf(); !text.empty()) {
        document = std::make_unique<Document>();
        document->read(text);
        readChart(roles);
    }
    // Without a document the targets are still empty, so the other branch can rely on having one.
    if (targets.empty() || targets.size() != measured.size()) {
        document.reset();
        sampleTables(path);
    } else if (document->hasParams()) {
        document->restoreParams(*params);
    }
}

void SourceProfile::readChart(const _YKCxf3ProcessFileParams* roles) {
    measuredGroup = roles ? roles->measuredGroup() : "Measurement";
    ultravioletGroup = roles ? roles->group("UVMeasurementsObjectType") : "UVMeasurement";
    uncorrectedGroup = roles ? roles->group("UncorrectedMeasurementsObjectType") : "";
    isUnderOtherLight = roles && !document->findGroup(measuredGroup);
    // There is no break: of the groups that exist, the last in this list wins.
    if (isUnderOtherLight)
        for (const char* role : {"M0MeasurementsObjectType", "M1MeasurementsObjectType", "M2MeasurementsObjectType"})
            if (const std::string group = roles->group(role); document->findGroup(group))
                measuredGroup = group;
    targets = document->colours(targetGroup);
    measured = document->colours(measuredGroup);
}

void SourceProfile::sampleTables(const std::string& path) {
    const auto name = Ref<_YKUniString>::adopt(newText(path));
    _YKColor **device = nullptr, **lab = nullptr;
    int count = 0;
    RFStatus status = YK_OK;
    YKProfileGetColorDataFromAtoB(name.get(), &device, &lab, &count, &status);
    require(status == YK_OK, status);
    targets = adopted(device, count);
    measured = adopted(lab, count);
    PrinterParams& printer = params->printer;
    printer.colorSpace = profile->colorSpace();
    // RGB has no ink to limit; for other spaces the limit is what the profile's own tables go up
    // to.
    if (printer.colorSpace != YK_RGB)
        printer.inkLimit = InkLimit{printer.colorSpace, mostInk(profile, printer.colorSpace)};
}

std::string SourceProfile::documentWith(const Colours& newTargets, const Colours& newMeasured,
                                        std::span<const ChartPatch> read, const _YKProfileOBCParams* brightener) {
    if (!document)
        return {};
    // The document goes out as it was, without the new patches.
    if (isUnderOtherLight)
        return document->write();
    const Union unite(targets, newTargets, read);
    std::map<std::string, const Colours*> measurements{{measuredGroup, &newMeasured}};
    // The union indexes both sets by new patch, so they are taken only if they are as long as the
    // new targets.
    if (brightener && brightener->m0.size() == newTargets.size() && brightener->m2.size() == newTargets.size()) {
        measurements[ultravioletGroup] = &brightener->m0;
        measurements[uncorrectedGroup] = &brightener->m2; // a later build corrects them itself
    }

    // Every set of measurements has to be as long as the targets: those that the new patches lack can't stay.
    std::vector<std::string> names;
    // Names are gathered first, because the loop after this changes the groups.
    for (const Document::Group& group : document->allGroups())
        if (group.name != targetGroup && group.objects.size() == targets.size())
            names.push_back(group.name);
    for (const std::string& name : names) {
        const auto added = measurements.find(name);
        // Read before the group is written anew, so that it can be handed on.
        const std::string condition = document->conditionOf(name);
        document->addColours(name,
                             added == measurements.end() ? Colours() : unite(document->colours(name), *added->second),
                             document->group(name).inks, condition);
    }
    document->addColours(targetGroup, unite(targets, newTargets), document->group(targetGroup).inks);
    return document->write();
}
