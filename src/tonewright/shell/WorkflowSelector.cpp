/*
 * Turns button clicks on the start pages into sgStartWorkflow, which carries a workflow type and a
 * colour space. Two tables built from the form, launchers and sections, drive both the connections
 * made in the constructor and the visibility that showSections sets from the edition, the settings
 * and the pages available. The printer menu mixes colour spaces and printer names; whichever row
 * is chosen ends in chooseColorSpace, which stores the colour space in WorkflowModel. Launchers
 * read it back from there when clicked. createColorSpaceMenu has to be called separately, as the
 * constructor doesn't fill the menu.
 */
#include "shell/WorkflowSelector.h"

#include "desktop/PrinterListUtil.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "shell/pages/PageGroups.h"
#include "ui_MainFrameForm.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/Menus.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"

#include <algorithm>
#include <utility>

namespace {

// The rows of the printer menu that stand for a colour space; the others are printers.
constexpr int IsColorSpaceRole = Qt::UserRole;

// Of each printer colour space, in their order.
constexpr const char* ColorSpacePictures[] = {
    ":/z5g2style/LandingPage/Colorspace-RGB-93x10.png",     ":/z5g2style/LandingPage/Colorspace-CMYK-93x10.png",
    ":/z5g2style/LandingPage/Colorspace-CMYK1-93x10.png",   ":/z5g2style/LandingPage/Colorspace-CMYK12-93x10.png",
    ":/z5g2style/LandingPage/Colorspace-CMYK123-93x10.png", ":/z5g2style/LandingPage/Colorspace-CMYK1234-93x10.png",
};

// For pictures that differ by edition: the folder comes from Customization, so a name passed here
// must exist in the landing folder of each edition.
QString landingPicture(const char* name) {
    return Customization::instance()->resourceLandingPath() + QLatin1String(name);
}

} // namespace

// Each row gives the button, the widget to hide with it, the caption, the type and, where the
// edition has a say, a condition. Where no separate row widget is wanted, the button stands in
// both places. QT_TRANSLATE_NOOP only marks the caption for translation; initLaunchers looks it
// up, and the context "MainFrame" must be the same in both places.
QList<WorkflowSelector::Launcher> WorkflowSelector::launchersOf(const Ui::MainFrameForm& form) {
    return {
        {form.btnDisplayProfiling, form.DisplayProfiling, QT_TRANSLATE_NOOP("MainFrame", "Profiling"),
         WorkflowType_DisplayProfile},
        {form.btnAdvancedEditor, form.DisplayAdvancedEditor,
         QT_TRANSLATE_NOOP("MainFrame", "Advanced Calibration Editor"), WorkflowType_AdvancedEditor},
        {form.btnLoadCalibration, form.DisplayLoadCalibration, QT_TRANSLATE_NOOP("MainFrame", "Load Calibration"),
         WorkflowType_LoadCalibration, &Customization::showLoadCalibrationWorkflow},
        {form.btnDisplayQA, form.DisplayQA, QT_TRANSLATE_NOOP("MainFrame", "Quality"), WorkflowType_DisplayQA},
        {form.btnDisplayUniformity, form.DisplayUniformity, QT_TRANSLATE_NOOP("MainFrame", "Uniformity"),
         WorkflowType_DisplayUniformity},
        {form.btnProjectorProfiling, form.ProjectorQA, QT_TRANSLATE_NOOP("MainFrame", "Profiling"),
         WorkflowType_ProjectorProfile},
        {form.btnProjectorQA, form.ProjectorProfiling, QT_TRANSLATE_NOOP("MainFrame", "Quality"),
         WorkflowType_ProjectorQA},
        {form.btnPrinterLinearization, form.Linearization, QT_TRANSLATE_NOOP("MainFrame", "Linearization"),
         WorkflowType_PrinterProfileLinearization},
        {form.btnPrinterProfiling, form.PrinterProfiling, QT_TRANSLATE_NOOP("MainFrame", "Profiling"),
         WorkflowType_PrinterProfilePro},
        {form.btnPrinterOBCProfiling, form.OBCProfiling, QT_TRANSLATE_NOOP("MainFrame", "OBC Profiling"),
         WorkflowType_PrinterProfileOBC},
        {form.btnPrinterProfileOptimization, form.PrinterOptimization, QT_TRANSLATE_NOOP("MainFrame", "Optimization"),
         WorkflowType_PrinterProfileOptimization},
        {form.btnPrinterMeasureChart, form.PrinterMeasureChart, QT_TRANSLATE_NOOP("MainFrame", "Measure Chart"),
         WorkflowType_MeasureChart},
        {form.btnPrinterMeasureReference, form.btnPrinterMeasureReference,
         QT_TRANSLATE_NOOP("MainFrame", "Measure Reference Chart"), WorkflowType_MeasureReferenceChart},
        {form.btnLinkProfiling, form.btnLinkProfiling, QT_TRANSLATE_NOOP("MainFrame", "Device Link Profiling"),
         WorkflowType_DeviceLinkProfile},
        {form.btnPrinterQA, form.btnPrinterQA, QT_TRANSLATE_NOOP("MainFrame", "Quality"), WorkflowType_PrinterQA},
        {form.btnScannerProfiling, form.btnScannerProfiling, QT_TRANSLATE_NOOP("MainFrame", "Basic Profiling"),
         WorkflowType_ScannerProfile, &Customization::showScannerWorkflows},
        {form.btnSwatchbayProof, form.ProjectorQA_2, QT_TRANSLATE_NOOP("MainFrame", "Swatchbay Proof"),
         WorkflowType_SwatchbayProof},
        {form.btnLighting, form.btnLighting, QT_TRANSLATE_NOOP("MainFrame", "Lighting"), WorkflowType_LightingTool},
        {form.btnDataAnalysis, form.btnDataAnalysis, QT_TRANSLATE_NOOP("MainFrame", "Data Analysis"),
         WorkflowType_DataAnalysis},
        {form.btnPatchSetEditor, form.btnPatchSetEditor, QT_TRANSLATE_NOOP("MainFrame", "Patch Set Editor"),
         WorkflowType_PatchSetEditor, &Customization::showPatchSetEditorWorkflow},
    };
}

