#pragma once

#include <QObject>

// Shows a cursor everywhere in the application for as long as it lives.
class OverrideCursor : public QObject {
public:
    explicit OverrideCursor(Qt::CursorShape shape);
    ~OverrideCursor() override;
};
