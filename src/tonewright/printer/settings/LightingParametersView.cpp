/*
 * Shows the viewing light that the model holds and hands each choice, dropped file or finished
 * measurement on to it. The controls keep no light of their own: refresh() reads the model and
 * rewrites them, and it runs on the model's sgUpdateView as well as after refusals and failures.
 * Whether _measurement is set decides between two faces of the page, the spectrum and the
 * measuring widgets. startMeasuring() sets it, and the ways in which measuring ends meet in
 * onDone(), which clears it.
 */
#include "printer/settings/LightingParametersView.h"

#include "colour/MeasuredColorValue.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "printer/settings/LightingParametersModel.h"
#include "printer/settings/SettingsPage.h"
#include "ui_LightingParametersForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "widgets/SpectralCurvePlot.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QShowEvent>

#include <algorithm>

using namespace SettingsPage;

namespace {

// For the step's badge. The usual light needs none.
QString badgeOf(const ViewingIlluminant& light) {
    // An empty text stands for D50, and onWorkflowBegun() relies on that. Other standard lights
    // give the last word of their name, so one ending in " D65" gives "D65". Daylight gives whole
    // kelvins, 5003.4 becoming "5003", and a light of another type gets a star.
    switch (light.getType()) {
    case IlluminantType_Standard:
        return light.getStandardIlluminant() == YK_ILLUMINANT_D50 ? QString() : light.getName().section(' ', -1);
    case IlluminantType_Daylight:
        return QString::number(qRound(light.getColorTempDayLight()));
    default:
        return QStringLiteral("*");
    }
}

} // namespace

LightingParametersView::LightingParametersView(LightingParametersModel* model, QWidget* parent, SpectralType type)
    : QWidget(parent)
    , ui(std::make_unique<Ui::LightingParametersForm>())
    , _model(model)
    , _plot(new SpectralCurvePlot(this))
    , _request(std::make_unique<WhitePatchMeasureDelegate>()) {
    // setupUi() also connects the on_<object>_<signal> slots by name, so renaming a control in the
    // form cuts it off from its handler here.
    ui->setupUi(this);
    _plot->spectrumBackground = true;
    _plot->initializeCurvePlot(type, true);
    ui->_reflectionContainerWidget->setWidgetToReflect(_plot);

    const auto& illuminants = LightingParametersModel::getStandardIlluminantTypes();
    // The key goes along as item data, so that the choice can be read as a YKIlluminantType and
    // doesn't depend on the order or wording of the entries.
    for (auto illuminant = illuminants.begin(); illuminant != illuminants.end(); ++illuminant)
        ui->cbCieIlluminant->addItem(illuminant->getName(), illuminant.key());

    _request->setInstructionText(
        tr("Place the instrument so that it measures the light at the viewing position, then click Measure."));
    connect(_request.get(), &DisplayPatchMeasureDelegate::sgKeepMeasurement, this,
            &LightingParametersView::keepMeasurement);
    connect(model, &LightingParametersModel::sgUpdateView, this, [this] {
        refresh();
        emit sgUpdateWhitePointValues();
    });
    // The model follows first, because refresh() looks for the light's name in the list of saved
    // measurements and would otherwise look for the old one.
    keepFileListsFilled(*this, [this] {
        _model->followSavedMeasurement();
        refresh();
    });
}

// Members are destroyed before the child widgets, which QWidget's destructor deletes. Without this
// line _request would be gone while the measuring widget that was made with it still lived.
LightingParametersView::~LightingParametersView() {
    delete _measurement; // before its request
}

// A spontaneous event comes from the window system, as when the window is minimised, and lets
// measuring go on. Leaving the page ends it.
void LightingParametersView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (!event->spontaneous())
        onDone();
}

// With D50, or with a light that the Lighting tool has handed on.
void LightingParametersView::onWorkflowBegun() {
    // An empty badge means D50. Daylight of 6500 K gives "Daylight, 6500 K", and other lights go
    // by their name.
    const ViewingIlluminant& light = _model->getLightingInfo().viewingIlluminant;
    onSetLightingParametersTitleString(badgeOf(light).isEmpty() ? tr("Default Lighting")
                                       : light.getType() == IlluminantType_Daylight
                                           ? tr("Daylight, %1 K").arg(badgeOf(light))
                                           : light.getName());
}

void LightingParametersView::onSetLightingParametersTitleString(const QString& title) {
    ui->_titleLabel->setText(title);
    refresh(); // titles come with a loaded light
}

// --- What is shown

