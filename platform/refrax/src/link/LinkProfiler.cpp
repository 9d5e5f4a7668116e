// Builds of device links, as the application asks for them.

#include "core/Guard.h"
#include "link/LinkTable.h"
#include "params/ProfileParams.h"
#include "printer/PrinterProfile.h"
#include "profile/DeviceProfile.h"

#include <filesystem>

namespace {

// The engine gets charts, not profiles: only the metadata can tell what those were called.
std::string nameOf(const _YKNameValueMap* metadata, const std::string& side) {
    // The side is part of the key: "Source" looks for "DeviceLinkSourceProfileName".
    const std::string* path = metadata ? metadata->find("DeviceLink" + side + "ProfileName") : nullptr;
    // A path like "profiles/press.icc" gives "press". Without metadata, or with an empty path, the
    // side's own name stands in.
    return path && !path->empty() ? std::filesystem::path(*path).stem().string() : side;
}

} // namespace

_YKDeviceProfile* YKLinkProfileCreateAdv(YKProfileParamsRef params, _YKUniString* path, _YKNameValueMap* metadata,
                                         _YKProgressControlHandle* control, RFStatus* status) {
    return guarded<_YKDeviceProfile*>(status, nullptr, [&] {
        require(params && path);
        const LinkParams& link = params->link;
        // A grid needs two points to span an axis, so 1 is refused. An ink limit is either 0 or at
        // least 100.
        require(link.gridPoints != 1 && (link.inkLimit == 0 || link.inkLimit >= 100));
        Progress progress(control);
        constexpr double fitted = 0.15; // of the work, for each printer
        // The source's fit covers progress from 0 to 0.15, the destination's from 0.15 to 0.3:
        // half of the second is reported as 0.225.
        const LinkedPrinter source(link.source, [&](double share) { progress.reached(fitted * share); });
        const LinkedPrinter destination(link.destination,
                                        [&](double share) { progress.reached(fitted * (1 + share)); });

        // A link has no neutral colour space in between: the destination's space takes the second
        // place.
        ProfileWriter writer(ProfileClass::Link, link.source.colorSpace, link.destination.colorSpace,
                             link.profileVersion);
        writer.setDeviceToColour(YK_INTENT_PERCEPTUAL, linkTable(source, destination, link, progress));
        // Source first, as the colours pass through the link.
        writer.setSequence(std::array{nameOf(metadata, "Source"), nameOf(metadata, "Destination")});
        nameInks(writer, source.model, {}, ProfileWriter::InkSide::Device);
        nameInks(writer, destination.model, {}, ProfileWriter::InkSide::LinkDestination);
        return finishBuild(writer, path->utf8, metadata, progress);
    });
}
