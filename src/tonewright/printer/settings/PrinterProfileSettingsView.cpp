/*
 * Shows the profile settings in a form and writes what the user changes straight into the model's
 * record. bind() ties a control to a getter and a setter; after a change the curve is recomputed
 * and showSettings() reads all bound controls back from the record, since one choice may alter
 * others. onUpdateView() does the larger refresh when the colour space or chart changes, and is
 * skipped while the page is hidden because showEvent() catches up. The right side shows either the
 * black curve or a preview, which the engine renders after a short delay. Loading and saving go
 * through the model, with messages and the title handled here.
 */
#include "printer/settings/PrinterProfileSettingsView.h"

#include "colour/PatchVec.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/WorkflowSettings.h"
#include "printer/settings/PrinterProfileSettingsModel.h"
#include "printer/settings/SettingsPage.h"
#include "records/TestChartInfo.h"
#include "ui_PrinterProfileSettingsForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QPainter>
#include <QShowEvent>
#include <QStandardPaths>

using namespace SettingsPage;

namespace {

constexpr int previewDelay = 100; // ms after the last change

// --- The three kinds of control, as whole numbers. Only what the user does is heard.

void display(RowanStyleSliderWidget* slider, double value) {
    slider->setData(float(value));
}
void display(QComboBox* combo, int key) {
    select(combo, key);
}
void display(QCheckBox* box, bool on) {
    box->setChecked(on);
}

using Listener = std::function<void(int)>;
void listen(RowanStyleSliderWidget* slider, const Listener& hear) {
    // Sliders deliver fractions, but setters get whole numbers: 34.6 arrives as 35. The connection
    // has no context object, so it lasts as long as the slider.
    QObject::connect(slider, &RowanStyleSliderWidget::dataChanged, [=](float value) { hear(qRound(value)); });
}
void listen(QComboBox* combo, const Listener& hear) {
    // Qt emits activated for the user's choice and not for setCurrentIndex(), so display() can't
    // set off a setter. The listener gets the entry's key, not its position.
    QObject::connect(combo, qOverload<int>(&QComboBox::activated), [=] { hear(chosen<int>(combo)); });
}
void listen(QCheckBox* box, const Listener& hear) {
    // clicked isn't emitted by setChecked(), which keeps display() silent. Its bool arrives as 0
    // or 1.
    QObject::connect(box, &QCheckBox::clicked, hear);
}

QString settingsFolder() {
    // Looked up on each call, as the active colour space decides the folder.
    return WorkspaceUtilities::getProfileSettingsPath(ActiveWorkflow::colorSpace);
}

} // namespace

