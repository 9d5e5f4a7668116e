#pragma once

#include <QDialog>

#include <array>
#include <memory>

class IccProfileView;
class QCheckBox;

namespace Ui {
class EditProfileListForm;
}

// Lists the profiles that a profile page compares in its gamut view, and keeps their places. Each of the four places
// has a colour and a button on the page. The table has a row for every place taken, in their order, and so has the
// page's list of gamuts.
class EditProfileList : public QDialog {
    Q_OBJECT

public:
    static constexpr int SlotCount = 4;

    explicit EditProfileList(IccProfileView* page, QWidget* parent = nullptr);
    ~EditProfileList() override;

    int getAvailableColorID() const;  // the first free place; -1 for none
    int getPosInList(int slot) const; // how many places before it are taken
    int getButtonID(int row) const;   // the place that the row shows; 4 for none
    bool isOccupied(int slot) const { return _showBoxes[slot] != nullptr; }

    // Takes a free place.
    void insertOneRowToTable(int slot, const QString& name, bool shown);
    void setShown(int slot, bool shown); // ticks its box
    void setName(int row, const QString& name);
    void remove(int row);    // with its gamut
    void clearTableWidget(); // frees all places

private slots:
    void on__btnDeleteGamut_clicked();
    void on__btnAddGamut_clicked();

private:
    std::unique_ptr<Ui::EditProfileListForm> ui;
    IccProfileView* const _page;
    std::array<QCheckBox*, SlotCount> _showBoxes{}; // by place; null for a free one
};