// The three conditions in a row have the same type, so the compiler doesn't notice if they are
// swapped: first whether the section is shown, then whether it is open, then whether its basic
// button is shown. The tools have no basic button, and their null condition must not be called.
// The scanner section's body is itself a launcher's button, so showSections sets its visibility
// twice; that launcher carries showScannerWorkflows, the same condition that opens the section,
// and the second pass therefore doesn't unfold what the first folded.
QList<WorkflowSelector::Section> WorkflowSelector::sectionsOf(const Ui::MainFrameForm& form) {
    return {
        {form.displaySectionWidget, form.displayWidgetButton, form.displayWidget, form._displayProfilingButton,
         WorkflowType_DisplayProfileEasy, TestChartColorSpace_Unset, &Customization::showDisplaySection,
         &Customization::showDisplayWorkflows, &Customization::showEasyDisplayWorkflow,
         &ChromaforgeSettings::setDisplayProfilingMenu},
        {form.projectorSectionWidget, form.projectorWidgetButton, form.projectorWidget, form._projectorProfilingButton,
         WorkflowType_ProjectorProfileEasy, TestChartColorSpace_Unset, &Customization::showProjectorSection,
         &Customization::showProjectorWorkflows, &Customization::showEasyProjectorWorkflow,
         &ChromaforgeSettings::setProjectorProfilingMenu},
        {form.printerSectionWidget, form.printerWidgetButton, form.printerWorkflows, form._printerProfilingButton,
         WorkflowType_PrinterProfileEasy, TestChartColorSpace_CMYK, &Customization::showPrinterSection,
         &Customization::showPrinterWorkflows, &Customization::showEasyPrinterWorkflow,
         &ChromaforgeSettings::setPrinterProfilingMenu},
        {form.scannerSectionWidget, form.scannerWidgetButton, form.btnScannerProfiling, form._scannerProfilingButton,
         WorkflowType_ScannerProfile, TestChartColorSpace_RGB, &Customization::showScannerSection,
         &Customization::showScannerWorkflows, &Customization::showEasyScannerWorkflow,
         &ChromaforgeSettings::setScannerProfilingMenu},
        {form.toolsSectionWidget, form.toolsWidgetButton, form.toolsWidget, nullptr, WorkflowType_Unknown,
         TestChartColorSpace_Unset, &Customization::showToolsSection, &Customization::showToolsWorkflows, nullptr,
         &ChromaforgeSettings::setToolsMenu},
    };
}

