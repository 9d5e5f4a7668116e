#include "link/LinkColours.h"

#include "printer/Inks.h"

namespace {

// Each side has its say: what one adds, the other may take away.
PrinterParams lookOf(const LinkParams& params) {
    const auto together = [&](int LinkSide::* control) {
        return std::clamp(params.source.*control + params.destination.*control - 50, 0, 100);
    };
    PrinterParams look;
    look.profileVersion = 2; // whose black is no light at all
    look.saturation = together(&LinkSide::saturation);
    look.contrast = together(&LinkSide::contrast);
    return look;
}

// How far inks are on their way from grey to the edge of what their printer has.
double fullnessOf(const InkAmounts& inks) {
    constexpr double tiny = 1e-6;
    const double mean = (inks[0] + inks[1] + inks[2]) / 3, most = std::max({inks[0], inks[1], inks[2]});
    return std::max({(mean - commonInk(inks)) / std::max(mean, tiny), (most - mean) / std::max(1 - mean, tiny),
                     *std::max_element(inks.begin() + processInks, inks.end())});
}

} // namespace

LinkColours::LinkColours(const ForwardModel& source, const Separator& destination, const LinkParams& params)
    : _source(source)
    , _destination(destination)
    , _mapping(params.gamutMapping)
    , _sourceBlack(source.deviceSpace == YK_RGB ? source.print({1, 1, 1}).lab[0] : Separator(source, {}).black()[0])
    , _pictures(destination, lookOf(params)) {}

Triple LinkColours::operator()(const InkAmounts& sourceAmounts) const {
    const InkAmounts inks = _source.driver().inksOf(sourceAmounts);
    const Triple lab = inks == InkAmounts() ? Triple{100, 0, 0} : _source.print(inks).lab;
    switch (_mapping) {
    case YK_LINK_ABSOLUTE:
        return xyzToLab(labToXyz(lab, _source.paper), _destination.model.paper);
    case YK_LINK_RELATIVE:
        return lab;
    case YK_LINK_BLACK_POINT:
        return withOtherBlack(lab, _sourceBlack, _destination.black()[0]);
    default:
        return _pictures.fitted(withOtherBlack(lab, _sourceBlack, 0), fullnessOf(inks)).lab;
    }
}