void LightingParametersView::refresh() {
    // Rewrites the controls from the model. This can't set off the combo boxes' handlers, since
    // they hang on activated(), which Qt emits only for the user's own choice.
    const ViewingIlluminant& light = _model->getLightingInfo().viewingIlluminant;
    const QStringList saved = LightingParametersModel::getSavedMeasurementNames();
    // A light of the saved type whose file isn't in the list, such as one just measured, has no
    // entry to select there. It is shown as coming from a measurement instead.
    eIlluminantType type = light.getType();
    if (type == IlluminantType_Saved && !(_model->isSavedMeasurement() && saved.contains(light.getName())))
        type = IlluminantType_FromMeasurement;

    // That entry only describes the present light and can't bring one about, so it is offered only
    // while it applies.
    auto types = IlluminantTypes::getIlluminantTypeMap();
    if (type != IlluminantType_FromMeasurement)
        types.remove(IlluminantType_FromMeasurement);
    // This comes after the entries were sorted out by the light itself. While measuring, the list
    // shows the measuring entry although the model still holds the former light.
    if (_measurement)
        type = IlluminantType_Measure;
    fill(ui->cbIlluminantType, types);
    select(ui->cbIlluminantType, type);

    ui->cbSavedMeasurements->clear();
    ui->cbSavedMeasurements->addItems(saved);
    if (type == IlluminantType_Standard)
        select(ui->cbCieIlluminant, light.getStandardIlluminant());
    else if (type == IlluminantType_Daylight)
        ui->tssDaylight->setData(float(light.getColorTempDayLight()));
    else if (type == IlluminantType_Saved)
        ui->cbSavedMeasurements->setCurrentText(light.getName());

    ui->cbCieIlluminantRow->setVisible(type == IlluminantType_Standard);
    ui->tssDaylightRow->setVisible(type == IlluminantType_Daylight);
    ui->cbSavedMeasurementsRow->setVisible(type == IlluminantType_Saved);
    ui->measureWidget->setVisible(_measurement);
    ui->_measureFrame->setVisible(_measurement);
    ui->_reflectionContainerWidget->setHidden(_measurement);
    ui->cbIlluminantType->setDisabled(_measurement);
    ui->btnLightSource->setDisabled(_measurement);
    showSpectrum();
    // The badge follows the model's light, so it stays that of the former one until a measurement
    // is kept.
    emit sgUpdateMetaInfo(badgeOf(light));
}

void LightingParametersView::showSpectrum() {
    const ViewingIlluminant& light = _model->getLightingInfo().viewingIlluminant;
    // The former curve goes first, so a light without a spectrum leaves the plot empty.
    _plot->clearCurves();
    QVector<double> samples;
    if (!light.spectrum().hasCoordinates() || !light.spectrum().coordinates(YKCT::standardRange, samples))
        return;
    // Only the shape counts, and a measured light's numbers are too small for the axis.
    if (const double peak = *std::ranges::max_element(samples); peak > 0 && light.getType() == IlluminantType_Saved)
        std::ranges::transform(samples, samples.begin(), [peak](double sample) { return 100 * sample / peak; });
    // The peak is looked up again because scaling may have changed it. A saved light with a peak
    // of 0.02 has become one of 100, its sample of 0.005 now being 25, while a standard light that
    // peaks at 120 keeps its numbers and gets an axis up to 120.
    _plot->setMaxSpectralValue(*std::ranges::max_element(samples));
    _plot->addSpectralCurve(samples.constData(), light.getName());
}

// --- Choices

void LightingParametersView::on_cbIlluminantType_activated(int) {
    // Choosing a type takes up at once what the control for that type holds, so the light changes
    // without a second click.
    switch (chosen<eIlluminantType>(ui->cbIlluminantType)) {
    case IlluminantType_Standard:
        // With nothing selected the index is -1, and the first entry is taken.
        ui->cbCieIlluminant->setCurrentIndex(std::max(ui->cbCieIlluminant->currentIndex(), 0));
        return on_cbCieIlluminant_activated(0);
    case IlluminantType_Daylight:
        return on_tssDaylight_dataChanged(ui->tssDaylight->data());
    case IlluminantType_Saved:
        if (ui->cbSavedMeasurements->count() > 0)
            return on_cbSavedMeasurements_activated(0);
        WorkFlow::msgWarning(tr("There are no saved measurements."));
        // The list already shows the type that was clicked. This puts it back to that of the light
        // still in use.
        return refresh();
    case IlluminantType_Measure:
        return startMeasuring();
    // The entry for an unsaved measurement names the light that is already set, so there is
    // nothing to do.
    default:
        return;
    }
}

// The index is ignored, as the choice is read from the list. That is why the type's handler can
// call this with 0.
void LightingParametersView::on_cbCieIlluminant_activated(int) {
    _model->setViewingIlluminant(ViewingIlluminant(chosen<YKIlluminantType>(ui->cbCieIlluminant)));
}

void LightingParametersView::on_tssDaylight_dataChanged(float kelvin) {
    _model->setViewingIlluminant(ViewingIlluminant(double(kelvin)));
}

void LightingParametersView::on_cbSavedMeasurements_activated(int) {
    loadSavedMeasurement(ui->cbSavedMeasurements->currentText());
}

void LightingParametersView::loadSavedMeasurement(const QString& name) {
    if (attempt([&] { return _model->loadSavedMeasurement(name); }))
        return;
    WorkFlow::msgError(tr("Cannot load lighting settings from %1.").arg(name));
    // The list stays open to choose from: its first entry may well be a colorimeter's reading without a spectrum.
    refresh();
    // refresh() has just hidden this row if the light in use isn't a saved one. During measuring
    // it stays hidden.
    ui->cbSavedMeasurementsRow->setVisible(!_measurement);
}

