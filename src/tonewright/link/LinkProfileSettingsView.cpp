/*
 * Binds the controls of the settings page to the workflow's record in both directions, and loads
 * and saves that record as a file. An edit runs through one shared handler, which changes the
 * record, refills the controls and announces that earlier results no longer apply. Refilling sets
 * combo boxes, check boxes and buttons without triggering their edit handlers, since those listen
 * to user actions only. The workflow may be absent, and then edits, refreshes and file actions do
 * nothing. The ink whose purity is shown is state of the page, not of the record.
 */
#include "link/LinkProfileSettingsView.h"

#include "engine/RefraxUtilities.h"
#include "foundation/Logger.h"
#include "link/LinkProfileSettings.h"
#include "link/LinkProfileWorkflow.h"
#include "ui_LinkProfileSettingsForm.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/WorkspaceUtilities.h"

#include <vector>

namespace {

using Info = LinkProfileInfo;

constexpr QLatin1String settingsSuffix(".lsxf");

// What the user does to a control, as opposed to the page.
auto editSignal(QComboBox*) {
    // Qt emits activated for a choice by the user, not for setCurrentIndex(). With
    // currentIndexChanged, filling the list in onUpdateView() would come back as an edit.
    return qOverload<int>(&QComboBox::activated);
}
auto editSignal(QCheckBox*) {
    // Likewise, setChecked() emits toggled but not clicked, so showing the record doesn't write to
    // it.
    return &QCheckBox::clicked;
}
auto editSignal(RowanStyleSliderWidget*) {
    return &RowanStyleSliderWidget::dataChanged;
}

// A choice that isn't among them shows the first.
template<class Choice>
void offer(QComboBox* list, const QMap<Choice, QString>& names, Choice chosen) {
    list->clear();
    list->addItems(names.values());
    // keys() and values() run in the same order, so a key's position is its row in the list. A
    // choice that isn't offered gives -1, which becomes row 0.
    list->setCurrentIndex(std::max<int>(0, names.keys().indexOf(chosen)));
}

void reportFailure(const QString& text, const QString& path) {
    WorkFlow::msgError(text);
    Logger::link().fail(QStringLiteral("%1\n\n%2").arg(text, path));
}

} // namespace

LinkProfileSettingsView::LinkProfileSettingsView(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::LinkProfileSettingsForm>()) {
    ui->setupUi(this);
    ui->_tableSizeWarningIcon->setPixmap(Pictures::load(":/z5g2style/LandingPage/Update-27x27 Kopie.png"));
    ui->sliderTotalInkCoverage->setLowerLimit(Info::leastCoverage);
    ui->sliderBlackStart->setUpperLimit(90);
    ui->blackCurvePlot->initialize();
    ui->blackCurvePlot->updateColorGradients(Qt::black, Qt::white);
    ui->blackCurvePlot->setYAxisTitle(tr("K%"));

    // Each heading button folds its section in and out. The connection carries changes only, so a
    // section whose button keeps its state isn't touched by it.
    for (const auto& [button, section] : {std::pair(ui->btnLinkType, ui->LinkTypeBlackGenWidget),
                                          {ui->generalSettingsButton, ui->preferencesWidget},
                                          {ui->btnColorPurity, ui->widgetColorPurity}})
        connect(button, &QPushButton::toggled, section, &QWidget::setVisible);
    // The position in this array is the eComponentColor value, here and for the labels in
    // showColorPurity(). A new order must be made in the enum, the buttons and the labels
    // together.
    _inkButtons = {ui->btnCyan, ui->btnMagenta, ui->btnYellow, ui->btnBlack, ui->btnRed, ui->btnGreen, ui->btnBlue};
    for (size_t color = 0; color < _inkButtons.size(); ++color) {
        _inkButtons[color]->setAutoExclusive(true);
        connect(_inkButtons[color], &QPushButton::clicked, this, [this, color] {
            _componentColor = eComponentColor(color);
            // Unfolds the purity section if it was closed, so that the chosen ink's settings come
            // into sight.
            ui->btnColorPurity->setChecked(true);
            onUpdateView();
        });
    }
    connectEdits();
}

LinkProfileSettingsView::~LinkProfileSettingsView() = default;

// With null the controls keep what they showed last, because onUpdateView() returns early; edits
// are then dropped in onEdit().
void LinkProfileSettingsView::setWorkflow(LinkProfileWorkflow* workflow) {
    _workflow = workflow;
    onUpdateView();
}

void LinkProfileSettingsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (_workflow)
        _workflow->setActiveWorkflowStep(WorkflowStep_DeviceLinkProfileSettings);
    onUpdateView();
}

// --- From the controls to the record

template<class Control, class Change>
void LinkProfileSettingsView::onEdit(Control* control, Change change) {
    // One float parameter serves all the controls: Qt converts a list's index or a box's bool to
    // it on the way. A ticked box arrives as 1.0 and row 3 as 3.0, and int() brings them back
    // exactly.
    connect(control, editSignal(control), this, [this, change](float value) {
        if (!_workflow)
            return;
        change(_workflow->info(), int(value));
        // Comes after the change, since one setting can decide what others show: the link type,
        // for example, enables the black rows.
        onUpdateView();
        emit _workflow->sgClearLinkProfileResults(); // they are of other settings
    });
}