// _settings refers to the model's own record and is no copy. The view keeps a plain pointer to the
// model, which therefore has to outlive it.
PrinterProfileSettingsView::PrinterProfileSettingsView(PrinterProfileSettingsModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::PrinterProfileSettingsForm>())
    , _model(model)
    , _settings(model->getProfileSettingsInfo()) {
    // Also connects the slots named on_<control>_<signal> by their names. Renaming cbWhitePoint,
    // cbPreviewImages or their slots on one side only would cut the connection without a compile
    // error.
    ui->setupUi(this);
    ui->_curvePlot->initialize();
    ui->_curvePlot->setYAxisTitle(tr("K%"));
    ui->_curvePlot->updateColorGradients(Qt::black, Qt::white);
    fill<eProfileWhitePointType>(ui->cbWhitePoint,
                                 {{ProfileWhitePointType_Measurement, tr("From Measurement")},
                                  {ProfileWhitePointType_Custom, tr("Custom")},
                                  {ProfileWhitePointType_Profile, tr("ICC Profile...")},
                                  {ProfileWhitePointType_SavedMeasurement, tr("Saved Measurement...")}});
    // These three aren't bound like the other sliders: together they make up one colour, and
    // moving one also switches the source to Custom.
    for (RowanStyleSliderWidget* const slider : {ui->tssWhiteL, ui->tssWhiteA, ui->tssWhiteB})
        connect(slider, &RowanStyleSliderWidget::dataChanged, this, &PrinterProfileSettingsView::takeCustomWhite);
    bindBlack();
    bindExtraInks();
    bindRendering();
    bindTables();
    bindSections();

    // The position is handed to the engine as the channel, from 0 for all to 4 for K, so the order
    // of the entries matters.
    ui->cbChannel->addItems({tr("All"), tr("C"), tr("M"), tr("Y"), tr("K")});
    // Each start() begins the wait anew, so dragging a slider leads to one rendering after it
    // rests instead of one for each step.
    _previewTimer.setSingleShot(true);
    _previewTimer.setInterval(previewDelay);
    connect(&_previewTimer, &QTimer::timeout, this, &PrinterProfileSettingsView::updatePreview);
    listen(ui->cbChannel, [this](int) { updatePreview(); });
    // Both buttons lead to the same refresh, which looks at whether _previewBtn is checked to pick
    // the page.
    connect(ui->_previewBtn, &QPushButton::clicked, this, &PrinterProfileSettingsView::showSettings);
    connect(ui->_curveBtn, &QPushButton::clicked, this, &PrinterProfileSettingsView::showSettings);
    connect(ui->illuminationWidget, &IlluminationConditionWidget::sgActiveIllumination, this,
            &PrinterProfileSettingsView::sgActiveIllumination);
    connect(model, &PrinterProfileSettingsModel::sgUpdateView, this, &PrinterProfileSettingsView::onUpdateView);
}

// Defined here because the unique_ptr needs the complete form class to delete it, and the header
// only declares that class. The engine is asked to release a preview only if an image is noted as
// handed over.
PrinterProfileSettingsView::~PrinterProfileSettingsView() {
    if (_previewedImage)
        RefraxSDKWrapper::getInstance()->releaseProfileSettingsPreview();
}

// --- Which control stands for which setting

template<class Control, class Get, class Set>
void PrinterProfileSettingsView::bind(Control* control, Get get, Set set) {
    using Value = std::decay_t<std::invoke_result_t<Get, ProfileSettingsInfo&>>;
    // std::invoke lets get be a member function, a data member or a lambda. Value is the getter's
    // result without reference or const, so the listener's int becomes the enum, bool or number
    // that the setter expects.
    _showValues.push_back([=, this] { display(control, std::invoke(get, _settings)); });
    listen(control, [=, this](int value) {
        std::invoke(set, _settings, Value(value));
        // Comes after the setter, since the curve is computed from the new values. It runs for
        // every bound control and also announces the change through sgSettingsChanged.
        _model->updateCurve();
        showSettings();
    });
}

void PrinterProfileSettingsView::bindBlack() {
    using S = ProfileSettingsInfo;
    bind(ui->tssInkLimit, &S::getInkLimit, &S::setInkLimit);
    bind(ui->cbBlackCurve, &S::getBlackCurveType, &S::setBlackCurveType);
    bind(ui->tssBlackStart, &S::getBlackStart, &S::setBlackStart);
    bind(ui->tssMaximumBlack, &S::getMaxBlackInk, &S::setMaxBlackInk);
    bind(ui->tssBlackWidth, &S::getBlackWidth, &S::setBlackWidth);
    bind(ui->ckbIntelligentBlack, &S::getIntelligentBlack, &S::setIntelligentBlack);
    // useMaximumBlack is a plain data member, so a pointer to it serves as getter while the setter
    // has to be a lambda.
    bind(ui->ckbUseMaximumBlack, &S::useMaximumBlack, [](S& settings, bool on) { settings.useMaximumBlack = on; });
}