// The form must have been set up before: both tables copy its widget pointers, and a widget
// created later would not be in them.
WorkflowSelector::WorkflowSelector(Ui::MainFrameForm& form, QObject* parent)
    : QObject(parent)
    , _form(form)
    , _launchers(launchersOf(form))
    , _sections(sectionsOf(form)) {
    initLaunchers();
    initSections();
    initPictures();
    if (Customization::isTrellan())
        initPrinterMakersPage();
}

void WorkflowSelector::initLaunchers() {
    // The cast is unchecked, so every button in the launcher table must be a DemoWorkflowButton in
    // the form.
    for (const Launcher& launcher : _launchers) {
        static_cast<DemoWorkflowButton*>(launcher.button)
            ->setButtonText(QCoreApplication::translate("MainFrame", launcher.caption));
        // The type is copied into the handler, but the colour space is read at the click, so a
        // change in the printer menu counts without connecting anew.
        connect(launcher.button, &QPushButton::clicked, this, [this, type = launcher.type] {
            const bool isScanner = type == WorkflowType_ScannerProfile; // whatever is chosen for printers
            emit sgStartWorkflow(type, isScanner ? TestChartColorSpace_RGB : WorkflowModel::getColorSpace());
        });
    }
}

void WorkflowSelector::initSections() {
    for (const Section& section : _sections) {
        // The handler keeps a reference to the section. That holds because _sections is const and
        // its elements stay where they are as long as this object, whose end also cuts the
        // connection. The setting is written on clicked, which setChecked doesn't emit, so
        // showSections can set the toggle without saving anything.
        connect(section.toggle, &QPushButton::clicked, this, [&section](bool isOpen) {
            section.body->setVisible(isOpen);
            (ChromaforgeSettings::getInstance()->*section.setOpen)(isOpen);
        });
        // Basic mode passes the colour space of the table, whatever the printer menu says: CMYK
        // for printers, RGB for scanners.
        if (section.basicButton)
            connect(section.basicButton, &QPushButton::clicked, this,
                    [this, &section] { emit sgStartWorkflow(section.basicType, section.basicSpace); });
    }
    // Both buttons light up together, whichever is pressed.
    for (QPushButton* const button : {_form.btnSwitchToSavedWorkflow, _form.btnSwitchToPresetWorkflow}) {
        connect(button, &QPushButton::pressed, this, [this] { highlightSwitch(true); });
        connect(button, &QPushButton::released, this, [this] { highlightSwitch(false); });
    }
}

void WorkflowSelector::initPictures() {
    const std::pair<QLabel*, QString> pictures[] = {
        {_form.lblDisplaySectionIcon, landingPicture("Display-icon-39x30.png")},
        {_form.label_5, QStringLiteral(":/z5g2style/LandingPage/Projector-icon-39x30.png")},
        {_form.label_7, QStringLiteral(":/z5g2style/LandingPage/Printer-icon-39x30.png")},
        {_form.label_13, QStringLiteral(":/z5g2style/LandingPage/Tools-icon-39x30.png")},
    };
    for (const auto& [label, path] : pictures)
        label->setPixmap(Pictures::load(path));
    // Scaled to the label's maximum size, since the same picture serves as the large button icon
    // below.
    _form.label_9->setPixmap(
        Pictures::loadScaled(QStringLiteral(":/Scanner/Scanner_Icon_large_87x70.png"), _form.label_9->maximumSize()));

    const std::pair<QPushButton*, QString> icons[] = {
        {_form._displayProfilingButton, landingPicture("Display_Icon_large_87x70.png")},
        {_form._projectorProfilingButton, QStringLiteral(":/z5g2style/LandingPage/Projector_Icon_large_87x70.png")},
        {_form._printerProfilingButton, QStringLiteral(":/z5g2style/LandingPage/Printer_Icon_large_87x70.png")},
        {_form._scannerProfilingButton, QStringLiteral(":/Scanner/Scanner_Icon_large_87x70.png")},
    };
    for (const auto& [button, path] : icons)
        button->setIcon(QIcon(path));
}

