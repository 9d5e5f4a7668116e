/*
 * Shows the profile choices of DisplayProfileSettingsModel and passes the user's edits, dropped
 * files and the Load and Save buttons on to it. Edits go from a combo box to a model setter;
 * changes made in the model come back through sgUpdateView to onUpdateView, which reads all the
 * values again. Files of either kind end in afterLoading, which reports a failure or sets the
 * title and turns the step green. Display and projector workflows share the page and differ in
 * folder, file suffix and dialog texts.
 */
#include "display/options/DisplayProfileSettingsView.h"

#include "display/options/DisplayProfileSettingsModel.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "ui_DisplayProfileSettingsForm.h"
#include "vocabulary/MainFrameEnums.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QShowEvent>

namespace {

// Both settings steps are served by this page; the Load and Save slots ignore the others.
bool isOwnStep(eWorkflowStep step) {
    return step == WorkflowStep_DisplayProfileSettings || step == WorkflowStep_ProjectorProfileSettings;
}

bool isProjector() {
    return isProjectorWorkflow(WorkflowModel::getWorkflowType());
}

QString settingsFolder() {
    return isProjector() ? WorkspaceUtilities::getProjectorProfileSettingsPath()
                         : WorkspaceUtilities::getDisplayProfileSettingsPath();
}

template<class Code>
void fill(QComboBox* combo, const QMap<Code, QString>& names) {
    // QMap runs in ascending key order, which fixes the order of the entries. The code goes in as
    // item data, so later lookups do not depend on an entry's position.
    for (auto name = names.begin(); name != names.end(); ++name)
        combo->addItem(name.value(), int(name.key()));
}

} // namespace

DisplayProfileSettingsView::DisplayProfileSettingsView(DisplayProfileSettingsModel* model)
    : ui(std::make_unique<Ui::DisplayProfileSettingsForm>())
    , _model(model) {
    // Creates the widgets, so it has to come before anything that uses ui's members.
    ui->setupUi(this);
    setObjectName(QStringLiteral("_displayProfileSettingsView"));
    const QPixmap picture =
        Pictures::load(Customization::instance()->resourceWorkflowPath() + "Profile-settings-75x75.png");
    ui->lblDisplayProfileSettingsIcon->setPixmap(picture);
    ui->lblPicture->setPixmap(picture);
    fill(ui->cbProfileVersion, IccProfileVersionTypes::getVersionMap());
    fill(ui->cbProfileType, DisplayProfileTypes::getProfileTypeString());
    fill(ui->cbChromaticAdaptation, ChromaticAdaptationTypes::getChromaticAdaptationTypeString());
    connect(_model, &DisplayProfileSettingsModel::sgUpdateView, this, &DisplayProfileSettingsView::onUpdateView);
    // A profile made with other settings no longer counts as done, so its step loses the green
    // mark.
    connect(_model, &DisplayProfileSettingsModel::sgProfileOutdated, this,
            [this] { emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, false); });
}

// Defined here, where the form's full type is known, because unique_ptr needs it to delete the
// form.
DisplayProfileSettingsView::~DisplayProfileSettingsView() = default;

void DisplayProfileSettingsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous show events come from the window system, for instance when a minimised window is
    // restored; only a show from within the program refreshes the page.
    if (!event->spontaneous())
        onUpdateView();
}

void DisplayProfileSettingsView::onUpdateView() {
    ui->useDefaultsCheckBox->setChecked(_model->useDefaults());
    // Pairs each combo box with its current code as an int, the type fill stored, so that findData
    // can match them.
    const std::pair<QComboBox*, int> choices[] = {
        {ui->cbProfileVersion, _model->profileVersion()},
        {ui->cbProfileType, _model->profileType()},
        {ui->cbChromaticAdaptation, _model->chromaticAdaptation()},
    };
    for (const auto& [combo, code] : choices) {
        // Setting the index from code does not emit activated, so a refresh never writes back to
        // the model. A code without an entry gives -1, which leaves the combo box without a
        // selection.
        combo->setCurrentIndex(combo->findData(code));
        // The three choices can be edited only while the defaults are off.
        combo->setEnabled(!_model->useDefaults());
    }
    emit sgEnableWorkflowButton(WorkflowButton_Load, true);
    emit sgEnableWorkflowButton(WorkflowButton_Save, true);
}

void DisplayProfileSettingsView::onSetDisplayProfileSettingsTitleString(const QString& title) {
    ui->displayProfileSettingsTitleLabel->setText(title);
}

// --- The user's choices

