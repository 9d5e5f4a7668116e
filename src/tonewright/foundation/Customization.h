#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QStringList>

#include <memory>

class BaseDisplayController;
class DeviceMatrixSelector;
class UniformityColorSource;
class WorkFlow;
struct DisplayInfo;
enum class ControllerClass;
enum class WorkflowClass;
enum eUniformityGrid : int;

// The edition switchboard: answers every question whose answer differs between editions of the application. This
// class answers for the general profiling product; an edition derives from it and changes answers.
class Customization : public QObject {
    Q_OBJECT

public:
    enum eConnectStatus : int {
        ConnectStatus_Connected = 0,
        ConnectStatus_NoDisplayFound = 1,
        ConnectStatus_SeveralDisplaysFound = 2,
        ConnectStatus_OpenFailed = 3,
    };

    Customization();
    ~Customization() override;

    // The switchboard of this program's edition, made on the first call. Lives until the process ends.
    static Customization* instance();

    static bool isTrellan();
    static bool isNorvik();
    static bool isPindleSupported() { return isTrellan(); } // no other edition has charts for it
    static constexpr bool isLucern3Supported() { return true; }
    static constexpr bool isSondorSupported() { return true; }
    static constexpr bool isGantrelSupported() { return true; }
    static constexpr bool isFeedraSupported() { return true; }

    // The application's name: title of message boxes, beginning of every log file's name, last folder of its data.
    const QString& productName() const { return _productName; }
    // The organisation's name, which also names the folder above the product's.
    const QString& firmName() const { return _firmName; }

    // --- Objects that an edition chooses. The caller owns what the factories make, the switchboard its controllers.
    WorkFlow* workflowFactory(eWorkflowType type);
    virtual UniformityColorSource* uniformityColorSourceFactory();
    virtual DeviceMatrixSelector* getDeviceMatrixSelector();
    // Drives the selected display; made when it is first asked for. Null when nothing does.
    virtual BaseDisplayController* getDDCController();

    // --- Instruments under the name shown for them
    virtual void setActiveDeviceName(const QString& name, const QString& shownName);
    virtual void setActiveDeviceName(const QString& name);
    QString activeDeviceName(const QString& name) const;

    // --- Displays
    virtual QString displayMfgId() const { return _displayMfgId; }
    virtual bool isDisplayReady(eConnectStatus& status);
    bool isDisplayConnectedWithUSB(eConnectStatus& status);
    virtual void initConnectionStatus();
    virtual QString connectionMessage(eConnectStatus status); // rich text
    // Puts the displays that the edition supports into the list; answers whether it then holds any.
    virtual bool getSupportedDisplays(QList<DisplayInfo>& displays);
    virtual QString noDisplayFoundStr();
    virtual QString selectedDisplayName();
    virtual QString selectedDisplayMfgId();
    virtual bool isDisplayUpToDate() { return true; }
    virtual int maximumLuminance() { return 4000; } // cd/m2

    // --- Calibration
    virtual bool showCalMatrix(const QString& manufacturerId);
    virtual bool useCalibrationMatrix();
    virtual bool getCalibrationMatrix(QString& matrix);
    virtual bool showCalibrationPreset() { return false; }
    virtual bool isCalibrationSupported() { return false; }
    virtual QString handleSetLuminanceFailed();
    virtual QMap<int, QString> populateMessageMap() { return {}; }
    virtual int gammaProgressStepCount() const { return 0; }
    virtual bool uniformitySettingForCalibration() { return false; }
    virtual bool uniformityGridChoices(QMap<eUniformityGrid, QString>& choices);

    // --- Options that the display pages show
    virtual bool showUniformityOption() { return false; }
    virtual bool showUniformityCorrection() { return false; }
    virtual bool showUniformityReset() { return false; }
    virtual bool isUniformityBackButtonEnabled() { return true; }
    virtual bool hasAdvancedCalibrationEditor() const { return false; }
    virtual bool hasRGBPrimaries() { return false; }
    virtual bool showChromaticityChoice() { return true; }
    virtual bool hasAmbientMonitoring() const { return true; }
    virtual bool showLuminanceWidget();
    virtual bool showWhitepointWidget() { return showCustomDisplayWidget(); }
    virtual bool showGammaWidget() { return showCustomDisplayWidget(); }
    virtual bool showContrastRatioWidget();
    virtual bool showAmbientLightWidget();
    virtual bool showGlarestopWidget();
    virtual bool showCustomDisplayWidget() { return true; }
    virtual void enableCustomDisplayOption(bool enable) { _customDisplayOption = enable; }
    virtual bool isCustomDisplayOption() { return _customDisplayOption; }
    virtual bool useContrastRatioFromPrinterProfile() const { return true; }
    virtual bool showConstantBrightnessCalibration() { return false; }
    virtual bool showErrorCorrectionOption() { return false; }
    virtual bool isColorspaceNtscSupported() { return false; }
    virtual bool isColorspacePalSecamSupported() { return false; }
    virtual bool isNPCSupported() { return false; } // patches as a centred rectangle on black

