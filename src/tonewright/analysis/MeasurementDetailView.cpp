/*
 * Joins the table, its group buttons and the scene of patches, and passes the user's choices on to
 * the comparison. setComparison hands the model to the table and sets the buttons from the model's
 * own state. The size of the scene is kept, because the fit has to be repeated whenever the view
 * is shown or resized.
 */
#include "analysis/MeasurementDetailView.h"

#include "ui_MeasurementDetailForm.h"

MeasurementDetailView::MeasurementDetailView(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::MeasurementDetailForm>()) {
    ui->setupUi(this);
    hide();
    using Model = MeasurementDetailModel;
    _buttons = {{ui->_btn_devColor, Model::Device},
                {ui->_btn_XYZ, Model::Xyz},
                {ui->_btn_YXY, Model::Yxy},
                {ui->_btn_LAB, Model::Lab},
                {ui->_btn_Spectral, Model::Spectral}};
    // The slot uses _comparison without a test: setComparison hides these buttons while it is
    // null, which is why the constructor ends with that call.
    for (const auto& [button, group] : _buttons)
        connect(button, &YKGlossyButton::clicked, this,
                [this, group = group](bool show) { _comparison->showMappedData(show, group); });
    connect(ui->_btn_Done, &YKGlossyButton::clicked, this, &MeasurementDetailView::sgCloseMeasurementDetailView);
    setComparison(nullptr);
}

MeasurementDetailView::~MeasurementDetailView() = default;

void MeasurementDetailView::setComparison(MeasurementDetailModel* comparison) {
    _comparison = comparison;
    ui->_measurementDetailControl->setModel(comparison);
    for (const auto& [button, group] : std::as_const(_buttons)) {
        // A group without labels would add no column, so its button is hidden.
        button->setVisible(comparison && !comparison->labels(group).isEmpty());
        button->setChecked(comparison && comparison->isShown(group));
    }
    if (comparison)
        ui->_btn_devColor->setText(comparison->labels(MeasurementDetailModel::Device).size() == 3 ? tr("RGB")
                                                                                                  : tr("CMYK(+N)"));
}

void MeasurementDetailView::setSceneAndFitInView(QGraphicsScene* scene, double width, double height) {
    _sceneSize = {width, height};
    ui->_displayView->setScene(scene);
    fitScene();
}

void MeasurementDetailView::fitScene() {
    ui->_displayView->fitInView({{}, _sceneSize}, Qt::KeepAspectRatio);
}

void MeasurementDetailView::showEvent(QShowEvent*) {
    fitScene();
}

void MeasurementDetailView::resizeEvent(QResizeEvent*) {
    fitScene();
}
