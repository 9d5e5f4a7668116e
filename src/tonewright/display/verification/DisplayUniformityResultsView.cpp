/*
 * Shows one quantity at one grey level as a grid of figures and as a relief, both against
 * tolerances that the user sets. When the page appears, it first tries to save readings that are
 * in no file, then loads the newest file unless unsaved ones remain, and finally fills both views.
 * Choices and sliders all end in updateResultValues, which reads every control afresh, so the
 * views can't drift apart. The tolerances are kept in the settings.
 */
#include "display/verification/DisplayUniformityResultsView.h"

#include "display/verification/DisplayUniformityModel.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "ui_DisplayUniformityResultsForm.h"
#include "widgets/Pictures.h"

#include <QDateTime>
#include <QFileInfo>
#include <QShowEvent>

DisplayUniformityResultsView::DisplayUniformityResultsView(DisplayUniformityModel& model)
    : ui(std::make_unique<Ui::DisplayUniformityResultsForm>())
    , _model(model) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_displayUniformityResultsView"));
    ui->lblDataAnalysisIcon->setPixmap(
        Pictures::load(Customization::instance()->resourceWorkflowPath() + "IconQAReport.png"));
    // updateResultValues takes the position in this list as the grey level, so the order has to be
    // that of the enum. The result types carry their value as data instead.
    ui->_cbGreyLevels->addItems(DisplayUniformityGreyLevels::getGreyLevels().values());
    const QMap<eGridInfo, QString> types = DisplayUniformityResultTypes::getResultTypes();
    for (const eGridInfo type : types.keys())
        ui->_cbResultsType->addItem(types[type], int(type));
    initTolerances();

    connect(ui->_advancedSettingsButton, &QPushButton::toggled, ui->_advancedSettingsWidget, &QWidget::setVisible);
    // Off and on arrive as page 0 and page 1, so the order of the pages in the form matters.
    connect(ui->_dataGrid3DButton, &QPushButton::toggled, ui->_stackedWidget, &QStackedWidget::setCurrentIndex);
    // activated comes only from the user's choice, not from changes made by code.
    for (const QComboBox* const choice : {ui->_cbGreyLevels, ui->_cbResultsType})
        connect(choice, qOverload<int>(&QComboBox::activated), this, &DisplayUniformityResultsView::updateResultValues);
}

DisplayUniformityResultsView::~DisplayUniformityResultsView() = default;

void DisplayUniformityResultsView::initTolerances() {
    // In percent of the centre's luminance, in kelvin and as a distance in u'v', which needs four
    // decimals for its lowest value of 0.0001.
    const struct {
        RowanStyleSliderWidget* slider;
        const char* key;
        float usual, lowest, highest;
        int decimals;
    } tolerances[] = {
        {ui->_deltaLThresholdSlider, "UniformityThresholdDeltaL", 10, 1, 500, 0},
        {ui->_deltaTThresholdSlider, "UniformityThresholdDeltaT", 250, 1, 1000, 0},
        {ui->_deltaUVThresholdSlider, "UniformityThresholdDeltaUV", 0.01f, 0.0001f, 1, 4},
    };
    for (const auto& tolerance : tolerances) {
        tolerance.slider->setNumDecimal(tolerance.decimals);
        tolerance.slider->setLowerLimit(tolerance.lowest);
        tolerance.slider->setUpperLimit(tolerance.highest);
        // Set before the signal is connected, so that reading a setting neither writes it back nor
        // starts an update.
        tolerance.slider->setData(ChromaforgeSettings::getInstance()->value(tolerance.key, tolerance.usual).toFloat());
        // The key is copied into the lambda because the table is gone once the constructor has
        // ended.
        connect(tolerance.slider, &RowanStyleSliderWidget::dataChanged, this, [this, key = tolerance.key](float value) {
            ChromaforgeSettings::getInstance()->setValue(key, double(value));
            updateResultValues();
        });
    }
    // Only the row is hidden; its tolerance still applies, with the stored or the usual value.
    ui->_deltaUVThresholdSliderRow->setVisible(Customization::isNorvik());
}

void DisplayUniformityResultsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, as when a minimised window is restored, and
    // need no new load.
    if (event->spontaneous())
        return;
    ui->_displayNameLabel->setText(_model.record().displayName);
    ui->_dateTimeWidget->hide();
    if (_model.isUnsaved() && _model.saveAssetFile()) // there may be room for them by now
        emit sgRebuildAssetView(WorkflowType_DisplayUniformity);
    // Asked again after the attempt to save: if it failed, loading would replace readings that
    // exist nowhere else. If it worked, the load also brings up their date.
    if (!_model.isUnsaved()) // these are in no file, and more recent than any
        loadUniformityFile();
    updateResultValues();
}

// The file may be months old, so its date is shown.
void DisplayUniformityResultsView::loadUniformityFile() {
    const QString path = _model.newestFile();
    if (path.isEmpty())
        return;
    const bool isLoaded = _model.loadAssetFile(path);
    if (!isLoaded)
        MessageBox::information(this, tr("Error"), tr("Unable to load the measurements."));
    // Whoever copies a file gives it a new time, but its name keeps that of the measurement.
    const QFileInfo file(path);
    // The stamp is 8 + 1 + 6 = 15 characters long. A name that doesn't end in one gives an invalid
    // time, and the file's own is shown.
    const QDateTime time = QDateTime::fromString(file.completeBaseName().right(15), QStringLiteral("yyyyMMdd_hhmmss"));
    ui->_dateTimeLabel->setText(NumberText::moment(time.isValid() ? time : file.lastModified()));
    ui->_dateTimeWidget->setVisible(isLoaded);
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayUniformityMeasurement, isLoaded);
}

void DisplayUniformityResultsView::updateResultValues() {
    const auto level = eGrayLevels(ui->_cbGreyLevels->currentIndex());
    const auto quantity = eGridInfo(ui->_cbResultsType->currentData().toInt());
    const GridWidget::Tolerances tolerances{ui->_deltaLThresholdSlider->data(), ui->_deltaTThresholdSlider->data(),
                                            ui->_deltaUVThresholdSlider->data()};
    // That of the luminance is a share of the centre's, and the surface is made of cd/m2.
    const std::optional<DisplayUniformityModel::Light> centre = _model.light(_model.centre(), level);
    // With 10 percent and 250 cd/m2 at the centre this is 25 cd/m2. Without a reading at the
    // centre it is 0, but then values is empty too.
    const double luminance = centre ? tolerances.luminance / 100 * centre->luminance : 0;
    const auto [difference, tolerance] =
        quantity == GridInfo_Luminance          ? std::pair(GridInfo_LuminanceDifference, luminance)
        : quantity == GridInfo_ColorTemperature ? std::pair(GridInfo_ColorTemperatureDifference, tolerances.kelvin)
                                                : std::pair(GridInfo_uvDifference, tolerances.uv);
    // The grid takes all tolerances as they were set, the luminance in percent; the relief takes
    // only the one of its quantity, in that quantity's unit.
    ui->_dataGrid->fill(_model, level, {quantity, difference}, tolerances);
    ui->_dataGrid3DView->setSurface({_model.values(quantity, level), _model.gridSize()}, quantity, tolerance);
}

#include "moc_DisplayUniformityResultsView.cpp"
