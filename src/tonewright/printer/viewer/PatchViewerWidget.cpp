/*
 * Shows one patch in foldable sections of labels, swatches and plots. setSelectedPatch() is the
 * way in: it stores copies of the patch and the paper, lets initSubPages() choose the sections and
 * collect the measured conditions, and then fills in numbers and curves. When the user changes a
 * choice, only updateColorValues() runs, on the stored copies. Labels are found by names put
 * together from condition and row, so the form and the strings here must agree.
 */
#include "printer/viewer/PatchViewerWidget.h"

#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralRange.h"
#include "colour/ViewingIlluminant.h"
#include "desktop/Utilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/NumberText.h"
#include "records/TestChartInfo.h"
#include "ui_PatchViewerWidgetForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/ShownColors.h"

namespace {

// A condition added here needs its own blocks and labels in the form, because initSubPages() looks
// up widgets for each entry and uses them unchecked.
constexpr eIlluminationMode Conditions[] = {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2};
constexpr YKIlluminantType Illuminants[] = {YK_ILLUMINANT_D50, YK_ILLUMINANT_D65, YK_ILLUMINANT_A,   YK_ILLUMINANT_F1,
                                            YK_ILLUMINANT_F2,  YK_ILLUMINANT_F3,  YK_ILLUMINANT_F7,  YK_ILLUMINANT_F8,
                                            YK_ILLUMINANT_F9,  YK_ILLUMINANT_F10, YK_ILLUMINANT_F11, YK_ILLUMINANT_F12};
// updateTargetValues() writes this many rows, _label1Color to _label8Color, so the number is tied
// to the form.
constexpr int MostChannels = 8;

QString nameOf(eIlluminationMode condition) {
    // The enumerator's value becomes the digit, so 1 gives M1. The result is part of widget names
    // as well as the name of a curve.
    return QStringLiteral("M%1").arg(condition);
}

void paint(QWidget* swatch, const QColor& color) {
    // An invalid colour, as when a patch gives no L*a*b*, clears the style, so the swatch doesn't
    // keep the colour of the patch before.
    swatch->setStyleSheet(color.isValid() ? QStringLiteral("background-color: rgb( %1, %2, %3 );")
                                                .arg(color.red())
                                                .arg(color.green())
                                                .arg(color.blue())
                                          : QString());
}

} // namespace

PatchViewerWidget::PatchViewerWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::PatchViewerWidgetForm>()) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_patchViewerWidget"));
    ui->_chromaticityWidget->hideLumAndWhitePoint();
    ui->_chromaticityWidget->hideAllRadioButtons();
    ui->_spectralCurvePlot->plainBackground = Qt::transparent;
    ui->_spectralCurvePlot->initializeCurvePlot(eSpectralReflectance, true);

    // The illuminant travels as item data, which updateColorValues() reads back. D50 comes first
    // because initSubPages() returns to index 0 when there is no spectrum.
    for (const YKIlluminantType illuminant : Illuminants)
        ui->_cbCieIlluminants->addItem(ViewingIlluminant(illuminant).getName(), illuminant);
    ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
    const auto& densities = DensityOffsetTypes::getDensityOffsetTypeString();
    // updateDensities() casts the index of the entry back to the type, so the table must list the
    // types in the order of their values, from 0 and without gaps.
    ui->_cbDensityStandards->addItems(densities.values());
    // A stored name that the table doesn't know falls back to Status T.
    ui->_cbDensityStandards->setCurrentIndex(
        densities.key(settings->getSelectedDensityType(), DensityOffsetType_StatusT));

    // activated comes only from the user. When initSubPages() resets a choice in code, no update
    // starts while the sections are half set up.
    for (QComboBox* const choice :
         {ui->_cbLabLch, ui->_cbXYZxyY, ui->_cbCieIlluminants, ui->_cbCieObservers, ui->_cbDensityStandards})
        connect(choice, qOverload<int>(&QComboBox::activated), this, &PatchViewerWidget::updateColorValues);
    connect(ui->_cbDensityStandards, &QComboBox::textActivated, settings, &ChromaforgeSettings::setSelectedDensityType);
    // toggled also comes when initSubPages() unticks the box, so the settings follow that too.
    // clicked comes only from the user; after a change in code setSelectedPatch() updates the
    // numbers itself.
    connect(ui->_checkBoxMinusPaper, &QCheckBox::toggled, settings, &ChromaforgeSettings::setMinusPaper);
    connect(ui->_checkBoxMinusPaper, &QCheckBox::clicked, this, &PatchViewerWidget::updateColorValues);

    const std::pair<QPushButton*, QWidget*> sections[] = {
        {ui->_targetButton, ui->_targetWidget},        {ui->_sampleVisualizationButton, ui->_sampleVisualizationWidget},
        {ui->_reflectanceButton, ui->_spectralWidget}, {ui->_cieLabButton, ui->_cieLabWidget},
        {ui->_cieXYZButton, ui->_cieXYZWidget},        {ui->_densityButton, ui->_densityWidget},
    };
    for (const auto& [header, body] : sections)
        connect(header, &QPushButton::toggled, body, &QWidget::setVisible);
    keepColorsTrue(*this, [this] { updateColorValues(); });
}

