#pragma once

#include "printer/charts/TestChartWrapper.h"
#include "records/OBCInfo.h"

#include <QThread>

#include <memory>

class Cxf3OBCParametersFile;

// Computes the greys into the record. Nobody may change either record until its signal has come.
class CreateOBCGreyChartThread : public QThread {
    Q_OBJECT

public:
    CreateOBCGreyChartThread(const TestChartInfo& chart, OBCInfo& obc)
        : _chart(chart)
        , _obc(obc) {}
    ~CreateOBCGreyChartThread() override { wait(); }

signals:
    void sgOBCGreyChartThreadFinished(bool result);

private:
    void run() override;

    const TestChartInfo& _chart;
    OBCInfo& _obc;
};

// The compensation of optical brighteners: the chart of greys that is computed from the measured test chart, the
// user's choice among them, and their files.
class OBCParametersModel : public QObject {
    Q_OBJECT

public:
    OBCParametersModel(TestChartInfo& chart, OBCInfo& obc);
    ~OBCParametersModel() override;

    OBCInfo& getOBCInfo() { return _obc; }
    const TestChartInfo& chart() const { return _chart; }
    bool isChartMeasured() const; // with and without ultraviolet light
    bool hasWhitePatch() const;
    bool hasGrays() const; // and no others are being computed

    // The user matches them by eye on a printed page, and files of measurements have no room for that. Whatever changes
    // the readings or settings that they follow from asks first, and leaves all as it is when the answer is false.
    bool hasUnsavedMatch() const;
    bool mayDropGrays() const;

    // --- The grey chart
    void setGlossLevel(GlossLevel level); // another one needs other greys
    void chooseRow(int column, int row);
    void createGrayChart();
    bool isCreatingGrayChart() const { return bool(_thread); }
    QPixmap createChartImage(int height);
    int saveChartImages(const QString& path, TestChartImageFileFormat format); // the number of files

    // --- Documents, which bring their measured chart along
    bool loadMeasurementFileWithOBC(const QString& path);
    bool loadOBCFromProfile(const QString& path);
    bool saveMeasurementFileWithOBC(const QString& path);

public slots:
    void onTestChartInfoUpdated();
    void onReadingsChanged(); // or maybe not
    void onStored() { _isMatchUnsaved = false; }
    void onSaved(bool success) { _isMatchUnsaved &= !success; }

signals:
    void sgAnimateUpdate(eWorkflowStep step);
    void sgRunProgressTimer(bool run);
    void sgUpdateProgressValue(int value);
    void sgTestChartInfoUpdated(); // a document has brought another chart
    void sgUpdateView();
    void sgChoiceChanged();
    void sgOBCGreyChartThreadFinished(bool result);

private:
    void finishGrayChart(bool result);
    bool layOut();
    bool deSerializeAndUpdate(Cxf3OBCParametersFile* document);

    TestChartInfo& _chart;
    OBCInfo& _obc;
    bool _isMatchUnsaved = false;
    TestChartWrapper _generator; // not the test chart's, whose layout other pages go on reading
    std::unique_ptr<CreateOBCGreyChartThread> _thread;
};