void PrinterProfileSettingsView::bindExtraInks() {
    using S = ProfileSettingsInfo;
    const auto bindOfInk = [this](auto* control, auto get, auto set) {
        // Read at each use and not when binding, so one set of controls serves whichever ink is
        // chosen. Inks count from 1: the second entry, index 1, is ink 2. An empty list has index
        // -1 and falls back to ink 1.
        const auto ink = [this] { return std::max(ui->cbInk->currentIndex(), 0) + 1; };
        bind(
            control, [=](S& settings) { return (settings.*get)(ink()); },
            [=](S& settings, auto value) { (settings.*set)(ink(), value); });
    };
    fill(ui->cbInkCurve, InkCurveTypes::inkCurveTypeString());
    bindOfInk(ui->cbInkCurve, &S::getInkCurveType, &S::setInkCurveType);
    bindOfInk(ui->tssNeutralAmount, &S::getNeutralAmount, &S::setNeutralAmount);
    bindOfInk(ui->tssHueLikeness, &S::getHueLikeness, &S::setHueLikeness);
    bindOfInk(ui->ckbIntelligentInk, &S::getIntelligentInk, &S::setIntelligentInk);
    // Choosing an ink changes no setting; the controls just have to show the values of another
    // one.
    listen(ui->cbInk, [this](int) { showSettings(); });
}

void PrinterProfileSettingsView::bindRendering() {
    using S = ProfileSettingsInfo;
    // An amount set by hand no longer matches a preset. If Colorful has set the saturation to 65
    // and the user moves it to 70, the type turns to Custom, and the refresh after the setter
    // shows that in the combo box.
    const auto asCustom = [](auto set) {
        return [=](S& settings, double amount) {
            (settings.*set)(amount);
            settings.setPerceptualType(PerceptualType_Custom);
        };
    };
    fill(ui->cbPerceptualType, PerceptualTypes::getPerceptualTypeString());
    // Goes through the model and not straight to the record, so that the preset's saturation and
    // contrast are written too.
    bind(ui->cbPerceptualType, &S::getPerceptualType,
         [this](S&, ePerceptualTypes type) { _model->setPerceptualType(type); });
    bind(ui->tssSaturation, &S::getSaturation, asCustom(&S::setSaturation));
    bind(ui->tssContrast, &S::getContrast, asCustom(&S::setContrast));
    bind(ui->tssSmoothness, &S::getSmoothness, &S::setSmoothness);
    bind(ui->tssNeutralizeGray, &S::getNeutralizeGray, &S::setNeutralizeGray);

    fill(ui->cbChromaticAdaptation, ChromaticAdaptationTypes::getChromaticAdaptationTypeString());
    bind(ui->cbChromaticAdaptation, &S::getChromaticAdaptationType, &S::setChromaticAdaptationType);
}

void PrinterProfileSettingsView::bindTables() {
    using S = ProfileSettingsInfo;
    // Works as for the rendering amounts: choosing one table size by hand makes the table type
    // Custom. The size is auto because the two setters take different enums.
    const auto asCustom = [](auto set) {
        return [=](S& settings, auto size) {
            (settings.*set)(size);
            settings.setTableType(TableType_Custom);
        };
    };
    fill(ui->cbTableType, TableSizes::getTableTypeString());
    fill(ui->cbAToBTableSize, TableSizes::getaToBTableSizeString());
    fill(ui->cbBToATableSize, TableSizes::getbToATableSizeString());
    fill<int>(ui->cbBitDepth, {{8, QStringLiteral("8")}, {16, QStringLiteral("16")}});
    fill<int>(ui->cbIccVersion, {{2, tr("Version 2")}, {4, tr("Version 4 (default)")}});
    bind(ui->cbTableType, &S::getTableType, [this](S&, TableType type) { _model->setTableType(type); });
    bind(ui->cbAToBTableSize, &S::getAToBTableSize, asCustom(&S::setAToBTableSize));
    bind(ui->cbBToATableSize, &S::getBToATableSize, asCustom(&S::setBToATableSize));
    bind(ui->cbBitDepth, &S::getBitDepth, &S::setBitDepth);
    bind(ui->cbIccVersion, &S::getIccVersion, &S::setIccVersion);
}