PatchViewerWidget::~PatchViewerWidget() = default;

void PatchViewerWidget::setSelectedPatch(const YKCT::Patch& patch, TestChartInfo& chart) {
    _patch = patch;
    _paperPatch = {};
    Utilities::findPaperPatch(_paperPatch, chart.getTestChartPatches());
    // Taken from the stored copy and not from the argument, because updateColorValues() uses the
    // pointer long after this call has returned.
    _target = printedTarget(_patch, chart.colorSpace);
    // This must come before the updates: it fills _measurementConditions, over which they loop,
    // and settles the paper box. No target counts as 0 channels, which hides that section.
    initSubPages(_target ? _target->coordinates().size() : 0);
    if (_target)
        updateTargetValues(chart);
    updateColorValues();
    drawReflectanceCurves();

    const YKCT::PatchLocation& place = _patch.location();
    // Both texts go into one arg() call, so a sample name that contains something like %1 is shown
    // as it is and not filled in.
    ui->_sampleLabel->setText(tr("ID: %1    Name: %2")
                                  .arg(place.sampleID < 0 ? tr("N/A") : QString::number(place.sampleID),
                                       place.sampleName.isEmpty() ? tr("N/A") : place.sampleName));
    ui->_locationLabel->setVisible(place.page > 0); // a patch set has no places yet
    // Row and column count from 0 and are shown from 1, while the page is shown as stored: row 0,
    // column 4, page 1 reads 1, 5, 1.
    ui->_locationLabel->setText(
        tr("Row: %1    Column: %2    Page:%3").arg(place.row + 1).arg(place.column + 1).arg(place.page));
}

// --- What there is to show

bool PatchViewerWidget::has(YKColorSpace space) const {
    YKCT::MeasuredColorValue* reading = nullptr;
    return _patch.measuredColor(YKCT::ByMeasuredColorSpace(space), reading);
}

// A section that comes is unfolded; one that stays is as the user left it.
void PatchViewerWidget::showSection(const Section& section, bool isThere) {
    // isHidden() tells whether the header itself was hidden. isVisible() would also be false while
    // the whole widget is off screen, and the comparison would go wrong.
    if (isThere == !section.header->isHidden())
        return;
    section.header->setChecked(isThere);
    for (QWidget* const part : section.others + QList<QWidget*>{section.header, section.body})
        part->setVisible(isThere);
}

