/*
 * Lets the user name and save the measured chart, or take over an existing linearization, and
 * start a profiling workflow from it. The model decides what counts as the result, and
 * showResult() turns that into the message and the step's green mark. Creating and dropping both
 * end in takeResult(). Events of the workflow first make the model forget or recall its result and
 * then show what is left.
 */
#include "printer/settings/LinearizationView.h"

#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "printer/settings/LinearizationModel.h"
#include "printer/settings/SettingsPage.h"
#include "ui_LinearizationForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/FileLists.h"
#include "workflow/WorkFlow.h"

#include <QDir>
#include <QShowEvent>

using namespace SettingsPage;

LinearizationView::LinearizationView(LinearizationModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::LinearizationForm>())
    , _model(model) {
    ui->setupUi(this);
    connect(ui->_btnCreate, &QPushButton::clicked, this, &LinearizationView::onCreateButtonClicked);
    // Nothing is shown yet, so this also gives the label its first text.
    onClearLinearizationMessage();
    keepFileListsFilled(*this, [this] { showResult(); });
}

LinearizationView::~LinearizationView() = default;

void LinearizationView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Coming back from a minimised window is no new visit to the page.
    if (event->spontaneous())
        return;
    proposeName();
    if (_model->isMeasured()) // maybe in a workflow that was opened
        emit sgEnableIterativeWorkflow(true);
}

void LinearizationView::proposeName() {
    // A name that was typed or taken from a result is left alone.
    if (ui->_nameLineEdit->text().isEmpty())
        ui->_nameLineEdit->setText(_model->proposedName());
}

void LinearizationView::onClearLinearizationMessage() {
    _model->forgetOutdatedResult();
    showResult();
}

void LinearizationView::onWorkflowBegun() {
    _model->forgetResult();
    showResult();
}

void LinearizationView::onWorkflowOpened() {
    // In a workflow of another type there is no result to recall, and the page starts empty.
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileLinearization)
        return onWorkflowBegun();
    _model->recallResult();
    showResult();
    emit sgEnableIterativeWorkflow(_model->isMeasured());
}

void LinearizationView::showResult() {
    // No result means an empty path and so an empty name, which both the message and the green
    // mark go by.
    const QString name = QFileInfo(_model->result()).completeBaseName();
    ui->_messageLabel->setText(!name.isEmpty()        ? tr("Linearization created: %1").arg(name)
                               : _model->isMeasured() ? tr("Click the button below to create the linearization.")
                                                      : tr("Measure the linearization chart first."));
    emit sgWorkflowStepSetGreen(WorkflowStep_Linearization, !name.isEmpty());
}

void LinearizationView::takeResult() {
    ui->_nameLineEdit->setText(QFileInfo(_model->result()).completeBaseName());
    showResult();
    emit sgEnableIterativeWorkflow(true);
}

void LinearizationView::onCreateButtonClicked() {
    // Trimmed first, so that a name of mere blanks counts as empty and is refused by the model.
    const QString name = ui->_nameLineEdit->text().trimmed();
    if (const QString obstacle = _model->obstacle(name); !obstacle.isEmpty())
        return WorkFlow::msgWarning(obstacle);
    // Asked only after the name has passed as legal. With No as the default, a hasty Enter doesn't
    // overwrite the file.
    if (QFile::exists(_model->pathOf(name))) {
        QMessageBox question(QMessageBox::Question, Customization::instance()->productName(),
                             tr("<%1> already exists.\nOverwite?").arg(name), QMessageBox::Yes | QMessageBox::No, this);
        question.setDefaultButton(QMessageBox::No);
        question.setTextFormat(Qt::PlainText); // the name would be taken for a tag
        if (MessageBox::exec(question) != QMessageBox::Yes)
            return;
    }
    if (!attempt([&] { return _model->create(name); }))
        return WorkFlow::msgError(tr("The linearization could not be saved."));
    // The page takes over the result before the others hear of the new file.
    takeResult();
    emit sgMeasurementsStored(_model->result());
    emit sgRebuildAssetView(ActiveWorkflow::type);
}

void LinearizationView::onLinearizationMeasurementDropped(const QString& path) {
    if (!attempt([&] { return LinearizationModel::isLinearization(path); })) {
        MessageBox::information(this, tr("Invalid linearization file"),
                                tr("The linearization file selected is invalid. Please recreate the linearization file "
                                   "for your printer and try again."));
        return;
    }
    // Only now: a file that is none must not take the place of one of its name.
    if (QFileInfo(path).dir() != QDir(_model->folder()) && offerCopy(_model->folder(), path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
    // This fails when the copy was declined, or when the folder holds a different file of that
    // name. The former result then stays.
    if (!_model->adopt(path))
        return WorkFlow::msgWarning(tr("Only linearizations in the assets can be used."));
    takeResult();
}

void LinearizationView::onIterativeLinearizationClicked() {
    // Without a result one is created first, just as by the button. The user may decline or
    // creation may fail, so the result is asked for again below, and without one nothing starts.
    if (_model->result().isEmpty()) {
        proposeName();
        onCreateButtonClicked();
    }
    // A copy: the workflow that starts makes this page forget its result.
    if (const QString path = _model->result(); !path.isEmpty())
        emit sgStartIterativeProfileWithProfileName(path, WorkflowType_PrinterProfilePro);
}

#include "moc_LinearizationView.cpp"