// These stay open or folded from run to run.
void PrinterProfileSettingsView::bindSections() {
    using W = WorkflowSettings;
    const auto remember = [](QPushButton* heading, auto isOpen, auto setOpen) {
        // setChecked() emits no clicked, so restoring the state doesn't write it back.
        heading->setChecked((W::getInstance()->*isOpen)());
        connect(heading, &QPushButton::clicked, [=](bool open) { (W::getInstance()->*setOpen)(open); });
    };
    remember(ui->btnPerceptual, &W::isPerceptualNodeExpanded, &W::setPerceptualNodeExpanded);
    remember(ui->btnWhitePoint, &W::isWhitePointNodeExpanded, &W::setWhitePointNodeExpanded);
    remember(ui->btnTables, &W::isTablesNodeExpanded, &W::setTablesNodeExpanded);
    remember(ui->btnAdvanced, &W::isAdvancedNodeExpanded, &W::setAdvancedNodeExpanded);
}

// --- What is shown

void PrinterProfileSettingsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for instance when a minimised window is
    // restored. Nothing was missed then, as the page stayed visible to Qt.
    if (event->spontaneous())
        return;
    onUpdateView();
    emit _model->sgWorkflowStepSetGreen(WorkflowStep_ProfileSettings, true); // nothing has to be changed
}

void PrinterProfileSettingsView::onSetProfileSettingsTitleString(const QString& title) {
    ui->_titleLabel->setText(title);
}

void PrinterProfileSettingsView::onUpdateView() {
    // A hidden page does no work; showEvent() calls this again once it appears.
    if (!isVisible())
        return;
    const TestChartColorSpace space = _settings.getColorSpace();
    // Relies on the enum's order: CMYK and the spaces after it have black.
    const bool hasBlack = space >= TestChartColorSpace_CMYK;
    ui->blackSection->setVisible(hasBlack);
    ui->_curveBtn->setVisible(hasBlack);
    ui->_previewBtn->setVisible(hasBlack);
    // The channel box is hidden without black, so a channel left chosen there would go on
    // affecting the preview with no way to change it.
    if (!hasBlack)
        ui->cbChannel->setCurrentIndex(0);
    // Set before showSettings() puts the value in, so that the value meets the range of the
    // current printer.
    ui->tssInkLimit->setUpperLimit(float(_settings.getLargestInkLimit()));

    // The position is noted before clear() loses it, then held within the new list. With the third
    // ink chosen, index 2, and a new space with one extra ink, it becomes 0. With no extra inks it
    // becomes -1 and the section is hidden.
    const int chosenInk = std::max(ui->cbInk->currentIndex(), 0);
    ui->cbInk->clear();
    for (int ink = 1; ink <= space - TestChartColorSpace_CMYK; ++ink)
        ui->cbInk->addItem(_settings.getPlusNColor(ink).getName());
    ui->cbInk->setCurrentIndex(std::min(chosenInk, ui->cbInk->count() - 1));
    ui->extraInksSection->setVisible(ui->cbInk->count() > 0);

    // Has to come before showSettings(), which may start the preview of the image that is current
    // in this list.
    listPreviewImages();
    showConditions();
    showSettings();
}

void PrinterProfileSettingsView::showConditions() {
    YKCT::IlluminationModeList conditions;
    if (_model->chart().hasAtLeastOneMeasuredColor())
        YKCT::PatchVec(_model->chart().getTestChartPatches()).getMeasurementConditions(conditions);
    // The choices go in before the selection, which has to be found among them. Without readings
    // the list is empty.
    ui->illuminationWidget->setMeasurementConditionChoices(conditions);
    ui->illuminationWidget->setMeasurementConditionSelection(_model->chart().selectedMeasurementCondition);
    ui->illuminationWidget->setHidden(ActiveWorkflow::type == WorkflowType_PrinterProfileOBC); // takes M0 and M2
}