void LinkProfileSettingsView::connectEdits() {
    // Makes a setter for a field of the record, with the field's type deduced from the member
    // pointer. The number is cast as it is, so for a list the row must equal the stored value.
    const auto into = []<class Value>(Value Info::* field) {
        return [field](Info& info, int value) { info.*field = Value(value); };
    };
    // Reads _componentColor when the edit happens, not when the connection is made, so one set of
    // controls serves all the inks.
    const auto intoPurity = [this]<class Value>(Value Info::Purity::* field) {
        return [this, field](Info& info, int value) { info.purity[_componentColor].*field = Value(value); };
    };
    // The rows were filled from the same map, so a row's index finds its key. No cast would do
    // here, because the rows vary with the profiles and leave gaps in the enum.
    onEdit(ui->cbLinkType,
           [this](Info& info, int index) { info.linkBlackGenType = _workflow->linkTypes().keys().value(index); });
    onEdit(ui->chkMaxBlack, into(&Info::maximumBlack)); // its row is hidden: only files switch it on
    onEdit(ui->chkIntelligentBlack, into(&Info::intelligentBlack));
    onEdit(ui->sliderBlackStart, into(&Info::blackStart));
    onEdit(ui->sliderMaxiumBlack, into(&Info::maxBlack));
    onEdit(ui->cbBlackCurve, into(&Info::blackCurve));
    onEdit(ui->sliderBlackWidth, into(&Info::blackWidth));
    onEdit(ui->cbTableSize, into(&Info::tableSize));
    onEdit(ui->cbVersion, into(&Info::profileVersion));
    onEdit(ui->cbColorMapping, into(&Info::colorMapping));
    onEdit(ui->sliderTotalInkCoverage, into(&Info::totalInkCoverage));
    onEdit(ui->chkPreserveColor, intoPurity(&Info::Purity::preserve));
    onEdit(ui->cbSolidInkMapping, intoPurity(&Info::Purity::solidInkMapping));
    // Each of these two stands in the row that is labelled with the other's range. Saved settings rely on it.
    onEdit(ui->sliderToneRange, intoPurity(&Info::Purity::toneRange));
    onEdit(ui->sliderColorRange, intoPurity(&Info::Purity::colorRange));
}

// --- And back

void LinkProfileSettingsView::onUpdateView() {
    if (!_workflow)
        return;
    showBlackGeneration(_workflow->info());
    showPreferences(_workflow->info());
    showColorPurity(_workflow->info());
}

void LinkProfileSettingsView::showBlackGeneration(const Info& info) {
    // The type that is shown can differ from the recorded one when the profiles don't allow that.
    // The record keeps its choice, which shows again once they do.
    const eLinkBlackGenerationType type = _workflow->shownLinkType();
    offer(ui->cbLinkType, _workflow->linkTypes(), type);
    const bool isCustom = type == LinkType_CustomBlack;
    const bool applies = isCustom || type == LinkType_SaveInk;
    ui->btnLinkType->setCheckable(applies); // else there is nothing to unfold
    ui->btnLinkType->setChecked(applies);
    // Set directly as well, because the button's signal comes only with a change of its checked
    // state.
    ui->LinkTypeBlackGenWidget->setVisible(applies);

    ui->chkMaxBlack->setChecked(info.maximumBlack);
    ui->chkIntelligentBlack->setChecked(info.intelligentBlack);
    ui->sliderBlackStart->setData(info.blackStart);
    ui->sliderMaxiumBlack->setData(info.maxBlack);
    ui->cbBlackCurve->setCurrentIndex(info.blackCurve);
    ui->sliderBlackWidth->setData(info.blackWidth);
    // Save Ink unfolds the same section, but these rows stay grey: they count for a custom black
    // only.
    for (QWidget* const row : {ui->intelligentBlackWidget, ui->blackStartWidget, ui->blackCurveWidget})
        row->setEnabled(isCustom);

    ui->_curveWidget->setVisible(isCustom);
    if (!isCustom)
        return;
    // Computed only while the plot is on show. The arrays take their size from the curve, which
    // may be empty.
    const QList<BlackCoordinate> curve = LinkProfileSettings::blackCurve(info);
    std::vector<double> K(curve.size()), L(curve.size());
    const int count = RefraxUtilities::convertBlackCoordinateListToArray(curve, K.data(), L.data());
    ui->blackCurvePlot->updateCurveData(L.data(), K.data(), count);
}

