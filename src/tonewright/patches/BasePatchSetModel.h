#pragma once

#include "colour/Patch.h"

#include <QObject>

// A named list of patches that a page shows as a grid, and the profile that the device behind them has.
class BasePatchSetModel : public QObject {
    Q_OBJECT

public:
    // What the user sees of the patches depends on the profile, so their screen colours are made anew.
    virtual void setTargetColorProfilePath(const QString& path);
    QString getTargetColorProfilePath() const { return _targetColorProfilePath; }

    virtual YKCT::PatchList_t& getPatches() { return _patches; }
    virtual void setPatches(const YKCT::PatchList_t& patches, const QString& name);
    virtual void clearPatchSet(bool notify);
    const QString& name() const { return _name; }

signals:
    void sgPatchesChanged();
    void sgPatchesLoaded(); // for a model that reads a whole set from a file

protected:
    virtual void onTargetColorProfilePathUpdated() {}

    QString _targetColorProfilePath;
    YKCT::PatchList_t _patches;
    QString _name;
};
