#pragma once

#include "printer/patchsets/PrinterPatchSetModel.h"

#include <memory>

// A patch set that is edited by hand. It has a chart of its own, which no workflow prints.
class PatchSetEditorModel : public PrinterPatchSetModel {
    Q_OBJECT

public:
    PatchSetEditorModel();

    // --- The patches, from 0. Each is its device values.
    int patchCount() const { return chart().getTotalNumberOfPatches(); }
    YKCT::ColorValue* target(int patch) const; // null for none
    // False, with nothing changed, for a value that the device doesn't have.
    bool setValue(int patch, int channel, double value);
    void addPatch(); // bare paper
    void removePatch(int patch);
    void swapPatches(int first, int second);
    void showWithInks(); // after an extra ink has changed; tells the user when it can't
    bool isUnsaved() const { return _isEdited && patchCount() > 0; } // the last edit is in no file
    void onStored() { _isEdited = false; }

    // The filter of the file dialog tells tab-delimited text from CGATS.
    bool loadPatchSetFile(const QString& path, const QString& filter);
    bool deSerializeAndUpdate(const QString& document, const QString& title) override;
    bool findsPatchesIn(const QString& path, const QString& filter) const; // all, as the file would be loaded

signals:
    void sgColorSpaceChanged(TestChartColorSpace space); // before loaded patches of that space take effect

private:
    explicit PatchSetEditorModel(std::unique_ptr<TestChartInfo> chart);

    YKCT::Patch patchOf(const QVector<double>& values) const;
    bool loadTextFile(const QString& path, bool isTabDelimited);
    bool loadHueDockTestChart(const QString& path);
    bool adopt(const TestChartInfo& loaded);

    void edit(const QList<YKCT::Patch>& patches);

    const std::unique_ptr<TestChartInfo> _ownChart;
    bool _isEdited = false;
};