void LinkProfileSettingsView::showPreferences(const Info& info) {
    ui->cbTableSize->setCurrentIndex(info.tableSize);
    // The warning starts at the fourth row: index 2 hides it, index 3 shows it.
    for (QLabel* const warning : {ui->_tableSizeWarningIcon, ui->_tableSizeWarningLabel})
        warning->setVisible(info.tableSize > 2);
    ui->cbVersion->setCurrentIndex(info.profileVersion != IccProfileVersion_2);
    ui->cbColorMapping->setCurrentIndex(info.colorMapping);
    ui->totalInkCoverageWidget->setVisible(info.hasBlack(LinkInput_Destination));
    ui->sliderTotalInkCoverage->setUpperLimit(info.totalInkCoverageLimit());
    // Only the display is capped. If the record holds 320 and the limit is 300, the slider stands
    // at 300 while the record keeps 320, so a later destination with a higher limit gets it back.
    ui->sliderTotalInkCoverage->setData(std::min(info.totalInkCoverage, info.totalInkCoverageLimit()));
}

// Also takes out of the record what the controls can't show.
void LinkProfileSettingsView::showColorPurity(Info& info) {
    const bool hasBlack = info.hasBlack(LinkInput_Source) || info.hasBlack(LinkInput_Destination);
    ui->btnBlack->setEnabled(hasBlack);
    if (!hasBlack && _componentColor == ComponentColor_Black && isVisible()) // the profiles may come before the user
        _componentColor = ComponentColor_Red;
    if (info.isRGB(LinkInput_Source) && info.isRGB(LinkInput_Destination)) // not while there are no profiles yet
        info.purity[ComponentColor_Black].preserve = false;

    const bool isBlack = _componentColor == ComponentColor_Black;
    // Must be taken after the switch from black to red above, or the controls would show and
    // change another ink than the checked button names.
    Info::Purity& purity = info.purity[_componentColor];
    const bool keepsText = isBlack && purity.solidInkMapping == SolidInkMapping_PreserveText;
    // Preserving text leaves no range to spread over, so both values go to zero in the record, and
    // their rows are disabled below.
    if (keepsText)
        purity.toneRange = purity.colorRange = 0;

    const QString labels[] = {tr("Preserve Cyan:"),  tr("Preserve Magenta:"), tr("Preserve Yellow:"),
                              tr("Preserve Black:"), tr("Preserve Red:"),     tr("Preserve Green:"),
                              tr("Preserve Blue:")};
    // Emits no clicked signal, so the handler that calls onUpdateView() isn't entered again.
    _inkButtons[_componentColor]->setChecked(true);
    ui->lblPreserveChannel->setText(labels[_componentColor]);
    ui->chkPreserveColor->setChecked(purity.preserve);
    ui->widgetSpreadColor->setEnabled(purity.preserve);
    // Preserve Text is in the list for black alone; another ink that has it recorded shows the
    // first choice.
    offer(ui->cbSolidInkMapping, LinkProfileSettings::buildSolidInkMappingSettings(isBlack), purity.solidInkMapping);
    ui->sliderToneRange->setData(purity.toneRange);
    ui->sliderColorRange->setData(purity.colorRange);
    for (QWidget* const row : {ui->widgetSpreadAlongColor, ui->widgetSpreadAwayColor})
        row->setEnabled(!keepsText);
}

// --- Files

QString LinkProfileSettingsView::fileFilter() const {
    return tr("Device Link Profile Settings (*%1)").arg(settingsSuffix);
}

void LinkProfileSettingsView::onImportButtonPressed(eWorkflowStep step) {
    if (step == WorkflowStep_DeviceLinkProfileSettings)
        onProfileSettingsDropped(PageFiles::askToOpen(this, tr("Load Device Link Profile Settings"),
                                                      WorkspaceUtilities::getDeviceLinkProfileSettingsPath(),
                                                      fileFilter()));
}

// Takes dropped files and those from the open dialog alike. An empty path is ignored without a
// message.
void LinkProfileSettingsView::onProfileSettingsDropped(const QString& path) {
    if (!_workflow || path.isEmpty())
        return;
    // A failed load leaves the record as it was, so there is nothing to undo here.
    if (!_workflow->loadSettings(path)) {
        reportFailure(tr("Error loading device link settings file"), path);
        return;
    }
    // Sent through the workflow rather than by calling onUpdateView(), so whoever listens to it
    // learns of the new settings too.
    emit _workflow->sgUpdateView();
    emit _workflow->sgClearLinkProfileResults();
    QString folder = WorkspaceUtilities::getDeviceLinkProfileSettingsPath();
    // The asset list is rebuilt only when the prompt answers that a file was copied.
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowType_DeviceLinkProfile);
}

void LinkProfileSettingsView::onSaveButtonPressed(eWorkflowStep step) {
    if (!_workflow || step != WorkflowStep_DeviceLinkProfileSettings)
        return;
    const QString path = PageFiles::askToSave(this, tr("Save Device Link Profile Settings"),
                                              WorkspaceUtilities::getDeviceLinkProfileSettingsPath(),
                                              tr("My profile settings"), fileFilter());
    if (path.isEmpty())
        return;
    // The list is rebuilt only after a successful save, since a failed one adds nothing to show.
    if (_workflow->saveSettings(path))
        emit sgRebuildAssetView(WorkflowType_DeviceLinkProfile);
    else
        reportFailure(tr("Error saving device link settings file"), path);
}

#include "moc_LinkProfileSettingsView.cpp"
