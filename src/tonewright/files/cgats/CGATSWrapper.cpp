/*
 * Keeps the user's choices for custom CGATS files in an INI file, and loads and saves charts in
 * the dialect that fits. To load, the file is first read to find its dialect, and the object that
 * fileFactory() makes for it then loads from the path. To save, the text of the filter decides
 * between default options, the Gamutsmith5 dialect and the options dialog, and the outcome goes
 * through the same factory. Nothing is shared between calls but the options file.
 */
#include "files/cgats/CGATSWrapper.h"

#include "engine/CxfWrapper.h"
#include "files/cgats/CGATSOptionsDialog.h"
#include "files/cgats/CGATSText.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "foundation/SettingsFormat.h"

#include <QApplication>
#include <QSettings>

namespace {

constexpr char versionKey[] = "SelectedCGATSVersion";
constexpr char conditionKey[] = "SelectedMeasurementCondition";

// Reading and saving both run through this table, so a new switch needs just one row. The keys
// stand in users' files: after a change of name the old value is no longer found and the default
// takes its place.
constexpr std::pair<const char*, bool CGATSOptionsInfo::*> switches[] = {
    {"Use0_1Scale", &CGATSOptionsInfo::use0_1Scale},
    {"Use380_730Range", &CGATSOptionsInfo::use380_730Range},
    {"UsePeriodSeparator", &CGATSOptionsInfo::usePeriodSeparator},
    {"WriteSampleID", &CGATSOptionsInfo::writeSampleID},
    {"WriteSAMPLE_NAME", &CGATSOptionsInfo::writeSAMPLE_NAME},
    {"WriteSAMPLE_NAMELocationCode", &CGATSOptionsInfo::writeSAMPLE_NAMELocationCode},
    {"WriteInkColorValues", &CGATSOptionsInfo::writeInkColorValues},
    {"WriteSpectrum", &CGATSOptionsInfo::writeSpectrum},
    {"WriteLab", &CGATSOptionsInfo::writeLab},
    {"WriteLch", &CGATSOptionsInfo::writeLch},
    {"WritexyY", &CGATSOptionsInfo::writexyY},
    {"WriteXYZ", &CGATSOptionsInfo::writeXYZ},
    {"WriteDensity", &CGATSOptionsInfo::writeDensity},
    {"WriteMinusPaper", &CGATSOptionsInfo::writeMinusPaper},
};

// Where the toolkit would keep it, but read as carefully as all settings.
QSettings optionsFile() {
    // Serves only to learn the file name that this scope, firm and title lead to. The file is then
    // opened by that name, since the format differs.
    const QSettings usual(QSettings::IniFormat, QSettings::UserScope, Customization::instance()->productName(),
                          QStringLiteral("CGATS_OPTIONS"));
    return {usual.fileName(), settingsFormat()};
}

} // namespace

// Each missing key falls back by itself: the dialect to CGATSVersion_ChromaforgeCustom, the
// condition to unset, a switch to its value in a new CGATSOptionsInfo. Fields without a key keep
// what the caller had in them.
void CGATSWrapper::readCGATSOptions(CGATSOptionsInfo& options) {
    const QSettings file = optionsFile();
    const CGATSOptionsInfo defaults;
    options.selectedCGATSVersion = CGATSVersion(file.value(versionKey, int(CGATSVersion_ChromaforgeCustom)).toInt());
    options.selectedMeasurementCondition =
        eIlluminationMode(file.value(conditionKey, int(IlluminationMode_Unset)).toInt());
    for (const auto& [key, field] : switches)
        options.*field = file.value(key, defaults.*field).toBool();
}

void CGATSWrapper::saveCGATSOptions(const CGATSOptionsInfo& options) {
    // What is set here reaches the disk at the latest when this object is destroyed, at the end of
    // the function.
    QSettings file = optionsFile();
    file.setValue(versionKey, int(options.selectedCGATSVersion));
    file.setValue(conditionKey, int(options.selectedMeasurementCondition));
    for (const auto& [key, field] : switches)
        file.setValue(key, options.*field);
}

CGATSVersion CGATSWrapper::findCGATSFileType(const QString& path) {
    auto text = CGATSText::ofFile(path);
    if (!text) {
        Logger::general().fail(QStringLiteral("Unable to load file: %1").arg(path));
        return CGATSVersion_Unknown;
    }
    const CGATSVersion version = CGATSFile::findFileType(*text, CGATSFile::Content::Chart);
    // A file that can be read but isn't recognized is taken for ChromaforgeSpectral. That leaves
    // "unknown" to mean a failed read, which loadCGATSFile() relies on.
    return version == CGATSVersion_Unknown ? CGATSVersion_ChromaforgeSpectral : version;
}

std::unique_ptr<CGATSFile> CGATSWrapper::fileFactory(CGATSOptionsInfo options) {
    // The pointer leads to this function's own copy, which ends with the call. An object that
    // needs the options later must copy them, as CGATSTableFile does.
    if (CGATSFile::holdsCharts(options.selectedCGATSVersion))
        return CGATSFile::createFileType(&options);
    Logger::general().fail(
        QStringLiteral("Internal error: unknown CGATS version %1.").arg(options.selectedCGATSVersion));
    return nullptr;
}

CGATSLoadResult CGATSWrapper::loadCGATSFile(const QString& path, TestChartInfo* chart) {
    Logger::general().message(QStringLiteral("loading CGATS file: %1").arg(path));
    const CGATSVersion version = findCGATSFileType(path);
    // Only the dialect is set here; the other options keep their defaults.
    return version == CGATSVersion_Unknown ? CGATSLoad_ReadError
                                           : fileFactory({.selectedCGATSVersion = version})->load(path, chart);
}

bool CGATSWrapper::saveCGATSTestChart(const QString& path, TestChartInfo& chart, const QString& filter,
                                      bool* isGivenUp) {
    CGATSOptionsInfo options;
    // This name is looked for first, so a filter that also contains "Custom" still gets
    // Gamutsmith5. A filter with neither name is saved with the default options, without a dialog.
    if (filter.contains(QLatin1String("Gamutsmith5 CGATS"), Qt::CaseInsensitive)) {
        options.selectedCGATSVersion = CGATSVersion_Gamutsmith5Spectral;
    } else if (filter.contains(QLatin1String("Custom"), Qt::CaseInsensitive)) {
        const OverrideCursor cursor(Qt::ArrowCursor);
        CGATSOptionsDialog dialog(chart, options, QApplication::activeWindow());
        if (CxfWrapper::runDialog(dialog) != QDialog::Accepted) {
            // Set to true here but nowhere to false, so the caller must start it as false.
            if (isGivenUp)
                *isGivenUp = true;
            // Nothing has been written. The result is true so that giving up doesn't look like a
            // failed save.
            return true;
        }
        options = dialog.options;
    }
    return fileFactory(options)->saveCGATSTestChart(path, chart);
}
