#pragma once

#include <QObject>

// Remembers whether there are measurements that would be lost with the program. The wiring tells it.
class UnsavedWork : public QObject {
    Q_OBJECT

public:
    bool exists() const { return _exists; }

public slots:
    void onMeasured(bool success) { _exists |= success; }
    void onSaved(bool success) { _exists &= !success; }
    void onStored() { _exists = false; }

private:
    bool _exists = false;
};