// --- Measuring. Only the spectrophotometer gives a spectrum.

void LightingParametersView::startMeasuring() {
    // The factory may give none. refresh() then puts the type list back, and otherwise it switches
    // the page over to measuring.
    _measurement = DeviceDisplayMeasurementBase::factory(_request.get(), MeasurementDevice_Sondor, MeasureMode_Ambient);
    refresh();
    if (!_measurement)
        return;
    connect(_measurement, &DeviceDisplayMeasurementBase::sgSavedMeasurements, this,
            &LightingParametersView::onSavedMeasurements);
    connect(_measurement, &DeviceDisplayMeasurementBase::sgCancelled, this, &LightingParametersView::onDone);
    ui->_measureFrame->layout()->addWidget(_measurement);
    ui->measureWidget->layout()->addWidget(_measurement->statusControl());
    _measurement->statusControl()->show();
    _measurement->init();
    _measurement->show();
    // onDone() sends the matching false.
    emit sgMeasurementInProgress(true);
}

// Reached through the request's signal. Without a spectrum the former light stays, but measuring
// ends either way.
void LightingParametersView::keepMeasurement(const YKCT::MeasuredColorValue& light) {
    if (!_model->setMeasuredLight(light, tr("Measured Light")))
        WorkFlow::msgError(tr("The measurement contains no spectral data."));
    onDone();
}

void LightingParametersView::onSavedMeasurements(const QString& file, bool) {
    // Measuring ends first, because a failed load shows the list of saved measurements only when
    // none is under way.
    onDone();
    // Saved measurements are looked up by name, without folder and ending: "Booth 1.5.cxf" is
    // loaded as "Booth 1.5". A file with another ending leaves the light alone.
    if (file.endsWith(QLatin1String(".cxf")))
        loadSavedMeasurement(QFileInfo(file).completeBaseName());
}

// Keeping, saving, cancelling and hiding can all lead here for one measurement. The first call
// clears the pointer and later ones return at once. It has to be cleared before refresh(), which
// would otherwise show the measuring widgets again.
void LightingParametersView::onDone() {
    if (!_measurement)
        return;
    _measurement->retire(this);
    _measurement.clear();
    emit sgMeasurementInProgress(false);
    refresh();
}

// --- Files

bool LightingParametersView::finishLoading(bool isLoaded, const QString& path) {
    // The title changes only on success, "Booth 3.lxf" giving "Booth 3". The outcome is passed
    // through so that callers can go on from it.
    if (isLoaded)
        ui->_titleLabel->setText(QFileInfo(path).completeBaseName());
    else
        WorkFlow::msgError(tr("Cannot load lighting settings from %1.").arg(QFileInfo(path).fileName()));
    return isLoaded;
}

void LightingParametersView::onIccProfileDropped(const QString& path) {
    if (isUsableProfile(path))
        finishLoading(attempt([&] { return _model->loadLightingParametersFromProfile(path); }), path);
}

void LightingParametersView::onLightingParametersDropped(const QString& path) {
    // A .cxf file is a measured light, and other files are taken for lighting settings. Only
    // settings that could be loaded are offered for copying, and the asset view is rebuilt only
    // after a copy.
    if (path.endsWith(QLatin1String(".cxf"), Qt::CaseInsensitive))
        finishLoading(attempt([&] { return _model->loadSavedMeasurement(path); }), path);
    else if (finishLoading(attempt([&] { return _model->loadLightingParameters(path); }), path) &&
             offerCopy(WorkspaceUtilities::getLightingParametersPath(), path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
}

void LightingParametersView::onLoadInLightingParametersPage(const QString& path) {
    if (WorkspaceUtilities::hasProfileExtension(path))
        onIccProfileDropped(path);
    else
        onLightingParametersDropped(path);
}

void LightingParametersView::onImportButtonPressed(eWorkflowStep step) {
    // The signal carries the step it is meant for, and other steps are none of this page's
    // business.
    if (step != WorkflowStep_LightingParameters)
        return;
    const QString path =
        PageFiles::askToOpen(this, tr("Load lighting settings"), WorkspaceUtilities::getLightingParametersPath(),
                             tr("Lighting Settings (*.lxf)"));
    if (!path.isEmpty())
        onLightingParametersDropped(path);
}

void LightingParametersView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_LightingParameters)
        return;
    const QString path =
        PageFiles::askToSave(this, tr("Save lighting settings"), WorkspaceUtilities::getLightingParametersPath(),
                             ui->_titleLabel->text(), tr("Lighting Settings (*.lxf)"));
    if (path.isEmpty())
        return;
    if (!attempt([&] { return _model->saveLightingParameters(path); }))
        return WorkFlow::msgError(tr("Cannot save lighting settings to %1.").arg(QFileInfo(path).fileName()));
    // The user may have chosen another name than the proposed title, so the page takes over the
    // file's. After a failure the old title stays.
    ui->_titleLabel->setText(QFileInfo(path).completeBaseName());
    emit sgRebuildAssetView(ActiveWorkflow::type);
}

#include "moc_LightingParametersView.cpp"