void PrinterProfileSettingsView::showSettings() {
    // A curve of its own comes only from a file, and follows neither start nor maximum.
    const bool isCustom = _settings.getBlackCurveType() == BlackCurveType_Custom;
    // A copy that is changed for each refresh. Custom is listed only while it is in force, so the
    // user can leave it but not pick it; the list has to be filled before the bound controls
    // select their entries below.
    auto curves = BlackCurveTypes::blackCurveTypeString();
    curves.remove(BlackCurveType_Custom);
    if (isCustom)
        curves[BlackCurveType_Custom] = tr("Custom");
    fill(ui->cbBlackCurve, curves);
    ui->tssBlackStart->setDisabled(isCustom);
    ui->tssMaximumBlack->setDisabled(isCustom);

    for (const auto& showValue : _showValues)
        showValue();
    // The measured white depends on the chromatic adaptation, which is one of the bound settings,
    // so it is refreshed along with them.
    onUpdateWhitePointValues();

    const bool hasBlack = _settings.getColorSpace() >= TestChartColorSpace_CMYK;
    // Without black there is no curve to show, so the preview is used whatever the button says.
    const bool showsPreview = !hasBlack || ui->_previewBtn->isChecked();
    ui->cbPreviewImages->setVisible(showsPreview);
    ui->cbChannel->setVisible(showsPreview && hasBlack);
    ui->_stack->setCurrentIndex(showsPreview ? ui->_stack->indexOf(ui->_previewLabel) : 0);
    // A timer still running when the user turns to the curve does no harm: updatePreview() returns
    // if its label is hidden.
    if (showsPreview)
        _previewTimer.start();
    else
        showCurve();
}

void PrinterProfileSettingsView::showCurve() {
    QVector<double> L, K;
    for (const BlackCoordinate& point : _model->plotPoints()) {
        L += point.getLPoint();
        K += point.getKPoint();
    }
    ui->_curvePlot->updateCurveData(L.constData(), K.constData(), L.size());
}

// --- The white point

void PrinterProfileSettingsView::onUpdateWhitePointValues() {
    const eProfileWhitePointType source = _settings.profileWhitePointType;
    select(ui->cbWhitePoint, source);
    YKCT::LabColorValue white = _settings.profileWhitePoint;
    // The chart is asked only when the source is Measurement, and its answer then replaces the
    // stored value. For the other sources the stored white is taken as known.
    const bool isKnown = source != ProfileWhitePointType_Measurement || _model->getMeasuredWhitePoint(white);
    if (!isKnown)
        white = YKCT::LabColorValue(100, 0, 0); // what a custom white starts from
    ui->tssWhiteL->setData(float(white.L()));
    ui->tssWhiteA->setData(float(white.a()));
    ui->tssWhiteB->setData(float(white.b()));
    for (QWidget* const row : {ui->tssWhiteLRow, ui->tssWhiteARow, ui->tssWhiteBRow}) {
        row->setVisible(isKnown);
        // White points taken from a file or a measurement can be seen but not moved.
        row->setEnabled(source == ProfileWhitePointType_Custom);
    }
}

void PrinterProfileSettingsView::takeCustomWhite() {
    // Takes what the sliders show at the moment. Choosing Custom after a measured white therefore
    // starts from that white, and from 100, 0, 0 if there was none.
    _model->setWhitePoint(ProfileWhitePointType_Custom,
                          YKCT::LabColorValue(ui->tssWhiteL->data(), ui->tssWhiteA->data(), ui->tssWhiteB->data()));
}

