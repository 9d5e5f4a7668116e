#pragma once

#include "records/TestChartInfo.h"

class CxfFile;

// What the two pages that put a printer's patches together have in common, the patch-set page and the editor: the
// chart's extra inks, and its files. A load takes effect only when all of the file is good.
class PrinterPatchSetModel : public QObject {
    Q_OBJECT

public:
    TestChartInfo& chart() const { return _chart; }
    QString getTitleString() const { return _chart.getTitleString(); }
    // In place of all groups, numbered anew.
    void setPatches(QList<YKCT::Patch> patches);

    // --- The inks beside CMYK, 1 to 4
    static int extraInkCount(); // of the workflow's colour space
    static bool isCMYKplusNColorSpace() { return extraInkCount() > 0; }
    PlusNColor getPlusNColor(int ink) const { return _chart.getPlusNColor(ink); }
    void setPlusNColor(int ink, const PlusNColor& color) { _chart.setPlusNColor(ink, color); }
    void resetPlusNColor(int ink) { _chart.resetPlusNColor(ink); }
    bool isOriginalNColor(int ink) const;
    // Patches are shown as these inks would print them. The result is a text for the user when that failed.
    QString updateCMYKPlusN();

    // --- Files
    bool loadCxfPatchSetFile(const QString& path); // the device colours of any program's document
    virtual bool loadTestChartInfoFromProfile(const QString& path);
    virtual bool deSerializeAndUpdate(const QString& document, const QString& title) = 0;
    // The filter of the file dialog names the format. The file's name becomes the title.
    bool savePatchSet(const QString& path, const QString& filter);
    bool wasSaveGivenUp() const { return _wasSaveGivenUp; } // the last one: not saved, and nothing to tell the user

signals:
    void sgUpdateView();
    void sgAnimateUpdate(eWorkflowStep step); // a load has begun

protected:
    PrinterPatchSetModel(TestChartInfo& chart, eWorkflowStep step);

    enum class CgatsResult { Loaded, NotCgats, Damaged, Refused };
    static CgatsResult readCgats(const QString& path, TestChartInfo& chart); // the targets only
    static bool readDocument(const QString& document, TestChartInfo& chart);
    bool beginLoad(const QString& path); // false when the file can't be opened
    void takeChart(const TestChartInfo& loaded);

    // CGATS files name a grid and, where the patches have any, their places on it. Here there is neither.
    virtual void layOutForCgats(TestChartInfo& copy, bool withPlaces) const;

private:
    static void fillChart(TestChartInfo& chart, const CxfFile& file, const QString& group, QList<YKCT::Patch> patches);
    QString createCmykPlusNProfile() const;
    bool write(const QString& path, const QString& filter);
    bool writeDocument(const QString& path);
    void setGrid(const QSize& grid);

    TestChartInfo& _chart;
    const eWorkflowStep _step;
    bool _wasSaveGivenUp = false;
};
