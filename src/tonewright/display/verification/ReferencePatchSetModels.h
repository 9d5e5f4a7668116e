#pragma once

#include "foundation/RememberedFile.h"
#include "patches/BasePatchSetModel.h"

#include <QHash>
#include <QStringList>

// Colours that a display is to reproduce. Each patch has the colour as its only measurement, with L*a*b* for D50, and
// as a target the RGB that the display's profile gives for it.
class ReferencePatchSetModel : public BasePatchSetModel {
    Q_OBJECT

public:
    // Makes such patches of any that were measured. After false they are of no use.
    static bool makeReference(YKCT::PatchList_t& patches, const QString& displayProfile);

protected:
    bool take(YKCT::PatchList_t patches, const QString& name); // all or nothing
    void onTargetColorProfilePathUpdated() override;
    static YKCT::PatchList_t readMeasurementFile(const QString& path); // none when it isn't one
};

enum eDisplayQAStandardPatchSetType : int {
    StandardPatchSet_IDEAlliance2009 = 0,
    StandardPatchSet_MediaWedge3 = 1,
    StandardPatchSet_IT8_7_4 = 2,
    StandardPatchSet_IT8_7_3 = 3,
    StandardPatchSet_Swatchbay = 4, // has colours of its own
};

// The 24-patch target, or a chart of the printing industry as some printing condition prints it.
class DisplayStandardPatchSetModel : public ReferencePatchSetModel {
    Q_OBJECT

public:
    static QStringList getReferenceFileTypes(eDisplayQAStandardPatchSetType chart); // the conditions offered for it

    bool loadDisplaySwatchbayReferencePatches();
    // Those that don't come with the program are read from a file of that name in the workspace.
    bool loadDisplayReferencePatchSet(eDisplayQAStandardPatchSetType chart, const QString& condition);
    bool isFileAnother() const; // by now

private:
    QHash<QString, RememberedFile> _files; // by condition
};

// What a measurement file holds.
class CustomPatchSetModel : public ReferencePatchSetModel {
    Q_OBJECT

public:
    bool loadMeasurementFile(const QString& path);
    void onSaved(const QString& path); // the patches, perhaps into the file that they are from
    bool isFileAnother();              // by now. One that was only renamed gives them its new name.
    void readFileAgain() { loadMeasurementFile(QString(_file.path())); }
    void clearPatchSet(bool notify) override;

private:
    RememberedFile _file;
};
