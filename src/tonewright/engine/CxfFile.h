#pragma once

#include "colour/Patch.h"
#include "records/AttributeText.h"

#include <QFile>
#include <QStringList>

// Measurements that are to stay in the standard they were made in. No standard of its own.
inline constexpr eDeviceCalibrationStandard CalibrationStandard_AsMeasured = eDeviceCalibrationStandard(6);

// Whether an instrument shut out ultraviolet light.
enum eDeviceFilterType : int {
    DeviceFilterType_Unset = -1,
    DeviceFilterType_None = 0,
    DeviceFilterType_UVCut = 1,
};

// A CxF3 file that somebody wants colours from, of whatever program it is. The colours of a document stand in groups,
// its object types. One object reads one file; failures are logged and answered with false.
class CxfFile {
public:
    CxfFile() = default;
    ~CxfFile();
    CxfFile(const CxfFile&) = delete;
    CxfFile& operator=(const CxfFile&) = delete;

    bool open(const QString& path);
    bool read();
    bool close();
    bool isValidHandle() const;
    bool hasData() const { return _hasData; }

    // Appends the groups that hold colours in one of the colour spaces.
    bool findColors(const QList<YKColorSpace>& colorSpaces, QStringList& objectTypes) const;
    bool getObjectTypes(QStringList& objectTypes) const; // appends all
    // One patch for each colour of a device.
    bool getTargetColors(const QString& objectType, YKColorSpace space, QList<YKCT::Patch>& patches) const;
    // Into the patches in their order, or into new ones when there are none. Without a condition the document's counts.
    bool getMeasuredColors(const QString& objectType, QList<YKCT::Patch>& patches,
                           eIlluminationMode condition = IlluminationMode_Unset) const;
    // The colours belong to the document.
    bool getColorObjects(const QString& objectType, YKColorSpace space, _YKColor**& colors, unsigned long& count) const;

    // How a group was measured
    bool getMeasurementID(const QString& objectType, QString& id) const;
    bool getDeviceIllumination(const QString& id, eIlluminationMode& condition) const;
    bool getDeviceFilterType(const QString& id, eDeviceFilterType& filter) const;
    static const QMap<eDeviceFilterType, int>& getDeviceFilterMap(); // to the engine's

    AttributeMap getCustomAttributes() const; // none but in documents of ours
    // That the group's colours name beside CMYK, in documents of any program.
    QStringList getExtraInkNames(const QString& objectType) const;

    // --- The instrument calibration that spectra follow
    QString getCalibrationStandard(const QString& objectType) const;                // empty for none
    static eDeviceCalibrationStandard findCalibrationStandard(const QString& name); // also within a longer text
    // Of the first group that names one; else the user's answer to the prompt, false when refused.
    bool getAnchorCalibrationStandard(const QString& prompt, eDeviceCalibrationStandard& standard) const;
    // Declares what the patches' spectra are, then converts them. Without figures for that way they stay as they are,
    // and the user is told.
    static bool convertCalibration(QList<YKCT::Patch>& patches, eDeviceCalibrationStandard declared,
                                   eDeviceCalibrationStandard target);
    // What the patches' spectra are now, or the other one when they have none.
    static eDeviceCalibrationStandard calibrationOf(const QList<YKCT::Patch>& patches,
                                                    eDeviceCalibrationStandard withoutSpectra);

private:
    QFile _file;
    YKStreamHandle _handle = 0;
    bool _hasData = false;
};
