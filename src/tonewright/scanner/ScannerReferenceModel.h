#pragma once

#include "colour/Patch.h"
#include "foundation/RememberedFile.h"
#include "records/ChartEnums.h"

#include <QCoreApplication>

class ScannerProfileWorkflow;

// The file that tells the true colours of the scanned target.
class ScannerReferenceModel {
    Q_DECLARE_TR_FUNCTIONS(ScannerReferenceModel)

public:
    explicit ScannerReferenceModel(ScannerProfileWorkflow& workflow)
        : _workflow(workflow) {}

    // Gives the workflow's patches their colours. A failure changes nothing; without a text the user knows already.
    bool setReferenceFile(const QString& path, QString& error);
    void keepForNextScan() const; // of such a target, also in later runs of the program
    // Before anything is shown or made of it: a file that was made anew is read again. One that is no use any more is
    // the reference no longer, and the user is told.
    void followFile();
    void reset();

    bool isLoaded() const { return !_file.isEmpty(); }
    const QString& referenceFileName() const { return _file.path(); }
    const QString& productionDate() const { return _productionDate; }

private:
    static bool decompressMrfFile(const QString& path, QString& unpacked);
    bool extractLabsFromReference(const QString& path, QString& error);
    bool apply(QList<YKCT::Patch> reference);

    ScannerProfileWorkflow& _workflow;
    RememberedFile _file;
    QString _productionDate;
};
