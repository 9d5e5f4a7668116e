#pragma once

#include <QWidget>

#include <memory>

struct DisplayQAReferenceInfo;

namespace Ui {
class DisplayQATrendsForm;
}

// The history of a display's quality. The user may take days out of it, or begin anew.
class DisplayQATrendsView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayQATrendsView(const DisplayQAReferenceInfo& record); // its display is shown first
    ~DisplayQATrendsView() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    QString displayKey() const;
    void onUpdateView();
    void onRemoveDate(const QDate& day);
    void onSavePlotAsPDF();
    void deleteTrendData();
    void tellNotChanged();

    const std::unique_ptr<Ui::DisplayQATrendsForm> ui;
    const DisplayQAReferenceInfo& _record;
};