void PatchViewerWidget::initSubPages(int channels) {
    _measurementConditions.clear();
    // Becomes false as soon as one measured condition has no paper densities: with a patch
    // measured under M0 and M1 and a paper under M0 only, no paper can be subtracted at all.
    bool hasPaper = true;
    for (const eIlluminationMode condition : Conditions) {
        const bool isMeasured = _patch.mConditionList().contains(condition);
        if (isMeasured) {
            _measurementConditions += condition;
            hasPaper &= PatchValues::densitiesOf(_paperPatch, condition, DensityOffsetType_StatusT).has_value();
        }
        // These are the names in the form, _widgetXxz included, so a spelling can't be changed
        // here alone.
        for (const char* block : {"_widgetVisualSample", "_widgetLab", "_widgetXxz", "_widgetDensity"})
            findChild<QWidget*>(block + nameOf(condition))->setVisible(isMeasured);
    }

    const bool hasSpectrum = has(YK_SPECTRAL);
    // Hidden for charts that are only measured, and for targets outside 3 to 8 channels, for which
    // the rows aren't made.
    showSection({ui->_targetButton, ui->_targetWidget, {ui->_lineTarget}},
                ActiveWorkflow::type != WorkflowType_MeasureChart && channels >= 3 && channels <= MostChannels);
    showSection({ui->_sampleVisualizationButton, ui->_sampleVisualizationWidget, {ui->_lineSampleVisualization}},
                !_measurementConditions.isEmpty());
    showSection({ui->_reflectanceButton, ui->_spectralWidget, {ui->_lineReflectance}}, hasSpectrum);
    showSection({ui->_cieLabButton, ui->_cieLabWidget, {ui->_cbLabLch, ui->_lineLab}}, hasSpectrum || has(YK_LAB));
    showSection({ui->_cieXYZButton, ui->_cieXYZWidget, {ui->_cbXYZxyY, ui->_lineXYZ}}, hasSpectrum || has(YK_XYZ));
    showSection({ui->_densityButton, ui->_densityWidget, {ui->_lineDensity}}, hasSpectrum);

    // Values that weren't calculated from a spectrum don't follow these choices, so the boxes are
    // locked at their first entry.
    for (QComboBox* const choice : {ui->_cbCieIlluminants, ui->_cbCieObservers}) {
        choice->setEnabled(hasSpectrum);
        if (!hasSpectrum)
            choice->setCurrentIndex(0);
    }
    ui->_checkBoxMinusPaper->setEnabled(hasPaper);
    if (!hasPaper)
        ui->_checkBoxMinusPaper->setChecked(false);
}

// --- The numbers

void PatchViewerWidget::setRow(const QString& name, const QString& caption, const QString& value) {
    // A row is a pair of labels: for M1 and L, _labelM1L has the caption and _labelM1L_val the
    // number. Both must exist, as the result of findChild isn't checked.
    findChild<QLabel*>("_label" + name)->setText(caption);
    findChild<QLabel*>("_label" + name + "_val")->setText(value);
}

// Those of the patch before never stay.
void PatchViewerWidget::setRows(eIlluminationMode condition, const QStringList& rows, const QStringList& captions,
                                const std::optional<PatchValues::Triple>& values, int decimals) {
    // Captions and values are read by the index of the row, so captions must be as long as rows,
    // and rows no longer than a triple. Without values both labels are emptied.
    for (int i = 0; i < rows.size(); ++i)
        setRow(nameOf(condition) + rows[i], values ? captions[i] : QString(),
               values ? NumberText::fixed((*values)[i], decimals) : QString());
}

// Needs a target; setSelectedPatch() checks that before it calls.
void PatchViewerWidget::updateTargetValues(const TestChartInfo& chart) {
    const QVector<double>& values = _target->coordinates();
    const bool isRgb = values.size() == 3;
    ui->_targetButton->setText(isRgb ? tr("RGB") : values.size() == 4 ? tr("CMYK") : tr("%1 Color").arg(values.size()));
    QStringList names = isRgb ? QStringList{"R", "G", "B"} : QStringList{"C", "M", "Y", "K"};
    // Adds names for the inks beyond CMYK, counted from 1 in the chart. With six channels, ink 1
    // and ink 2 follow K; if they have no names they appear as 5 and 6.
    for (int ink = 1; names.size() < values.size(); ++ink) {
        const QString name = chart.getPlusNColor(ink).getName();
        names += name.isEmpty() ? QString::number(names.size() + 1) : name;
    }
    // Goes through all rows, used or not, so that a CMYK patch shown after one with six inks
    // leaves nothing in rows 5 and 6.
    for (int i = 0; i < MostChannels; ++i) {
        const bool isUsed = i < values.size();
        setRow(QStringLiteral("%1Color").arg(i + 1), isUsed ? names[i] + ':' : QString(),
               isUsed ? NumberText::fixed(values[i], 2) : QString());
    }
    ui->_widgetTarget2->setVisible(values.size() > 4);
}

