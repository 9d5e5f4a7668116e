/*
 * Fills a scene with square samples, column after column, and stops with a logged failure at the
 * first patch that has no target colour.
 */
#include "patches/PatchSetScene.h"

#include "foundation/Logger.h"
#include "widgets/ColorSample.h"

void PatchSetScene::drawPatchesByColumn(const QList<YKCT::Patch>& patches, int perColumn) {
    constexpr int side = 3000;
    if (patches.isEmpty())
        return;
    clear();
    // Zero would divide below.
    perColumn = std::max(perColumn, 1);
    for (int i = 0; i < patches.size(); ++i) {
        if (YKCT::ColorValue* target = nullptr; !patches[i].targetColor(target)) {
            Logger::general().fail(
                QStringLiteral("PatchSetScene::drawPatchesByColumn(): Error getting targetColor at index %1.").arg(i));
            return;
        }
        auto* const sample = new ColorSample(patches[i], side, nullptr);
        // With 3 per column, index 5 goes to (3000, 6000).
        sample->setPos(i / perColumn * side, i % perColumn * side);
        addItem(sample);
    }
}
