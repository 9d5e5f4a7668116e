/*
 * Lists the connected displays and plots the history of the selected one. The combo box alone
 * holds the selection: its text is the display's name, its data the hardware id that the trend
 * file is found by. Showing the page refills the list and selects the record's display. Choosing
 * another display, removing a day and resetting all end in onUpdateView, which reads the file
 * again, so the plot follows the disk even after a change has failed.
 */
#include "display/verification/DisplayQATrendsView.h"

#include "analysis/QualityStandards.h"
#include "display/verification/DisplayQATrendingFile.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/DisplaySelector.h"
#include "ui_DisplayQATrendsForm.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"

#include <QDir>
#include <QFileInfo>
#include <QShowEvent>

DisplayQATrendsView::DisplayQATrendsView(const DisplayQAReferenceInfo& record)
    : ui(std::make_unique<Ui::DisplayQATrendsForm>())
    , _record(record) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_displayQATrendsView"));
    ui->lblTrendingIcon->setPixmap(
        Pictures::load(Customization::instance()->resourceWorkflowPath() + "Trending-icon-75x75.png"));
    // activated comes only from the user, so filling the list in showEvent doesn't read a file for
    // each row.
    connect(ui->_displayNamesComboBox, qOverload<int>(&QComboBox::activated), this, &DisplayQATrendsView::onUpdateView);
    connect(ui->_resetTrendDataButton, &QPushButton::clicked, this, &DisplayQATrendsView::deleteTrendData);
    connect(ui->_trendingCurvePlot, &TrendingCurvePlot::sgRemoveDate, this, &DisplayQATrendsView::onRemoveDate);
    connect(ui->_trendingCurvePlot, &TrendingCurvePlot::sgSavePlotAsPDF, this, &DisplayQATrendsView::onSavePlotAsPDF);
}

// Defined here because the header only declares the form's class, and unique_ptr needs the
// complete type to delete it.
DisplayQATrendsView::~DisplayQATrendsView() = default;

void DisplayQATrendsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Such an event comes from the window system, as when a minimised window is restored.
    // Refilling the list then would undo the user's choice of display.
    if (event->spontaneous())
        return;
    QComboBox* const names = ui->_displayNamesComboBox;
    names->clear();
    for (const DisplayInfo& display : DisplaySelector::getInstance()->getDisplayList())
        names->addItem(display.displayName, display.hardwareId);
    // If the record's display isn't in the list, findText gives -1: nothing is selected and the
    // plot stays empty.
    names->setCurrentIndex(names->findText(_record.displayName));
    onUpdateView();
}

QString DisplayQATrendsView::displayKey() const {
    // Without a selection there is no data and the key is empty, which is why onUpdateView asks
    // for the index before it reads a history.
    return ui->_displayNamesComboBox->currentData().toString();
}

void DisplayQATrendsView::onUpdateView() {
    const auto trend = ui->_displayNamesComboBox->currentIndex() < 0
                           ? DisplayQATrendingFile::Trend()
                           : DisplayQATrendingFile::readTrendFile(displayKey());
    // Both the tolerance and its threshold are dereferenced, so the standard for displays must
    // define a limit for AverageDeltaE.
    ui->_trendingCurvePlot->updateTrendData(trend,
                                            *QualityStandards::forDisplays().getTolerance(AverageDeltaE)->threshold);
    // Also a damaged file, which takes no more results
    ui->_resetTrendDataButton->setEnabled(QFileInfo(DisplayQATrendingFile::getFilePath(displayKey())).size() > 0);
}

void DisplayQATrendsView::tellNotChanged() {
    MessageBox::warning(this, Customization::instance()->productName(),
                        tr("Unable to change %1").arg(DisplayQATrendingFile::getFilePath(displayKey())));
}

void DisplayQATrendsView::onRemoveDate(const QDate& day) {
    if (MessageBox::question(this, Customization::instance()->productName(),
                             tr("Do you want to remove %1?").arg(day.toString())) != QMessageBox::Yes)
        return;
    // The day is written just as addToTrendFile begins its times: 7 March 2012 becomes "2012 03
    // 07", which removes all results of that day. Format and locale must stay the same in both
    // places, or nothing would match.
    if (!DisplayQATrendingFile::removeFromTrendFile(displayKey(),
                                                    QLocale::c().toString(day, QStringLiteral("yyyy MM dd"))))
        tellNotChanged();
    onUpdateView();
}

void DisplayQATrendsView::onSavePlotAsPDF() {
    const QString path = PageFiles::askToSave(this, tr("PDF File Name"), QDir::homePath(),
                                              ui->_displayNamesComboBox->currentText(), tr("PDF Documents (*.pdf)"));
    // The plot is only drawn as a PDF once a path was chosen. A cancelled dialog gives an empty
    // path and ends without a message.
    if (!path.isEmpty() && FileUtility::replaceFile(path, ui->_trendingCurvePlot->toPDF()) != FileUtility::Replaced)
        MessageBox::warning(this, Customization::instance()->productName(), tr("Unable to save %1").arg(path));
}

void DisplayQATrendsView::deleteTrendData() {
    const QString question = tr("Do you really want to reset all trend data for display %1?\n\nAll trend points will "
                                "be deleted. This operation is not reversible.");
    if (MessageBox::question(this, tr("Delete Trend Data"), question.arg(ui->_displayNamesComboBox->currentText())) !=
        QMessageBox::Yes)
        return;
    // Removing the file doesn't parse it, so this also works for a damaged one, and new results
    // can then be added again.
    if (!DisplayQATrendingFile::deleteTrendFile(displayKey()))
        tellNotChanged();
    onUpdateView();
}

#include "moc_DisplayQATrendsView.cpp"
