/*
 * Keeps the table of compared profiles in step with the four places on the page. _showBoxes alone
 * records which places are taken; rows aren't stored but counted from it, by getPosInList() from
 * place to row and by getButtonID() back. Whoever changes the table must therefore change
 * _showBoxes with it.
 */
#include "profile/EditProfileList.h"

#include "foundation/MessageBox.h"
#include "profile/IccProfileView.h"
#include "ui_EditProfileListForm.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCheckBox>
#include <QPushButton>

#include <algorithm>
#include <utility>

EditProfileList::EditProfileList(IccProfileView* page, QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::EditProfileListForm>())
    , _page(page) {
    ui->setupUi(this);
    setFixedSize(size());
    setAttribute(Qt::WA_QuitOnClose, false); // the program ends with its main window
}

EditProfileList::~EditProfileList() = default;

// --- The places

int EditProfileList::getAvailableColorID() const {
    const auto free = std::find(_showBoxes.begin(), _showBoxes.end(), nullptr);
    return free == _showBoxes.end() ? -1 : int(free - _showBoxes.begin());
}

int EditProfileList::getPosInList(int slot) const {
    // The free places before it are taken off: with places 0 and 2 taken, place 2 has one free
    // place before it and stands in row 2 - 1 = 1.
    return slot - int(std::count(_showBoxes.begin(), _showBoxes.begin() + slot, nullptr));
}

int EditProfileList::getButtonID(int row) const {
    int slot = 0;
    // Free places must be skipped, because they give the same position as the next taken one: with
    // 0 and 2 taken, places 1 and 2 both give 1.
    while (slot < SlotCount && !(isOccupied(slot) && getPosInList(slot) == row))
        ++slot;
    return slot;
}

void EditProfileList::insertOneRowToTable(int slot, const QString& name, bool shown) {
    // Only places before this one count, so it doesn't matter that the place isn't marked as taken
    // yet. Later rows move down by one.
    const int row = getPosInList(slot);
    ui->tableWidget->insertRow(row);
    ui->tableWidget->setItem(row, 1, new QTableWidgetItem(name));

    auto* box = new QCheckBox;
    box->setChecked(shown);
    // clicked comes only from the user, so setShown() can tick the box without pressing the page's
    // button in return.
    connect(box, &QCheckBox::clicked, _page->gamutButton(slot), &QPushButton::setChecked);
    auto* cell = new QWidget; // in the middle of which the box stands
    auto* layout = new QHBoxLayout(cell);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(box, 0, Qt::AlignCenter);
    // The table now owns the cell and, through it, the box. _showBoxes only points to it.
    ui->tableWidget->setCellWidget(row, 0, cell);

    // Set before the page is told, so that isOccupied() already gives the new answer.
    _showBoxes[slot] = box;
    _page->setEnableStatusGamutDisplayButtons();
}

void EditProfileList::setShown(int slot, bool shown) {
    if (isOccupied(slot))
        _showBoxes[slot]->setChecked(shown);
}

void EditProfileList::setName(int row, const QString& name) {
    ui->tableWidget->item(row, 1)->setText(name);
    _page->gamutButton(getButtonID(row))->setToolTip(name);
}

void EditProfileList::remove(int row) {
    // The place has to be found and freed while the row still exists, since removing the row
    // deletes the box. The row must be a valid one: for others getButtonID() gives 4, which is
    // past the end of the array.
    _showBoxes[getButtonID(row)] = nullptr;
    ui->tableWidget->removeRow(row);
    _page->setEnableStatusGamutDisplayButtons();
    _page->removeGamut(row);
}

void EditProfileList::clearTableWidget() {
    _showBoxes.fill(nullptr);
    ui->tableWidget->setRowCount(0); // and with the rows go their boxes
}

// --- What the user does

void EditProfileList::on__btnAddGamut_clicked() {
    const QString path = PageFiles::askToOpen(this, tr("Select Profile"), WorkspaceUtilities::getUserProfilePath(),
                                              tr("Profiles (*.icc *.icm)"));
    if (path.isEmpty())
        return;
    if (getAvailableColorID() < 0)
        MessageBox::warning(this, tr("Add profile error"),
                            tr("4 profiles are allowed to load. Delete profiles before loading."));
    else if (!_page->loadNewProfile(path, false))
        MessageBox::warning(this, tr("Add profile error"), tr("Cannot load this profile."));
}

void EditProfileList::on__btnDeleteGamut_clicked() {
    const int row = ui->tableWidget->currentRow();
    // Without a selection the current row is -1, which fits no place, so getButtonID() runs
    // through to SlotCount.
    if (getButtonID(row) == SlotCount)
        MessageBox::warning(this, tr("Delete profile error"), tr("Select a profile to delete."));
    else
        remove(row);
}