    // --- Sections and workflows that the start page offers
    virtual bool showDisplaySection() { return true; }
    virtual bool showDisplayWorkflows();
    virtual bool showEasyDisplayWorkflow() { return true; }
    virtual bool showProjectorSection() { return true; }
    virtual bool showProjectorWorkflows();
    virtual bool showEasyProjectorWorkflow() { return true; }
    virtual bool showPrinterSection() { return true; }
    virtual bool showPrinterWorkflows();
    virtual bool showEasyPrinterWorkflow() { return true; }
    virtual bool showScannerSection() { return true; }
    virtual bool showScannerWorkflows();
    virtual bool showEasyScannerWorkflow() { return true; }
    virtual bool showToolsSection() { return true; }
    virtual bool showToolsWorkflows();
    virtual bool showPatchSetEditorWorkflow() { return true; }
    virtual bool showLoadCalibrationWorkflow() { return false; }
    virtual bool showAdvancedEditorWorkflow() { return false; }
    virtual bool showRGBPrinterSection() { return true; }
    virtual bool showCMYKNPrinterSection() { return true; }
    virtual bool showPrinterQASection() { return true; }
    virtual bool showDeviceLinkSection() { return true; }

    // --- Folders of compiled-in pictures, each ending in "/"
    virtual QString resourcePath() { return QStringLiteral(":/"); }
    virtual QString resourceStylePath() { return QStringLiteral(":/z5g2style/"); }
    virtual QString resourceLandingPath() { return QStringLiteral(":/z5g2style/LandingPage/"); }
    virtual QString resourceWorkflowPath() { return QStringLiteral(":/z5g2style/workflowbuttons/"); }
    virtual QString resourceDevicesPath() { return QStringLiteral(":/z5g2style/Devices/"); }
    virtual QString resourceLucern3DevicesPath() { return QStringLiteral(":/deviceimages/Lucern3/"); }

    // --- Help, updates, translations, the notice of rights
    virtual bool showApplicationHelp() { return true; }
    virtual void getHelpSearchPath(QStringList& folders);
    virtual bool shouldShowHelpTopic(const QString& topic);
    virtual QString helpUrl();
    virtual const char* appcastPath() { return _appcastPath.constData(); } // address of the update feed
    void setAppcastPath(const QString& address) { _appcastPath = address.toUtf8(); }
    virtual bool hasTrayApp() { return true; }
    virtual QString localizationFileName() { return QStringLiteral("Chromaforge_"); }
    virtual int copyrightStartDate() { return 2011; }
    virtual int copyrightCurrentDate();
    QString copyrightString();
    virtual unsigned versionNumber(unsigned major, unsigned minor) { return major * 100 + minor; }

    // The monitor maker's frame for its HTML reports; empty in other editions.
    virtual QString openPage() { return {}; }
    virtual QString headerRow() { return {}; }

signals:
    void sgShowAdvancedEditorWorkflow(bool& show);

public slots:
    void onDefaultDisplayDeviceChanged();

protected:
    virtual WorkflowClass workflowClass(eWorkflowType type) const;
    virtual ControllerClass controllerClass() const;

    // The help folder's search path below the application's folder: the user's language, English, the folder itself.
    static QStringList helpFolders(const QString& folderName);

    QString _productName;
    QString _firmName;
    QString _displayMfgId;

private:
    static Customization* _instance;
    static QMap<eConnectStatus, QString> _connectMsg;

    QString knownDeviceName(const QString& name) const;

    QMap<int, std::shared_ptr<BaseDisplayController>> _controllers; // by display number
    QList<std::shared_ptr<BaseDisplayController>> _formerControllers;
    QMap<QString, QString> _activeDeviceNames;
    QMap<QString, QString> _knownDeviceNames;
    QString _connectionHelp;
    QByteArray _appcastPath;
    bool _customDisplayOption = false;
};
