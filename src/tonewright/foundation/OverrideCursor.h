#pragma once

#include <QObject>

// Shows a cursor everywhere in the application for as long as it lives.
class OverrideCursor : public QObject {
public:
    explicit OverrideCursor(Qt::CursorShape shape);
    ~OverrideCursor() override;
};

// Runs something that takes a moment, such as reading or writing a file.
template<class Work>
auto whileWaiting(Work work) {
    const OverrideCursor wait(Qt::WaitCursor);
    return work();
}
