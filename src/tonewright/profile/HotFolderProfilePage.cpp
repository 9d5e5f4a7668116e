/*
 * Lets the user pick, add and remove the folder that a profile is also copied to. The model keeps
 * no list of its own: it reads folders and selection from WorkflowSettings and writes changes
 * straight back. A changed selection calls notifyReadyToMakeProfile, as a folder counts as a place
 * for the profile. A changed list emits sgUpdateView, on which the view fills its combo box anew.
 */
#include "profile/HotFolderProfilePage.h"

#include "foundation/FileUtility.h"
#include "foundation/WorkflowSettings.h"
#include "profile/ui_IccProfileForm.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkFlow.h"

#include <QBoxLayout>
#include <QFileDialog>
#include <QFileInfo>
#include <QLabel>

// --- The model

QStringList HotFolderProfileModel::getHotFolder() const {
    return WorkflowSettings::getInstance()->getHotFolder();
}

QString HotFolderProfileModel::getHotFolderSelection() const {
    return WorkflowSettings::getInstance()->getLastHotFolderSelected();
}

// Also the base model's test for whether a hot folder is chosen at all: chosenPlaces and
// missingStep ask it.
bool HotFolderProfileModel::shouldAllowToRemoveHotFolderSelection() {
    return getHotFolderSelection() != StringsFactory::getInstance()->noneString;
}

void HotFolderProfileModel::setHotFolderSelection(const QString& folder) {
    WorkflowSettings::getInstance()->setLastHotFolderSelected(folder);
    notifyReadyToMakeProfile();
}

// The selection is stored before sgUpdateView goes out, since the view then looks for it in the
// refilled combo box.
void HotFolderProfileModel::addNewHotFolder(const QString& folder) {
    setHotFolderSelection(folder);
    WorkflowSettings::getInstance()->setHotFolder(getHotFolder() << folder);
    emit sgUpdateView();
}

void HotFolderProfileModel::removeNewHotFolder(const QString& folder) {
    QStringList folders = getHotFolder();
    folders.removeOne(folder);
    // The list must not end up empty, as folders.first() below needs an entry. Removing B from
    // None, A, B leaves None, A and selects None.
    if (folders.isEmpty())
        folders += StringsFactory::getInstance()->noneString;
    WorkflowSettings::getInstance()->setHotFolder(folders);
    setHotFolderSelection(folders.first());
    emit sgUpdateView();
}

// --- The view

HotFolderProfileView::HotFolderProfileView(HotFolderProfileModel* model, QWidget* parent)
    : IccProfileView(model, parent)
    , _savedNote(new QLabel(this)) {
    _savedNote->setObjectName(QStringLiteral("savedNote"));
    _savedNote->setStyleSheet(QStringLiteral("color: black; font: bold;"));
    _savedNote->setAlignment(Qt::AlignCenter);
    _savedNote->setTextFormat(Qt::PlainText);
    _savedNote->setWordWrap(true);
    _savedNote->hide();
    connect(model, &HotFolderProfileModel::sgUpdateView, this, &IccProfileView::onUpdateView);
}

// The cast holds because the constructor takes no other kind of model; one that is set later has
// to be of this kind too.
HotFolderProfileModel& HotFolderProfileView::folders() const {
    return static_cast<HotFolderProfileModel&>(*profileModel());
}

void HotFolderProfileView::onUpdateView() {
    IccProfileView::onUpdateView();
    ui->cbHotFolder->clear();
    ui->cbHotFolder->addItems(folders().getHotFolder());
    // findText gives -1 for a selection that isn't in the list, and the combo box then shows none.
    ui->cbHotFolder->setCurrentIndex(ui->cbHotFolder->findText(folders().getHotFolderSelection()));
    ui->hotFolderWarning->setVisible(!canWriteToHotFolder());
}

// Qt emits activated only for a choice by the user, so refilling the box in onUpdateView doesn't
// come back here. No sgUpdateView follows a mere selection, hence the button and the warning are
// brought up to date directly.
void HotFolderProfileView::on_cbHotFolder_activated(int index) {
    const QString folder = ui->cbHotFolder->itemText(index);
    folders().setHotFolderSelection(folder);
    updateRemoveItemUI();
    checkWriteAccess();
}

void HotFolderProfileView::on_btnHotFolferPlus_clicked() {
    const QString folder = QFileDialog::getExistingDirectory(this, tr("Select Folder"));
    if (folder.isEmpty())
        return;
    if (FileUtility::getInstance()->canWriteToFolder(folder))
        folders().addNewHotFolder(folder);
    else
        WorkFlow::msgWarning(tr("The selected folder is not writable. Profile can not be saved to this folder."));
}

void HotFolderProfileView::on_btnHotFolferMinus_clicked() {
    folders().removeNewHotFolder(ui->cbHotFolder->currentText());
}

void HotFolderProfileView::placeSavedNote(QBoxLayout* column, int place) {
    column->insertWidget(place, _savedNote);
}

// Keeps the advice, so that showProfileName can write the note anew after the file got another
// name.
void HotFolderProfileView::showSavedNote(const QString& advice) {
    _advice = advice;
    const QString name = QFileInfo(profileModel()->getLastProfileCreatedFileName()).fileName();
    _savedNote->setVisible(!name.isEmpty());
    constexpr int widestName = 300; // a name has no place to break it
    const QString saved =
        tr("The profile is saved as %1.").arg(_savedNote->fontMetrics().elidedText(name, Qt::ElideMiddle, widestName));
    _savedNote->setText((saved + '\n' + advice).trimmed());
}

void HotFolderProfileView::updateRemoveItemUI() {
    ui->btnHotFolferMinus->setEnabled(folders().shouldAllowToRemoveHotFolderSelection());
}

void HotFolderProfileView::checkWriteAccess() {
    IccProfileView::checkWriteAccess();
    ui->hotFolderWarning->setVisible(!canWriteToHotFolder());
}

void HotFolderProfileView::goOnWith(eWorkflowType type) {
    // Taken before profilePath(), which may make the model give up a lost profile. If this is
    // empty there was no profile at all; otherwise there was one that can't be opened any more.
    const QString former = profileModel()->getLastProfileCreatedFileName();
    if (const QString path = profilePath(); !path.isEmpty())
        emit sgStartIterativeProfileWithProfileName(path, type);
    else if (former.isEmpty())
        WorkFlow::msgWarning(tr("No profile to load."));
    else
        WorkFlow::msgWarning(tr("The profile was deleted or has changed since:\n%1").arg(former));
}

#include "moc_HotFolderProfilePage.cpp"
