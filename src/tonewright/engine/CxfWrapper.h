#pragma once

#include "colour/Patch.h"
#include "records/AttributeText.h"
#include "vocabulary/WorkflowEnums.h"

#include <QLatin1String>
#include <QStringList>
#include <QVector>

#include <functional>

class DisplayMeasurementInfo;
class DisplayProfileOptionsInfo;
class LightingInfo;
class OBCInfo;
class PlusNColorInfo;
class PrinterQAInfo;
class ProfileSettingsInfo;
class QDialog;
class TestChartInfo;

enum CxFileType : int {
    CxFileType_PatchSet = 1,
    CxFileType_TestChart = 2,
    CxFileType_Measurement = 3, // the only one that carries measurements
};

// Colour groups of documents that the colour engine writes in one call
inline constexpr QLatin1String xstrTargetName{"Target"};
inline constexpr QLatin1String xstrMeasurementGroupName{"Measurement"};  // M2
inline constexpr QLatin1String xstrUVIncludeGroupName{"UVMeasurement"};  // M0
inline constexpr QLatin1String xstrUVExcludeGroupName{"VISMeasurement"}; // M2

// The application's way to CxF3 documents: from a workflow's records to a text that a file or a profile can hold, and
// back. Failures are logged and answered with false, null or an empty text. Only where a user may refuse a question
// about calibration standards, an Exception with the code CancelledByUser comes instead. Windows' thread only.
struct CxfWrapper {
    static constexpr YKStreamHandle NOT_A_HANDLE = 0;

    // Runs the dialogs that ask about documents and answers what their exec() does. Tests answer in its place.
    static std::function<int(QDialog&)> runDialog;

    // Attributes of ambient measurements and of display options
    static constexpr QLatin1String qsArdoLuminance{"Ardo_Luminance"}; // cd/m2
    static constexpr QLatin1String qsLux{"Lux"};
    static constexpr QLatin1String qsWhiteMeasurementMode{"Whitepoint_Measurement_Mode"};
    static constexpr QLatin1String qsLumMeasurementMode{"Luminance_Measurement_Mode"};

    // --- Documents in the colour engine. Who receives a handle closes it; colours read from it end with it.
    static YKStreamHandle openReadCxfStream(const QString& path);
    static YKStreamHandle openCxfStream(const QString& text);
    static void closeCxfStream(YKStreamHandle stream);
    static bool readCxfString(const QString& path, QString& text);

    static QString getCustomAttribute(const QString& text, const QString& key);    // empty for none
    static bool hasSpectralData(YKStreamHandle stream, const QString& objectType); // throws when it can't be read
    static bool isColorSpacePresent(const int* spaces, int count, YKColorSpace space);
    static bool getIntFromYKColorUserMap(_YKColor* color, const QString& map, const QString& key, int& value);
    // Lets the user pick one of several groups; false when refused.
    static bool pickCxfObjectType(const QStringList& objectTypes, const QString& colorSpaceName, QString& chosen);

    // --- Calibration standards of a group: what its measurements are (declared), and what they are to become (import).
    // Asks the user when a document names none or one that the workflow doesn't want. An anchor is what others have to
    // match, so it keeps its own.
    static bool getCalibrationStandard(YKStreamHandle stream, const QString& objectType,
                                       eDeviceCalibrationStandard& import, eDeviceCalibrationStandard& declared,
                                       bool isAnchor, eWorkflowType workflow);
    static bool getCalibrationStandardOnly(YKStreamHandle stream, const QString& objectType,
                                           eDeviceCalibrationStandard& declared);
    static bool setCalibrationStandard(YKStreamHandle stream, const QString& objectType,
                                       eDeviceCalibrationStandard standard);
    static bool promptImportCalibration(eDeviceCalibrationStandard& import, eDeviceCalibrationStandard& declared,
                                        bool hasSpectralData, bool isAnchor, eWorkflowType workflow);
    static bool pickImportAsIs(const QString& standardName, const QString& details);
    static bool pickYKGAConvert(const QString& standardName);

    // --- One measurement of light, with its luminance and illuminance
    static bool serializeAmbientMeasurementToCxf(const YKCT::MeasuredColorValue& light, QString& text);
    static bool deSerializeAmbientMeasurementFromCxf(const QString& text, YKCT::MeasuredColorValue& light,
                                                     double& luminance);