void PatchViewerWidget::updateColorValues() {
    if (_target)
        paint(ui->_targetColorLabel, _target->displayRGB(-1));
    const bool showsLch = ui->_cbLabLch->currentIndex() == 1, showsxyY = ui->_cbXYZxyY->currentIndex() == 1;
    for (const eIlluminationMode condition : std::as_const(_measurementConditions)) {
        // The observer is the index itself, so the entries of that box must stand in the order of
        // the type's values.
        const PatchValues values = PatchValues::of(_patch, condition, ui->_cbCieIlluminants->currentData().toInt(),
                                                   ui->_cbCieObservers->currentIndex());
        paint(findChild<QWidget*>("_visualLabel" + nameOf(condition)), values.onScreen);
        // L*a*b* and LCh share three labels, named for L, a and b; only captions and numbers
        // change.
        setRows(condition, {"L", "a", "b"}, showsLch ? QStringList{"L:", "c:", "h:"} : QStringList{"L:", "a:", "b:"},
                showsLch ? values.lch : values.lab, 2);
        // In the xyY view the row called Z shows Y, since the triple holds x, y, Y in that order.
        setRows(condition, {"X", "Y", "Z"}, showsxyY ? QStringList{"x:", "y:", "Y:"} : QStringList{"X:", "Y:", "Z:"},
                showsxyY ? values.xyY : values.xyz, 3);
        updateDensities(condition);
    }
}

void PatchViewerWidget::updateDensities(eIlluminationMode condition) {
    const auto type = DensityOffsetType(ui->_cbDensityStandards->currentIndex());
    auto densities = PatchValues::densitiesOf(_patch, condition, type);
    const auto paper = PatchValues::densitiesOf(_paperPatch, condition, type);
    // Each density is reduced by that of the paper before it is rounded: 1.45 on a paper of 0.08
    // shows as 1.37. If either side is missing, nothing is subtracted.
    if (densities && paper && ui->_checkBoxMinusPaper->isChecked()) {
        densities->visual -= paper->visual;
        std::ranges::transform(densities->cmy, paper->cmy, densities->cmy.begin(), std::minus());
    }
    const QString caption = type == DensityOffsetType_Type1   ? tr("Type 1:")
                            : type == DensityOffsetType_Type2 ? tr("Type 2:")
                                                              : tr("Visual:");
    setRow(nameOf(condition) + "VISUAL", caption, densities ? NumberText::fixed(densities->visual, 2) : QString());
    // The rows are named for the filters and captioned with the inks, as a red filter measures
    // cyan. Types with a single density pass nothing, which empties the three rows.
    setRows(condition, {"RED", "GREEN", "BLUE"}, {"C:", "M:", "Y:"},
            densities && type < DensityOffsetType_Type1 ? std::optional(densities->cmy) : std::nullopt, 2);
}

// --- The plots

void PatchViewerWidget::drawReflectanceCurves() {
    ui->_spectralCurvePlot->clearCurves();
    for (const eIlluminationMode condition : std::as_const(_measurementConditions)) {
        // Spectrum and xyY don't depend on illuminant or observer, so fixed ones do here, and the
        // curves needn't be redrawn when the user changes those choices.
        PatchValues values = PatchValues::of(_patch, condition, YK_ILLUMINANT_D50, 0);
        // Only the first measured condition sets the point. This stands before the check of the
        // spectrum because a patch without one can still have xyY.
        if (values.xyY && condition == _measurementConditions.first())
            ui->_chromaticityWidget->setxy((*values.xyY)[0], (*values.xyY)[1], Qt::black);
        constexpr int Samples = 36;
        // addSpectralCurve() gets a bare pointer without a length, so the size has to be right
        // beforehand. From 380 to 730 nm in steps of 10 makes (730 - 380) / 10 + 1 = 36.
        if (values.spectrum.size() != Samples)
            continue;
        for (double& sample : values.spectrum) {
            // Samples below zero are drawn as zero. This changes the local values only, never the
            // patch.
            sample = std::max(sample, 0.0);
            // Starting from 1, a sample of 1.12 raises the limit to 1.12, and it stays there for
            // the patches that follow.
            _maxSpectralValue = std::max(_maxSpectralValue, sample);
        }
        ui->_spectralCurvePlot->setMaxSpectralValue(_maxSpectralValue);
        ui->_spectralCurvePlot->addSpectralCurve(values.spectrum.constData(), nameOf(condition));
    }
}

#include "moc_PatchViewerWidget.cpp"