void DisplayProfileSettingsView::on_useDefaultsCheckBox_clicked(bool checked) {
    // Ticking the box resets all three choices; clearing it keeps their present values and merely
    // opens them for editing.
    if (checked)
        _model->setDefaults();
    else
        _model->setUseDefaults(false);
    // setUseDefaults sends no sgUpdateView, so without this call the combo boxes would stay
    // disabled after the box is cleared.
    onUpdateView();
}

void DisplayProfileSettingsView::on_cbProfileVersion_activated(int index) {
    // The index is only a position in the list; the version code is in the item data.
    _model->setProfileVersion(eIccProfileVersion(ui->cbProfileVersion->itemData(index).toInt()));
}

void DisplayProfileSettingsView::on_cbProfileType_activated(int index) {
    _model->setProfileType(eDisplayProfileType(ui->cbProfileType->itemData(index).toInt()));
}

void DisplayProfileSettingsView::on_cbChromaticAdaptation_activated(int index) {
    _model->setChromaticAdaptation(ChromaticAdaptationType(ui->cbChromaticAdaptation->itemData(index).toInt()));
}

// --- Files

void DisplayProfileSettingsView::onDisplayProfileSettingsDropped(const QString& path) {
    // By the time this returns, a successful load has already refreshed the page and cleared the
    // profile step's mark through the model's signals.
    const bool isLoaded = whileWaiting([&] { return _model->loadProfileSettingsFromCxf(path); });
    afterLoading(isLoaded, path, tr("Cannot load display profile settings file."));
    QString folder = settingsFolder();
    // The offer to copy the file comes only after it has loaded, and the asset view is rebuilt
    // only if that call returns true.
    if (isLoaded && WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

bool DisplayProfileSettingsView::onIccProfileDropped(const QString& path) {
    // The profile must suit the current colour space and workflow before it is read. If it does
    // not, the result is false and the settings, title and step mark stay as they are.
    return RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                           WorkflowModel::getWorkflowType()) &&
           afterLoading(whileWaiting([&] { return _model->loadProfileSettingsFromProfile(path); }), path,
                        tr("Cannot load profile"));
}

// Hands isLoaded back as its result, so onIccProfileDropped can return it directly.
bool DisplayProfileSettingsView::afterLoading(bool isLoaded, const QString& path, const QString& failure) {
    if (!isLoaded) {
        MessageBox::warning(this, Customization::instance()->productName(), failure);
        return false;
    }
    // Only the last suffix is cut off: "Studio.v2.dpsf" gives the title "Studio.v2".
    onSetDisplayProfileSettingsTitleString(QFileInfo(path).completeBaseName());
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayProfileSettings, true);
    return true;
}

void DisplayProfileSettingsView::onLoadInDisplayProfileSettingsPage(const QString& path) {
    // Lower case first, so "Office.ICC" is taken for a profile too. A file with any other suffix
    // is passed over without a message.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (suffix == QLatin1String("dpsf") || suffix == QLatin1String("ppsf"))
        onDisplayProfileSettingsDropped(path);
    else if (suffix == QLatin1String("icc") || suffix == QLatin1String("icm"))
        onIccProfileDropped(path);
}

void DisplayProfileSettingsView::onImportButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    const QString path = isProjector()
                             ? PageFiles::askToOpen(this, tr("Select projector profile settings"), settingsFolder(),
                                                    tr("Projector profile settings (*.ppsf)"))
                             : PageFiles::askToOpen(this, tr("Select display profile settings"), settingsFolder(),
                                                    tr("Display profile settings (*.dpsf)"));
    // An empty path means there is no file to load, and the present settings stay.
    if (!path.isEmpty())
        onDisplayProfileSettingsDropped(path);
}

void DisplayProfileSettingsView::onSaveButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    // The page title serves as the suggested file name, so settings loaded from "Studio.dpsf" are
    // offered as "Studio".
    const QString path =
        PageFiles::askToSave(this, tr("Save file"), settingsFolder(), ui->displayProfileSettingsTitleLabel->text(),
                             isProjector() ? tr("Projector profile settings files (*.ppsf)")
                                           : tr("Display profile settings files (*.dpsf)"));
    if (path.isEmpty())
        return;
    // On failure the function leaves before the title changes, so the page does not take the name
    // of a file that was not written.
    if (!whileWaiting([&] { return _model->saveProfileSettingsToFile(path); })) {
        MessageBox::information(this, tr("Error"), tr("Unable to save display profile settings."));
        return;
    }
    onSetDisplayProfileSettingsTitleString(QFileInfo(path).completeBaseName());
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

#include "moc_DisplayProfileSettingsView.cpp"
