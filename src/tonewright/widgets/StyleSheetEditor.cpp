/*
 * Shows the application's style sheet as text and sets it again from the edited text, for all
 * windows at once.
 */
#include "widgets/StyleSheetEditor.h"

#include "ui_StyleSheetEditor.h"

#include <QApplication>

StyleSheetEditor::StyleSheetEditor(QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::StyleSheetEditor>()) {
    ui->setupUi(this);
    loadStyleSheet();
}

StyleSheetEditor::~StyleSheetEditor() = default;

void StyleSheetEditor::loadStyleSheet() {
    ui->styleTextEdit->setPlainText(qApp->styleSheet());
}

void StyleSheetEditor::on_styleSheetCombo_activated(int) {
    // Replaces whatever was typed but not applied.
    loadStyleSheet();
}

void StyleSheetEditor::on_applyButton_clicked() {
    qApp->setStyleSheet(ui->styleTextEdit->toPlainText());
}
