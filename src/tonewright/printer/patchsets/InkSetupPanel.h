#pragma once

#include "vocabulary/ColorTypes.h"

#include <QWidget>

#include <array>
#include <memory>

class PrinterPatchSetModel;
class YKGlossyButton;
struct _YKColor;

namespace Ui {
class InkSetupForm;
}

// The inks of the workflow's colour space in a row, and below it an editor for the name and colour of each ink beside
// CMYK. An edit reaches the model with Apply, when another ink is opened, and when the page is left.
class InkSetupPanel : public QWidget {
    Q_OBJECT

public:
    explicit InkSetupPanel(QWidget* parent = nullptr);
    ~InkSetupPanel() override;

    void setModel(PrinterPatchSetModel* model) { _model = model; }
    // The workflow has changed. Extra inks are shown only where they can be edited, and then the first is open.
    void showColorSpace(bool isEditable);
    void showInks(); // they may have changed; an open editor begins anew

    void finishEditing(); // before the inks are saved

signals:
    void sgInkChanged();
    void sgFilesDropped(const QStringList& paths);

protected:
    void hideEvent(QHideEvent* event) override;

private:
    void openInk(int ink);
    void closeEditor();
    void applyChanges();
    void onInkButtonClicked(int ink);
    void onColorEdited();
    void updatePlusNColors(const QVector<_YKColor*>& colors);
    void updatePlusNColorButtons();
    void updatePlusNColorPatchLabel();
    void showDropHint(bool show);

    const std::unique_ptr<Ui::InkSetupForm> ui;
    std::array<YKGlossyButton*, 4> _inkButtons;
    PrinterPatchSetModel* _model = nullptr;
    int _inkCount = 0;  // that are shown
    int _editedInk = 0; // 1 to 4, or none
    bool _isEdited = false;
};