// That edition starts its workflows from here.
void WorkflowSelector::initPrinterMakersPage() {
    const std::pair<QPushButton*, eWorkflowType> buttons[] = {
        {_form.btnTrellanCalibration, WorkflowType_TrellanCalibration},
        {_form.btnPindleDisplayProfiling, WorkflowType_DisplayProfileEasy},
        {_form.btnPindlePrinterProfiling, WorkflowType_PindlePrinter},
        {_form.btnLinkProfile, WorkflowType_DeviceLinkProfile},
    };
    // The array is gone when this function returns, so each handler needs its own copy of the
    // type. CMYK is fixed here, independent of the printer menu.
    for (const auto& [button, type] : buttons)
        connect(button, &QPushButton::clicked, this,
                [this, type = type] { emit sgStartWorkflow(type, TestChartColorSpace_CMYK); });
    for (QWidget* const pageless : std::initializer_list<QWidget*>{_form.btnPindlePrinterProfileOptimization,
                                                                   _form.btnManageProfiles, _form.label_20})
        pageless->hide();
    for (QLabel* const icon : {_form.label_17, _form.label_3})
        icon->setPixmap(Pictures::load(QStringLiteral(":/z5g2style/LandingPage/Display-icon-39x30.png")));
}

// --- What is offered

bool WorkflowSelector::hasWorkflows(const Section& section) const {
    // Which launchers belong to a section is not in the tables but follows from the widget tree: a
    // button moved to another section in the form counts there. One launcher with pages is enough.
    return std::any_of(_launchers.begin(), _launchers.end(), [&](const Launcher& launcher) {
        return section.section->isAncestorOf(launcher.button) && PageGroups::hasPagesFor(launcher.type);
    });
}

// Can be called again whenever the edition's or the user's choices change, as it sets every
// visibility afresh. A section without any workflow that has pages is hidden even if the edition
// shows it.
void WorkflowSelector::showSections() {
    Customization* const edition = Customization::instance();
    for (const Section& section : _sections) {
        const bool isOpen = (edition->*section.isOpen)();
        section.section->setVisible((edition->*section.isShown)() && hasWorkflows(section));
        section.toggle->setChecked(isOpen);
        section.body->setVisible(isOpen);
        if (section.basicButton)
            section.basicButton->setVisible((edition->*section.isBasicShown)() &&
                                            PageGroups::hasPagesFor(section.basicType));
    }
    for (const Launcher& launcher : _launchers) {
        // The advanced editor depends on the last onShowAdvancedEditor instead of the edition. For
        // the others a null condition means shown, and it must be tested before the call through
        // the pointer.
        const bool isShown = launcher.type == WorkflowType_AdvancedEditor
                                 ? _hasAdvancedEditor
                                 : !launcher.isShown || (edition->*launcher.isShown)();
        launcher.row->setVisible(isShown && PageGroups::hasPagesFor(launcher.type));
    }
}

// The flag is kept so that a later showSections arrives at the same answer. The argument is only
// read, though it comes by reference.
void WorkflowSelector::onShowAdvancedEditor(bool& show) {
    _hasAdvancedEditor = show;
    _form.DisplayAdvancedEditor->setVisible(show && PageGroups::hasPagesFor(WorkflowType_AdvancedEditor));
}

void WorkflowSelector::highlightSwitch(bool on) {
    const QIcon icon(on ? QStringLiteral(":/z5g2style/LandingPage/Link-icon-white-12x12.png")
                        : QStringLiteral(":/z5g2style/LandingPage/Link-icon-black-12x12.png"));
    _form.btnSwitchToSavedWorkflow->setIcon(icon);
    _form.btnSwitchToPresetWorkflow->setIcon(icon);
}

// --- The printer

void WorkflowSelector::createColorSpaceMenu() {
    // Only what the user chooses is remembered: a printer that isn't there today may be back tomorrow.
    connect(_form.cbColorSpace, QOverload<int>::of(&QComboBox::activated), this, [this](int row) {
        // The row is saved for both kinds, the name for printers alone. Choosing a colour space
        // thus leaves the last printer's name in the settings.
        ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
        settings->setDeviceSelectionIndex(row);
        if (!_form.cbColorSpace->itemData(row, IsColorSpaceRole).toBool())
            settings->setDeviceSelection(_form.cbColorSpace->itemText(row));
        chooseColorSpace(row);
    });
    // The list is refreshed each time before the menu opens; the call below fills it for the first
    // time, so that a choice is in force before anyone opens it.
    fillBeforeOpening(*_form.cbColorSpace, [this] { fillColorSpaceMenu(); });
    fillColorSpaceMenu();
}

