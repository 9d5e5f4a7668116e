/*
 * Shows the name, dates and, for colour profiles, the version and colour space of one remembered
 * file. A click on a row sets the file through onFileSelected(); each new listing of the files
 * runs onFilesListed(), which checks what became of it. Both end in showDetails(), which leaves
 * the profile's part to showProfile().
 */
#include "assets/InfoView.h"

#include "assets/AssetKind.h"
#include "assets/BaseAssetTreeView.h"
#include "colour/ColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/NumberText.h"
#include "ui_InfoViewForm.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/Pictures.h"

#include <QDateTime>
#include <QFileInfo>

InfoView::InfoView(QWidget* parent)
    : QFrame(parent)
    , ui(std::make_unique<Ui::InfoViewForm>()) {
    ui->setupUi(this);
    setObjectName("_infoView");
    ui->_imageLabel->setPixmap(Pictures::load(":/Profile-icon-16x16.png"));
    showProfile(QString());
}

InfoView::~InfoView() = default;

void InfoView::onFileSelected(const QModelIndex& row) {
    _file = RememberedFile(BaseAssetTreeView::pathOf(row));
    ui->_filenameLabel->setText(row.data().toString());
    showDetails();
}

// It may have been deleted, have another name now, or have been made anew.
void InfoView::onFilesListed() {
    if (_file.isEmpty())
        return;
    const RememberedFile::State state = _file.look();
    // An invalid index has neither path nor text, so this empties the name and the details as a
    // heading would.
    if (state == RememberedFile::State::Missing)
        return onFileSelected({});
    // Otherwise the label stays as it is, since it may show the longer text that tells files of
    // one name apart.
    if (state == RememberedFile::State::Renamed)
        ui->_filenameLabel->setText(QFileInfo(_file.path()).fileName());
    _file = RememberedFile(_file.path());
    showDetails();
}

void InfoView::showDetails() {
    const QString& path = _file.path();
    const AssetKind* const kind = AssetKind::of(path);
    const bool hasDetails = kind && kind->picture;
    // For a file of no known kind, or one without a picture, the empty path yields invalid dates,
    // and the picture shown before stays.
    const QFileInfo file(hasDetails ? path : QString());
    if (hasDetails)
        ui->_imageLabel->setPixmap(Pictures::load(kind->picture));

    const QDateTime created =
        isProfile(file.filePath()) ? RefraxSDKWrapper::getProfileCreationTime(path) : file.birthTime();
    ui->_creationTimeLabel->setText(NumberText::moment(created));
    ui->_modificationTimeLabel->setText(NumberText::moment(file.lastModified()));
    showProfile(isProfile(path) ? path : QString());
}

// Hides what only profiles have when there is none.
void InfoView::showProfile(const QString& path) {
    for (QLabel* const label : {ui->_descriptionTitle, ui->_versionLabel, ui->_colorSpaceTitle, ui->_colorSpaceLabel})
        label->setVisible(!path.isEmpty());
    if (path.isEmpty())
        return;
    const TestChartColorSpace space = YKCT::ColorValue::getProfileColorSpace(path);
    ui->_versionLabel->setText(tr("ICC Version %1").arg(RefraxSDKWrapper::getProfileVersion(path)));
    ui->_colorSpaceLabel->setText(
        RefraxSDKWrapper::getColorSpaceName(TestChartColorSpaces::convertToYKColorSpace(space)));
}
