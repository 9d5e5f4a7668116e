#pragma once

#include <QString>

// The print job that a quality report in the IDEAlliance's format is about, as the user describes it.
struct IDEAllianceOptionsInfo {
    QString companyName; // of the printer
    QString location;
    QString client;
    QString brand;
    QString jobID;
    QString substrate;
    QString printedOn;
    QString description;
};
