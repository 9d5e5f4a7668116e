#pragma once

#include <QObject>

// Texts that several pages share, translated once when the program starts.
class StringsFactory : public QObject {
    Q_OBJECT

public:
    static StringsFactory* getInstance(); // made on first use, its texts empty
    ~StringsFactory() override;
    void initStrings();

    // Kinds of files, as the asset browser lists them
    QString patchSetsString;
    QString testChartsString;
    QString measurementDataString;
    QString measureChartString;
    QString measureReferenceString;
    QString iccProfilesString;
    QString displayProfilesString;
    QString rgbPrinterProfilesString;
    QString cmykPrinterProfilesString;
    QString fiveColorPrinterProfilesString;
    QString sixColorPrinterProfilesString;
    QString sevenColorPrinterProfilesString;
    QString eightColorPrinterProfilesString;
    QString linkProfileSettingsString;
    QString deviceLinkProfilesString;
    QString savedWorkflowsString;
    QString displaySettingsString;
    QString displayProfileSettingsString;
    QString displayPatchSetsString;
    QString displayMeasurementsString;
    QString referencePatchSetsString;
    QString uniformityMeasurementsString;
    QString controlWedgeString; // also a page and a step, as the next one
    QString wedgeLayoutString;
    QString projectorSettingsString;
    QString projectorProfileSettingsString;
    QString projectorMeasurementsString;

    QString measurementConditionString; // the instrument's geometry

    // Tool tips of files; %1 is the file's name.
    QString dragToLoadDataHint;
    QString dragToLoadWorkflowHint;
    QString clickToLoadWorkflowHint;

    QString noneString; // the entry of a list that stands for no choice

private:
    StringsFactory() = default;

    static StringsFactory* _instance;
};
