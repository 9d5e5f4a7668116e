#pragma once

#include <QObject>

// Leaves the displays as they should be when the program ends in the middle of a display workflow.
class QuitDisplayHandler : public QObject {
    Q_OBJECT

public slots:
    void aboutToQuit();
};
