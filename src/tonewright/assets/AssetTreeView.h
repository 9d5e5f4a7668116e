#pragma once

#include "assets/BaseAssetTreeView.h"

struct AssetAction;

// The files that the current workflow can use. A menu and the Alt key hand them to the pages that take them; the tree
// itself opens none. Projectors share the displays' signals.
class AssetTreeView : public BaseAssetTreeView {
    Q_OBJECT

public:
    explicit AssetTreeView(QWidget* parent = nullptr);

signals:
    void sgLoadInPatchSetPage(const QString& path);
    void sgLoadInTestChartPage(const QString& path);
    void sgLoadInMeasurementPage(const QString& path);
    void sgLoadInMeasurementPage(const QStringList& paths); // to be averaged
    void sgLoadInOBCPage(const QString& path);
    void sgLoadInLinearizationResultsPage(const QString& path);
    void sgLoadInReferencePage(const QString& path);
    void sgLoadInLightingParametersPage(const QString& path);
    void sgLoadInProfileSettingsPage(const QString& path);
    void sgLoadInPrinterProfilePage(const QString& path);
    void sgLoadInHoleySwatchProfilePage(const QString& path);
    void sgLoadInPatchSetEditorPage(const QString& path);
    void sgLoadInDataSetAPage(const QString& path);
    void sgLoadInDataSetBPage(const QString& path);
    void sgLoadInDefineChartPage(const QString& path);
    void sgLoadInDefineChartMeasurementPage(const QString& path);
    void sgLoadInDisplayProfileOptionsPage(const QString& path);
    void sgLoadInDisplayProfileSettingsPage(const QString& path);
    void sgLoadInDisplayPatchSetPage(const QString& path);
    void sgLoadInDisplayMeasurementPage(const QString& path);
    void sgLoadInDisplayProfilePage(const QString& path);
    void sgLoadInSourceProfilePage(const QString& path);
    void sgLoadInDestinationProfilePage(const QString& path);
    void sgLoadInDeviceLinkProfileSettingsPage(const QString& path);
    void sgLoadInDeviceLinkProfilePage(const QString& path);
    void sgLoadWorkFlow(const QString& path);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

private:
    void load(const AssetAction& action);
};
