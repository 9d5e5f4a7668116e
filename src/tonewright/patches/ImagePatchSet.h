#pragma once

#include "foundation/RememberedFile.h"
#include "patches/BasePatchSetModel.h"
#include "patches/BasePatchSetView.h"

#include <memory>

namespace Ui {
class ImagePatchSetForm;
}

// The colours that represent a picture best, as patches for a device.
class ImagePatchSetModel : public BasePatchSetModel {
    Q_OBJECT

public:
    static constexpr int DEFAULT_MAX_PATCHES_TO_EXTRACT = 20;

    // Null also for one that would fill the memory, which a damaged file of a few bytes may say of itself.
    static QPixmap readPicture(const QString& path);
    static QPixmap readPicture(RememberedFile image); // none if that isn't the one any more which patches are from

    void createTestChartFromImage(const QString& path, int count);

    using BasePatchSetModel::setPatches;
    void setPatches(const YKCT::PatchList_t& patches); // that are from no known picture
    void clearPatchSet(bool notify) override;
    const RememberedFile& image() const { return _image; }
    void setLastImageFilePath(const RememberedFile& image); // where the present patches are from

signals:
    void sgPatchesExtractedFromImage(bool success, QString imageFilePath);

protected:
    void onTargetColorProfilePathUpdated() override;

private:
    bool extractImageColors(YKCT::PatchList_t& patches, const QString& path, int count) const;

    RememberedFile _image;
    int _colorCount = 0;
};

// Shows the picture above its colours, and lets the user choose another or none.
class ImagePatchSetView : public BasePatchSetView {
    Q_OBJECT

public:
    // The model must outlive the view.
    explicit ImagePatchSetView(ImagePatchSetModel* model, QWidget* parent = nullptr);
    ~ImagePatchSetView() override;

    static bool checkImageFormat(QWidget* page, const QString& path); // by the suffix; tells the user why not

    YKCT::PatchList_t& getTestChartPatches() override;

public slots:
    void resizeView() override;
    void onUpdateView() override;
    void onPatchesExtractedFromImage(bool success, const QString& imageFilePath);

    void on__loadImgBtn_clicked(bool);
    void on__removeImgBtn_clicked(bool);
    void on__imgDropAreaWidget_filesDropped(QStringList& files);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void loadPatchSetFromImage(const QString& path);

    const std::unique_ptr<Ui::ImagePatchSetForm> ui;
    ImagePatchSetModel* const _model;
    QString _lastFolder;
};
