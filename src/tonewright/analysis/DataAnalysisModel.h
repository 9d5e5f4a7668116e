#pragma once

#include "analysis/LabDataMapper.h"
#include "colour/IlluminationModeList.h"
#include "foundation/RememberedFile.h"
#include "records/DisplayEnums.h"

#include <QObject>

#include <memory>

class Cxf3MeasurementFile;
class PrinterQAInfo;
class TestChartInfo;
struct DisplayQAReferenceInfo;
struct IDEAllianceOptionsInfo;
struct MeasuredDataSet;

// What a page of the data analysis compares: two data sets, and under which conditions. In printer verification A is
// the reference and B the print; where a display is verified, A is what was measured and B the reference.
class DataAnalysisModel : public QObject {
    Q_OBJECT

public:
    // The records stay the caller's. The chart holds the title and the calibration standards of A and B.
    DataAnalysisModel(TestChartInfo& chart, PrinterQAInfo& printerQA, DisplayQAReferenceInfo& displayQA);

    QString getTitleString() const;
    PrinterQAInfo& getPrinterQAInfo() const { return _printerQAInfo; }
    DisplayQAReferenceInfo& getDisplayQAReferenceInfo() const { return _displayQAReferenceInfo; }
    bool saveIDEAllianceXMLFile(const QString& path, const IDEAllianceOptionsInfo& options) const;

    // --- The data sets
    QList<YKCT::Patch>& getDataSet(DataSetType set) { return of(set).patches; }
    QString getDataSetName(DataSetType set) { return of(set).file.path(); }
    RememberedFile& getDataSetFile(DataSetType set) { return of(set).file; }
    eDeviceCalibrationStandard getMeasurementCalibration(DataSetType set) const;
    void clearDataSet(DataSetType set);

    // What a file holds for a set, which is as it was until it takes it. Documents may throw an Exception.
    bool loadMeasurementsFromCxf(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    bool loadMeasurementsOnlyFromCxf(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    bool loadMeasurementsFromProfile(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    bool loadCGATSMeasurement(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    void take(const MeasuredDataSet& loaded, const RememberedFile& file, DataSetType set); // as it was before loading

    static TestChartColorSpace inksOf(const QList<YKCT::Patch>& patches); // unset where nobody knows them
    static bool isMeasured(const QList<YKCT::Patch>& patches);

    // Where the CMYK targets of one list are all in the other, that other is cut down to them and put in their order.
    static bool acceptDataSetForComparison(QList<YKCT::Patch>& a, QList<YKCT::Patch>& b);

    // --- The conditions. These tell the workflow at work, which may ask the user; they throw when there is none.
    eIlluminationMode getSelectedMeasurementCondition(DataSetType set) {
        return of(set).converter.measurementCondition();
    }
    void setSelectedMeasurementCondition(DataSetType set, eIlluminationMode mode);
    YKCT::IlluminationModeList getIlluminationChoices(DataSetType set) { return of(set).choices; }
    void setMeasurementConditionChoices(DataSetType set, const YKCT::IlluminationModeList& choices);
    void takeRecordedConditions(); // from the workflow, those that it has
    void selectWithoutAsking(DataSetType set, eIlluminationMode mode);

    LabDataMapper getLabConverter(DataSetType set);
    eCIEIlluminant getIlluminant() const { return _cieIlluminant; }
    int getObserverAngle() const { return _observerAngle; }

public slots:
    void setIlluminant(eCIEIlluminant illuminant) { _cieIlluminant = illuminant; }
    void setObserverAngle(int angle) { _observerAngle = angle; }

signals:
    // Its patches, its name or its selected condition have changed.
    void sgUpdateDataSetA();
    void sgUpdateDataSetB();

private:
    struct DataSet {
        QList<YKCT::Patch> patches;
        RememberedFile file;
        YKCT::IlluminationModeList choices;
        LabDataMapper converter;
    };

    DataSet& of(DataSetType set) { return set == DataSet_B ? _dataSetB : _dataSetA; }
    void announce(DataSetType set);
    bool suitsDataSetA(const QString& path, TestChartColorSpace space);

    TestChartInfo& _testChartInfo;
    PrinterQAInfo& _printerQAInfo;
    DisplayQAReferenceInfo& _displayQAReferenceInfo;
    DataSet _dataSetA, _dataSetB;
    eCIEIlluminant _cieIlluminant = CIEIlluminant_D50;
    int _observerAngle = 2; // degrees
};
