#pragma once

#include <QDialog>

#include <array>
#include <memory>

class QComboBox;
class QLabel;

namespace Ui {
class ResolveMismatchDlg;
}

// The two sets of data that don't match, in the order shown.
enum eResolveChoice : int { eResolveChoiceA = 1, eResolveChoiceB = 2 };

// Shows a problem between two sets of data and lets the user choose for each of them.
class ResolveMismatchDialog : public QDialog {
    Q_OBJECT

public:
    explicit ResolveMismatchDialog(QWidget* parent);
    ~ResolveMismatchDialog() override;

    void loadProblem(const QString& text);
    void loadRemedy(const QString& text);
    void loadLabel(eResolveChoice set, const QString& text);
    void loadChoices(eResolveChoice set, const QStringList& choices);
    void setChoice(eResolveChoice set, int position); // the user may then also cancel
    int getChoice(eResolveChoice set) const;

private:
    struct Line {
        QLabel* label = nullptr;
        QLabel* only = nullptr; // shows the choice when there is just one
        QComboBox* choices = nullptr;
        int count = 0;
    };

    Line* line(eResolveChoice set);
    const Line* line(eResolveChoice set) const { return const_cast<ResolveMismatchDialog*>(this)->line(set); }

    const std::unique_ptr<Ui::ResolveMismatchDlg> ui;
    std::array<Line, 2> _lines;
};
