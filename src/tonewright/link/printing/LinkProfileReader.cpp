/*
 * Opens a device link through the engine's C interface and copies its curves and its table into Qt
 * vectors. All methods share one handle, so OpenLinkProfile has to succeed before there is
 * anything to read. The engine reports through a return value and a status, and a read counts only
 * when both are good.
 */
#include "link/printing/LinkProfileReader.h"

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/link.h>

#include <QFileInfo>

namespace {

Logger& linkLog() {
    return *Logger::getInstance(QStringLiteral("LinkLog.txt"));
}

} // namespace

bool LinkProfileReader::OpenLinkProfile(const QString& path) {
    if (!QFileInfo::exists(path))
        return false;
    // A missing file has returned before this, and leaves the link opened earlier in use. From
    // here on the earlier one is gone, even if the new one can't be opened.
    CloseLinkProfile();
    RFStatus status = YK_OK;
    _link = YKLinkOpen(engineText(path).get(), &status);
    return (_link && status == YK_OK) ||
           linkLog().fail(QStringLiteral("Failed to open the link profile. Error code: %1").arg(status));
}

bool LinkProfileReader::CloseLinkProfile() {
    RFStatus status = YK_OK;
    // The handle is cleared as it is handed over, so closing again, as the destructor does, finds
    // nothing to do and succeeds.
    if (_link)
        YKLinkClose(std::exchange(_link, nullptr), &status);
    return status == YK_OK;
}

int LinkProfileReader::GetInputColorSpace() const {
    return YKGetLinkInputColorSpace(_link);
}

int LinkProfileReader::GetOutputColorSpace() const {
    return YKGetLinkOutputColorSpace(_link);
}

int LinkProfileReader::GetNumberInputChannels() const {
    const int space = GetInputColorSpace();
    return space == YK_RGB ? 3 : space == YK_CMYK ? 4 : -1;
}

int LinkProfileReader::GetNumberOutputChannels() const {
    return GetOutputColorSpace() == YK_CMYK ? 4 : -1;
}

bool LinkProfileReader::GetInputCurve(QVector<double>& values) const {
    if (!_link)
        return linkLog().fail(QStringLiteral("Link profile is not open."));
    const double* samples = nullptr;
    int count = 0;
    RFStatus status = YK_OK;
    if (!YKGetLinkInputCurve(_link, &samples, &count, &status) || status != YK_OK)
        return linkLog().fail(QStringLiteral("Failed to read the input curve. Error code: %1").arg(status));
    values = QVector<double>(samples, samples + count);
    return true;
}

bool LinkProfileReader::GetLUTData(QVector<double>& values, int& gridPoints) const {
    if (!_link)
        return linkLog().fail(QStringLiteral("Link profile is not open."));
    const double* samples = nullptr;
    int count = 0, points = 0;
    RFStatus status = YK_OK;
    if (!YKGetLinkRenderedData(_link, &samples, &count, &points, &status) || status != YK_OK)
        return linkLog().fail(QStringLiteral("Failed to read the look up table. Error code: %1").arg(status));
    // Copied, so the values don't depend on the engine's memory. With RGB inputs, CMYK outputs and
    // 9 grid points, node (1, 0, 2) is number (1 * 9 + 0) * 9 + 2 = 83, and its four values begin
    // at 332.
    values = QVector<double>(samples, samples + count);
    gridPoints = points;
    return true;
}
