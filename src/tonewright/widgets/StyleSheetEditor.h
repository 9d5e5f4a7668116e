#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class StyleSheetEditor;
}

// For whoever works on the look: edits the style sheet of the running application.
class StyleSheetEditor : public QDialog {
    Q_OBJECT

public:
    explicit StyleSheetEditor(QWidget* parent = nullptr);
    ~StyleSheetEditor() override;

private slots:
    void on_styleSheetCombo_activated(int);
    void on_applyButton_clicked();

private:
    void loadStyleSheet();

    std::unique_ptr<Ui::StyleSheetEditor> ui;
};
