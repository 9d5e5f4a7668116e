#pragma once

#include <QDialog>

// Says why a display's profile or its tables could not be set. The text can be copied.
class LutsErrorView : public QDialog {
    Q_OBJECT

public:
    LutsErrorView(QWidget* parent, const QString& text);
};