    // --- Measured patches
    static bool writeMeasurementsToCxf(YKStreamHandle stream, QList<YKCT::Patch>& patches, _YKNameValueMap* attributes,
                                       _YKProfileParams* params);
    static bool writeUVinclUVexclMeasurementsToCxf(YKStreamHandle stream, QList<YKCT::Patch>& patches,
                                                   _YKNameValueMap* attributes, _YKProfileParams* params,
                                                   QString& error);
    // Appends the measured colours, which stay the stream's.
    static bool deserializeMeasurementsFromCxf(YKStreamHandle stream, QVector<_YKColor*>& colors);
    // Into patches that are there already, as many as the document has.
    static bool deSerializeMeasurementsFromCxf(const QString& text, QList<YKCT::Patch>& patches,
                                               AttributeMap& attributes);
    // Appends patches. Their standard afterwards is the declared one; the import standard counts only in workflows that
    // compare with a chart loaded before.
    static bool deSerializeMeasurementsFromCxf(YKStreamHandle stream, QList<YKCT::Patch>& patches,
                                               AttributeMap& attributes, eDeviceCalibrationStandard& declared,
                                               bool isAnchor, eDeviceCalibrationStandard import,
                                               eWorkflowType workflow);

    // --- Colours as device values of a profile, appended with the colours they were. One that can't be converted is
    // left out.
    static bool colorsToDeviceFromYKColorRef(const QVector<_YKColor*>& colors, const QString& profilePath,
                                             QList<YKCT::Patch>& patches);
    static bool colorsToDeviceFromCxf(const QString& profilePath, const QString& cxfPath, QList<YKCT::Patch>& patches);

    // --- Charts
    static QString serializeTestChartInfoToCxf(const TestChartInfo& chart, CxFileType type);
    static bool deSerializeTestChartInfoFromCxf(const QString& text, TestChartInfo& chart, eWorkflowType workflow,
                                                eWorkflowStep step);
    static bool addNColorNamesToParamsRef(_YKProfileParams* params, const TestChartInfo& chart); // the extra inks'

    // --- Whole printer workflows, as files of the previous release hold them
    static QString serializePrinterWorkflowToCxf(TestChartInfo& chart, const OBCInfo& obc,
                                                 const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                                                 const AttributeMap& attributes);
    static bool deserializePrinterWorkflowFromCxf(const QString& text, TestChartInfo& chart, OBCInfo& obc,
                                                  ProfileSettingsInfo& settings, LightingInfo& lighting,
                                                  eWorkflowType workflow, AttributeMap& attributes);

    // --- Charts measured for papers with brighteners, and print quality
    static QString serializeOBCDataToCxf(const TestChartInfo& chart, const PlusNColorInfo* inks,
                                         QList<YKCT::Patch> grays, const AttributeMap& attributes);
    static bool deSerializeOBCDataFromCxf(const QString& text, QList<YKCT::Patch>& patches, QList<YKCT::Patch>& grays,
                                          AttributeMap& attributes, eDeviceCalibrationStandard& declared, bool isAnchor,
                                          eWorkflowType workflow);
    static QString serializePrinterQAWorkflowToCxf(const PrinterQAInfo& quality, const AttributeMap& attributes);
    static bool deSerializePrinterQAWorkflowFromCxf(const QString& text, PrinterQAInfo& quality,
                                                    AttributeMap& attributes);

    // --- Parameters of profiles. Those returned belong to the caller.
    static QString marshalProfileParamsRef(_YKProfileParams* params);
    static _YKProfileParams* unmarshalProfileParamsRef(const QString& text);
    static QString serializePrinterProfileParams(const LightingInfo& lighting);
    static QString serializePrinterProfileParams(const ProfileSettingsInfo& settings);
    static bool deSerializePrinterProfileParams(const QString& text, LightingInfo& lighting);
    static bool deSerializePrinterProfileParams(const QString& text, ProfileSettingsInfo& settings, bool withExtraInks);
    static QString serializeDisplayOptionsToCxf(DisplayProfileOptionsInfo& options, eWorkflowType workflow);
    static _YKProfileParams* deSerializeDisplayProfileParamsFromCxf(const QString& text) {
        return unmarshalProfileParamsRef(text);
    }
    static QString serializeDisplayInfoToCxf(DisplayMeasurementInfo& measurements, _YKProfileParams* params);

    // --- The document inside a profile; profiles of other programs have none.
    static QString getCxfStringFromProfile(const QString& path);
    static bool profileHasCxfData(const QString& path); // tells the user when it hasn't
    static _YKProfileParams* deSerializeDisplayProfileParamsFromProfile(const QString& path);
};
