#pragma once

#include <QObject>

// Tells that files which the suite lists have come, gone or got another name. Whoever saves, renames or deletes one
// says so.
class SavedFiles : public QObject {
    Q_OBJECT

public:
    static SavedFiles* instance();

signals:
    void changed();
    void copied(const QString& file, const QString& copy); // by the suite

private:
    using QObject::QObject;
};