void PrinterProfileSettingsView::on_cbWhitePoint_activated(int) {
    const auto source = chosen<eProfileWhitePointType>(ui->cbWhitePoint);
    YKCT::LabColorValue white;
    // Cancelling the dialog or failing to read leaves the record alone. The refresh at the end of
    // the slot then puts the combo box back to the source still in force.
    const auto takeFrom = [&](const QString& path, const auto& read) {
        if (path.isEmpty())
            return;
        if (attempt([&] { return read(path, white); }))
            _model->setWhitePoint(source, white);
        else
            WorkFlow::msgError(tr("No white point found in %1.").arg(QFileInfo(path).fileName()));
    };
    switch (source) {
    case ProfileWhitePointType_Measurement:
        // white is still unset here, which doesn't matter: the model ignores it for this source.
        _model->setWhitePoint(source, white);
        break;
    case ProfileWhitePointType_Custom:
        takeCustomWhite();
        break;
    case ProfileWhitePointType_Profile:
        takeFrom(PageFiles::askToOpen(this, tr("Select Profile"), WorkspaceUtilities::getUserProfilePath(),
                                      tr("ICC Profiles (*.icc *.icm)")),
                 RefraxSDKWrapper::getProfileWhitePoint);
        break;
    case ProfileWhitePointType_SavedMeasurement:
        takeFrom(PageFiles::askToOpen(this, tr("Select Measurement"),
                                      WorkspaceUtilities::getMeasurementPath(ActiveWorkflow::colorSpace),
                                      tr("Measurements (*.mxf)")),
                 std::bind_front(&PrinterProfileSettingsModel::getSavedWhitePoint, _model));
        break;
    }
    onUpdateWhitePointValues();
}

// --- The preview. Entries carry their picture's path; the last one is the user's own.

void PrinterProfileSettingsView::listPreviewImages() {
    const WorkflowSettings* const settings = WorkflowSettings::getInstance();
    QComboBox* const list = ui->cbPreviewImages;
    const QDir folder(WorkspaceUtilities::getPreviewImagesPath());
    list->clear();
    for (const QString& name : WorkspaceUtilities::getPreviewImagesList())
        list->addItem(QFileInfo(name).completeBaseName(), folder.filePath(name));
    list->addItem(tr("Custom..."), settings->getLastCustomPrintPreviewImage());
    // Only the file name is remembered, so it is joined with the folder to match the entries' full
    // paths. An image that is gone gives -1, and the first entry is taken instead.
    const int standard = list->findData(folder.filePath(settings->getLastStandardPrintPreviewImage()));
    list->setCurrentIndex(settings->isLastPrintPreviewImageTypeCustom() ? list->count() - 1 : std::max(standard, 0));
}

void PrinterProfileSettingsView::on_cbPreviewImages_activated(int index) {
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    // The last position is the custom entry, which opens a dialog each time it is chosen. If that
    // is cancelled, nothing is stored, and rebuilding the list returns to the image remembered
    // before.
    if (index < ui->cbPreviewImages->count() - 1) {
        settings->setLastStandardPrintPreviewImage(QFileInfo(ui->cbPreviewImages->currentData().toString()).fileName());
        settings->setLastPrintPreviewImageType(false);
    } else if (const QString path = PageFiles::askToOpen(
                   this, tr("Select Image"), QStandardPaths::writableLocation(QStandardPaths::PicturesLocation),
                   tr("Images (*.tif *.tiff *.jpg *.jpeg)"));
               !path.isEmpty()) {
        settings->setLastCustomPrintPreviewImage(path);
        settings->setLastPrintPreviewImageType(true);
        // Picking the same path again would otherwise look unchanged to updatePreview(), and the
        // engine would keep the earlier contents.
        _previewedImage.reset(); // the file may have changed
    }
    listPreviewImages();
    updatePreview();
}

void PrinterProfileSettingsView::updatePreview() {
    if (!ui->_previewLabel->isVisible())
        return;
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
    // The image is handed over only when its path changes; a change of settings just renders it
    // again. Before the first image _previewedImage is empty and differs even from an empty path.
    if (const QString path = ui->cbPreviewImages->currentData().toString(); path != _previewedImage) {
        _previewedImage = path;
        // The outcome is kept, so an image that failed isn't tried again with each change of a
        // setting.
        _canPreview = attempt([&] { return engine->initializeProfileSettingsPreview(path); });
    }
    QImage picture;
    if (_canPreview) {
        picture = QImage(1, 1, QImage::Format_ARGB32); // gets the size of the source
        picture.fill(Qt::transparent);
        engine->updateProfileSettingsPreview(_settings, picture, ui->cbChannel->currentIndex());
    }
    // A single ink comes as the paper that it leaves white.
    QPixmap shown(picture.size());
    // Without a usable image picture is null, the pixmap has no size, and the label gets the
    // message to show.
    if (!shown.isNull()) {
        shown.fill(Qt::black);
        // The temporary painter ends with this statement, so the pixmap is finished before it is
        // handed to the label.
        QPainter(&shown).drawImage(0, 0, picture);
    }
    ui->_previewLabel->setPicture(shown, tr("No preview available for this image."));
}

