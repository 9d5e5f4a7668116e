#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class PatchSetEditorModel;

namespace Ui {
class PatchSetEditorForm;
}

// A patch set as a table: a row for each patch, with its colour and a column for each channel. The page begins empty
// whenever the user comes to it, and with every other colour space.
class PatchSetEditorView : public QWidget {
    Q_OBJECT

public:
    explicit PatchSetEditorView(PatchSetEditorModel* model, QWidget* parent = nullptr);
    ~PatchSetEditorView() override;

public slots:
    void onUpdateView();
    void onColorSpaceChanged(TestChartColorSpace space);

    void onPatchSetDropped(const QString& path) { loadPatchSet(path, {}); }
    void onProfileDropped(const QString& path);
    void onLoadInPatchSetEditorPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

signals:
    void sgRebuildAssetView(eWorkflowType type);
    void sgEnableSaveButton(bool enable);
    void sgUpdateMetaInfo(const QString& patchCount);

protected:
    void showEvent(QShowEvent* event) override;

private:
    QStringList columnTitles() const;
    void updateRow(int row);
    void onPatchCountChanged();
    void activateButtons();
    void onCellChanged(int row, int column);
    void onCurrentCellChanged(int row, int column, int previousRow, int previousColumn);

    void addPatch();
    void deletePatch();
    void movePatch(int by);
    void clearPatches();
    void loadPatchSet(const QString& path, const QString& filter);

    const std::unique_ptr<Ui::PatchSetEditorForm> ui;
    PatchSetEditorModel* const _model;
    bool _isFilling = false; // what changes in the table is no edit
};
