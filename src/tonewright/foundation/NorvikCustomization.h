/*
 * Sets what the Norvik edition shows and how it behaves, by overriding the questions that the
 * general Customization answers. Answers that never change stand here as constants; those that
 * depend on the workflow, the settings or the connected displays are worked out in the source
 * file. The only field is the firmware thread: showAdvancedEditorWorkflow() starts it, and
 * onConnectFinished() receives its result and passes it on as a signal.
 */
#pragma once

#include "foundation/Customization.h"

class QThread;

// The monitor maker's edition: calibrates that maker's monitors, and shows no printer, scanner or tools sections.
class NorvikCustomization : public Customization {
    Q_OBJECT

public:
    NorvikCustomization();
    // Waits for the firmware thread, so it can block while a search runs. It is defined in the
    // source file because unique_ptr needs the complete QThread to delete it.
    ~NorvikCustomization() override;

    DeviceMatrixSelector* getDeviceMatrixSelector() override;

    bool isDisplayReady(eConnectStatus& status) override;
    bool getSupportedDisplays(QList<DisplayInfo>& displays) override;
    QString noDisplayFoundStr() override;

    bool showCalMatrix(const QString& manufacturerId) override;
    bool showCalibrationPreset() override { return true; }
    QString handleSetLuminanceFailed() override;
    int gammaProgressStepCount() const override { return 240; }
    bool uniformitySettingForCalibration() override;
    bool uniformityGridChoices(QMap<eUniformityGrid, QString>& choices) override;

    bool showUniformityOption() override { return true; }
    bool hasAdvancedCalibrationEditor() const override { return true; }
    bool hasRGBPrimaries() override { return true; }
    bool hasAmbientMonitoring() const override { return false; }
    bool showAmbientLightWidget() override { return false; }
    bool showGlarestopWidget() override { return false; }
    bool useContrastRatioFromPrinterProfile() const override { return false; }

    bool showPrinterSection() override { return false; }
    bool showEasyPrinterWorkflow() override { return false; }
    bool showScannerSection() override { return false; }
    bool showEasyScannerWorkflow() override { return false; }
    bool showToolsSection() override { return false; }
    bool showLoadCalibrationWorkflow() override { return true; }
    // Also starts the search for a monitor that has the editor; sgShowAdvancedEditorWorkflow tells the outcome.
    bool showAdvancedEditorWorkflow() override;
    bool showRGBPrinterSection() override { return false; }
    bool showCMYKNPrinterSection() override { return false; }
    bool showPrinterQASection() override { return false; }
    bool showDeviceLinkSection() override { return false; }

    // The five resource paths lead to the same folder, so files of different kinds need different
    // names there.
    QString resourcePath() override { return resourceFolder(); }
    QString resourceStylePath() override { return resourceFolder(); }
    QString resourceLandingPath() override { return resourceFolder(); }
    QString resourceWorkflowPath() override { return resourceFolder(); }
    QString resourceDevicesPath() override { return resourceFolder(); }

    bool showApplicationHelp() override { return false; }
    void getHelpSearchPath(QStringList& folders) override;
    bool hasTrayApp() override { return false; }
    int copyrightStartDate() override { return 2012; }

    QString openPage() override;  // %1 title, %2 further lines of the head
    QString headerRow() override; // %1 right, %2 below

private slots:
    // Connected by name through SLOT(): a changed name or parameter still compiles, but the
    // connection then fails at run time.
    void onConnectFinished(bool hasAdvancedEditor);

protected:
    WorkflowClass workflowClass(eWorkflowType type) const override;
    ControllerClass controllerClass() const override;

private:
    static QString resourceFolder() { return QStringLiteral(":/Norvik/"); }

    // Null until showAdvancedEditorWorkflow() gets a thread from MonitorControl; kept and started
    // again after that.
    std::unique_ptr<QThread> _firmwareVersionThread;
};