void WorkflowSelector::fillColorSpaceMenu() {
    QComboBox* const menu = _form.cbColorSpace;
    PrinterListUtil::getInstance()->resetPrinterList();
    const QStringList printers = PrinterListUtil::getInstance()->getPrinterNames();
    // exchange stores the new list and gives back the old one for the comparison. The count
    // matters on the first call: with no printers both lists are empty, and without it the menu
    // would stay empty too.
    if (std::exchange(_printers, printers) == printers && menu->count() > 0)
        return;
    menu->clear();
    // addItem stores its second argument under Qt::UserRole, which is why IsColorSpaceRole must
    // have that value.
    for (const QString& name : TestChartColorSpaces::getColorSpaceStrings())
        menu->addItem(name, true);
    // The separator takes up a row and has no data, so it doesn't count as a colour space. With
    // six colour spaces in rows 0 to 5 it is row 6, and the first printer is row 7.
    if (!printers.isEmpty())
        menu->insertSeparator(menu->count());
    for (const QString& printer : printers)
        menu->addItem(printer, false);
    // Clearing lost the selection. Restoring it goes through chooseColorSpace, so
    // sgColorSpaceChanged is emitted after each refill, even if the colour space is the same as
    // before.
    loadLastColorspace();
}

void WorkflowSelector::loadLastColorspace() {
    const QComboBox* const menu = _form.cbColorSpace;
    const ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
    int row = settings->getDeviceSelectionIndex();
    // A saved row is trusted only if it holds a colour space. Otherwise the printer is sought by
    // name: saved in row 8, it may now be found in row 7. If it is gone, findText gives -1 and max
    // turns that into row 0. The settings stay untouched.
    if (!menu->itemData(row, IsColorSpaceRole).toBool()) // printers come and go
        row = std::max(0, menu->findText(settings->getDeviceSelection(), Qt::MatchExactly | Qt::MatchCaseSensitive));
    _form.cbColorSpace->setCurrentIndex(row);
    chooseColorSpace(row);
}

// A printer counts as CMYK if PrinterListUtil says so, and as RGB otherwise.
void WorkflowSelector::chooseColorSpace(int row) {
    const QString name = _form.cbColorSpace->itemText(row);
    TestChartColorSpace space = TestChartColorSpace_RGB;
    if (_form.cbColorSpace->itemData(row, IsColorSpaceRole).toBool())
        space = TestChartColorSpaces::getColorSpaceStrings().key(name, TestChartColorSpace_RGB);
    else if (PrinterListUtil::getInstance()->isCmykPrinter(name))
        space = TestChartColorSpace_CMYK;
    // The colour space is the index into the pictures, so a new one needs a picture at the
    // position of its value.
    _form.lblColorSpacePixmap->setPicture(Pictures::load(QLatin1String(ColorSpacePictures[space])));
    enableSubworkflowsForColorSpace(space);
    // The workflow type stays as it is; only the colour space changes. This comes before the
    // signal, so that receivers who ask the model don't get the previous one.
    WorkflowModel::setWorkflowType(WorkflowModel::getWorkflowType(), space);
    emit sgColorSpaceChanged(space);
}

// Disables and doesn't hide, as visibility is up to showSections. RGB leaves OBC profiling enabled
// but neither linearization nor quality; CMYK enables all three; any other colour space, none.
void WorkflowSelector::enableSubworkflowsForColorSpace(TestChartColorSpace space) {
    const bool isCmyk = space == TestChartColorSpace_CMYK;
    _form.btnPrinterOBCProfiling->setEnabled(isCmyk || space == TestChartColorSpace_RGB);
    _form.btnPrinterLinearization->setEnabled(isCmyk);
    _form.btnPrinterQA->setEnabled(isCmyk);
}

bool WorkflowSelector::isPrinterChosen() const {
    const int row = _form.cbColorSpace->currentIndex();
    // Compares a menu row with an enum value, which works as long as the colour spaces come first
    // in the menu, in the order of their values. Rows after CMYK count only if they aren't colour
    // spaces.
    return row <= TestChartColorSpace_CMYK || !_form.cbColorSpace->itemData(row, IsColorSpaceRole).toBool();
}

#include "moc_WorkflowSelector.cpp"