// --- Files

void PrinterProfileSettingsView::takeName(const QString& path) {
    // Drops only the last suffix: "Matte.v2.sxf" becomes "Matte.v2". The title is later proposed
    // as the file name when saving.
    const QString name = QFileInfo(path).completeBaseName();
    ui->_titleLabel->setText(name);
    WorkflowSettings::getInstance()->setLastProfileSettingsWorkspaceName(name);
}

bool PrinterProfileSettingsView::load(const QString& path, const std::function<int()>& read) {
    // Starts as NotLoaded so that a read that gives no answer counts as a failure. OtherPrinter
    // gets no message here, because the model has already shown one.
    int result = PrinterProfileSettingsModel::NotLoaded;
    if (attempt([&] { return (result = read()) == PrinterProfileSettingsModel::Loaded; }))
        takeName(path);
    else if (result == PrinterProfileSettingsModel::NotLoaded)
        WorkFlow::msgError(tr("Cannot load profile settings from %1.").arg(QFileInfo(path).fileName()));
    return result == PrinterProfileSettingsModel::Loaded;
}

void PrinterProfileSettingsView::onIccProfileDropped(const QString& path) {
    if (isUsableProfile(path))
        load(path, [&] { return _model->loadProfileSettingsFromProfile(path); });
}

void PrinterProfileSettingsView::onProfileSettingsDropped(const QString& path) {
    // The question is asked only if the file brings a white point of its own. Otherwise there is
    // nothing to decide and the file is read in full.
    const bool withWhitePoint =
        !PrinterProfileSettingsModel::hasWhitePoint(path) ||
        WorkFlow::msgQuestion(
            tr("Would you like to use the white point settings from the file that you selected to load?"));
    // The copy is offered only after a successful load, and the asset view is rebuilt only if
    // offerCopy() answers true.
    if (load(path, [&] { return _model->loadProfileSettings(path, withWhitePoint); }) &&
        offerCopy(settingsFolder(), path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
}

void PrinterProfileSettingsView::onLoadInProfileSettingsPage(const QString& path) {
    // The extension alone decides between reading settings out of a profile and reading a settings
    // file.
    if (WorkspaceUtilities::hasProfileExtension(path))
        onIccProfileDropped(path);
    else
        onProfileSettingsDropped(path);
}

void PrinterProfileSettingsView::onImportButtonPressed(eWorkflowStep step) {
    // The button's signal carries the step it was pressed for; other steps are not this page's
    // concern.
    if (step != WorkflowStep_ProfileSettings)
        return;
    const QString path =
        PageFiles::askToOpen(this, tr("Load profile settings"), settingsFolder(), tr("Profile Settings (*.sxf)"));
    if (!path.isEmpty())
        onProfileSettingsDropped(path);
}

void PrinterProfileSettingsView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_ProfileSettings)
        return;
    const QString path = PageFiles::askToSave(this, tr("Save profile settings"), settingsFolder(),
                                              ui->_titleLabel->text(), tr("Profile Settings (*.sxf)"));
    if (path.isEmpty())
        return;
    // A failed save returns before takeName(), so the title and the remembered name keep pointing
    // to the earlier settings.
    if (!attempt([&] { return _model->saveProfileSettings(path); }))
        return WorkFlow::msgError(tr("Cannot save profile settings to %1.").arg(QFileInfo(path).fileName()));
    takeName(path);
    emit sgRebuildAssetView(ActiveWorkflow::type);
}

#include "moc_PrinterProfileSettingsView.cpp"
