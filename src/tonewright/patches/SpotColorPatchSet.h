/*
 * Declares a set of spot colour patches and the widget that edits it. The model keeps its patches
 * in a chart of its own, so replacing, clearing and reading them are overridden to go there. The
 * view holds no patches itself: it passes the user's actions to the model and follows the model's
 * change signal.
 */
#pragma once

#include "patches/BasePatchSetModel.h"
#include "patches/BasePatchSetView.h"

#include <QVector>

#include <memory>

class TestChartInfo;
struct _YKColor;

namespace Ui {
class SpotColorPatchSetForm;
}

// Spot colours as patches for a device.
class SpotColorPatchSetModel : public BasePatchSetModel {
    Q_OBJECT

public:
    SpotColorPatchSetModel();
    ~SpotColorPatchSetModel() override;

    void setTargetColorProfilePath(const QString& path) override;
    YKCT::PatchList_t& getPatches() override;
    void setPatches(const YKCT::PatchList_t& patches, const QString& name) override;
    void clearPatchSet(bool notify) override;

    // Adds to the present patches. On failure it returns false and leaves them alone, but the name
    // is cleared.
    bool appendSpotColorsFromFile(const QString& path); // a CxF3 file
    bool appendSpotColors(const QVector<_YKColor*>& colors);

private:
    // The common end of both ways to append: take() on success, fail() otherwise.
    bool take(const YKCT::PatchList_t& patches, const QString& name);
    bool fail(const QString& reason);

    const std::unique_ptr<TestChartInfo> _chart; // holds the patches
};

// Shows them, and lets the user add some and remove all.
class SpotColorPatchSetView : public BasePatchSetView {
    Q_OBJECT

public:
    // The model must outlive the view.
    explicit SpotColorPatchSetView(SpotColorPatchSetModel* model, QWidget* parent = nullptr);
    ~SpotColorPatchSetView() override;

    YKCT::PatchList_t& getTestChartPatches() override;

public slots:
    void resizeView() override;
    void onUpdateView() override;

    void on__loadSpotBtn_clicked(bool);
    void on__removeSpotBtn_clicked(bool);
    void on__spotDropAreaWidget_filesDropped(QStringList& files);
    void on__spotDropAreaWidget_colorsDropped(QVector<_YKColor*>& colors);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void setSpotColorsFromFile(const QString& path);

    const std::unique_ptr<Ui::SpotColorPatchSetForm> ui;
    SpotColorPatchSetModel* const _model;
    // Where the file dialog opens next; empty stands for the workspace's folder.
    QString _lastFolder;
};
