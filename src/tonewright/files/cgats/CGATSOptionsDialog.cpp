/*
 * Lets the user set up a custom CGATS export and keeps the options in step with the form. The
 * constructor first narrows the options to what the first patch was measured with, then fills the
 * boxes and ties each control to its option, so that the caller can read the public options member
 * afterwards. The density controls also write to the settings, where the table writer looks up the
 * density status. A chart without device values can get them here from a profile, which replaces
 * the chart's patches and colour space and then makes the ink fields available.
 */
#include "files/cgats/CGATSOptionsDialog.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "files/ProfileFileUtility.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/TestChartInfo.h"
#include "ui_CGATSOptionsForm.h"
#include "vocabulary/IlluminantTypes.h"

#include <QFileDialog>

using namespace YKCT;

namespace {

// Those that the lighting page offers too.
constexpr YKIlluminantType offeredIlluminants[] = {
    YK_ILLUMINANT_D50, YK_ILLUMINANT_D65, YK_ILLUMINANT_A,  YK_ILLUMINANT_F1,  YK_ILLUMINANT_F2,  YK_ILLUMINANT_F3,
    YK_ILLUMINANT_F7,  YK_ILLUMINANT_F8,  YK_ILLUMINANT_F9, YK_ILLUMINANT_F10, YK_ILLUMINANT_F11, YK_ILLUMINANT_F12};

// Tried from the top; the first space in which the patch has a target gives the label.
constexpr std::pair<YKColorSpace, const char*> targetNames[] = {{YK_RGB, "RGB"},       {YK_CMYK, "CMYK"},
                                                                {YK_5COLOR, "5Color"}, {YK_6COLOR, "6Color"},
                                                                {YK_7COLOR, "7Color"}, {YK_8COLOR, "8Color"}};

void enable(std::initializer_list<QWidget*> widgets, bool isEnabled) {
    for (QWidget* const widget : widgets)
        widget->setEnabled(isEnabled);
}

std::unique_ptr<ColorValue> deviceColourOf(const Patch& patch, const QString& profile) {
    // Both pointers start as null, so a patch without a print measurement, or one that has no
    // L*a*b* value, ends in an empty result. The caller takes that as failure.
    MeasuredColorValue* measurement = nullptr;
    LabColorValue lab;
    ColorValue* device = nullptr;
    if (patch.measuredColor(ByMeasuredColorSpace(ColorValue::printMeasurementColorSpaces()), measurement) &&
        measurement->convertToDefaultLab(lab))
        lab.convertWithProfile(profile, device);
    return std::unique_ptr<ColorValue>(device);
}

} // namespace

CGATSOptionsDialog::CGATSOptionsDialog(TestChartInfo& chart, const CGATSOptionsInfo& given, QWidget* parent)
    : QDialog(parent)
    , options(given)
    , _ui(std::make_unique<Ui::CGATSOptionsForm>())
    , _chartInfo(chart) {
    _ui->setupUi(this);
    // Whatever version the caller passed in, this form is about the custom one.
    options.selectedCGATSVersion = CGATSVersion_ChromaforgeCustom;
    // Has to come before applyOptions(), which sets the check boxes from the options: those for
    // L*a*b*, spectrum and density must be cleared by then if the patch can't supply them.
    offerWhatThePatchesHave();
    populateDataSetBox();
    applyOptions();
    // Comes after applyOptions(), so that the boxes being checked there doesn't write to the
    // settings; from here on, a change by the user does.
    populateDensityBox();
    populateIlluminantBox();

    connect(_ui->_buttonBox, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(_ui->_buttonBox, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(_ui->_generateTargetColorsButton, &QPushButton::clicked, this, [this] {
        const QString machines = ProfileFileUtility::getProfileBasePath(false);
        const bool isOwn = FileUtility::getInstance()->canWriteToFolder(machines); // else the user's are elsewhere
        const QString profile = QFileDialog::getOpenFileName(
            this, tr("Select Profile"), isOwn ? machines : ProfileFileUtility::getProfileBasePath(true),
            tr("Profiles (*.icc *.icm)"));
        // A cancelled file dialog gives an empty name, which neither changes the chart nor brings
        // up the warning.
        if (!profile.isEmpty() && !generateTargetColors(profile))
            MessageBox::warning(this, Customization::instance()->productName(),
                                tr("No target colors can be generated with this profile."));
    });
}

// Defined here because the unique_ptr needs the complete form class to delete it, and the header
// only declares that class.
CGATSOptionsDialog::~CGATSOptionsDialog() = default;

// --- Filling the form

void CGATSOptionsDialog::offerWhatThePatchesHave() {
    const QList<Patch>& patches = _chartInfo.getTestChartPatches();
    if (patches.isEmpty())
        return;
    // The first patch speaks for the whole chart. The writer still checks each patch when the file
    // is written.
    const auto has = [&](YKColorSpace space) {
        MeasuredColorValue* measurement = nullptr;
        return patches.first().measuredColor(ByMeasuredColorSpace(space), measurement);
    };
    const bool hasSpectrum = has(YK_SPECTRAL);
    // A spectrum counts as a source for the colorimetric values too, as these can be calculated
    // from it.
    const bool hasLab = hasSpectrum || has(YK_LAB);

    setTargetColorSpaceLabel();
    enable({_ui->_inkColorsCheckBox, _ui->lblColorSpace}, options.writeInkColorValues);
    _ui->_generateTargetColorsButton->setVisible(!options.writeInkColorValues);
    enable({_ui->_xyzCheckBox, _ui->_xyzLabel, _ui->_xyYCheckBox, _ui->_xyYLabel}, hasSpectrum || has(YK_XYZ));
    enable({_ui->_LabCheckBox, _ui->_LabLabel, _ui->_LchCheckBox, _ui->_LchLabel}, hasLab);
    enable({_ui->_spectrumCheckBox, _ui->_spectrumLabel, _ui->_cbCieIlluminants, _ui->_label_Illuminant,
            _ui->_cbCieObservers, _ui->_label_Observer, _ui->_label_Density, _ui->_densityCheckBox,
            _ui->_densityStandardsComboBox, _ui->_minusPaperCheckBox, _ui->_minusPaperLabel, _ui->_label_Range,
            _ui->_380To730RadioButton, _ui->_400To700RadioButton},
           hasSpectrum);

    // These only ever take a choice away: with XYZ values alone, writeLab turns false, but a false
    // one isn't turned on by data that happen to be there.
    options.writeLab &= hasLab;
    options.writeSpectrum &= hasSpectrum;
    options.writeDensity &= hasSpectrum;
}

void CGATSOptionsDialog::populateDataSetBox() {
    QComboBox* const box = _ui->_measurementConditionComboBox;
    box->addItem(tr("Save all available data sets"), int(IlluminationMode_Unset));
    IlluminationModeList conditions;
    _chartInfo.getAvailableMeasurementConditions(conditions);
    const QStringList names = conditions.toStringList(IllumStringFormat_Long);
    for (int i = 0; i < conditions.size(); ++i) {
        // Conditions outside M0 to M2 are listed but carry the value for all data sets, so
        // choosing one of them saves everything. The comparison relies on M0, M1 and M2 being
        // neighbours in the enumeration.
        const bool hasFileOfItsOwn = conditions[i] >= IlluminationMode_M0 && conditions[i] <= IlluminationMode_M2;
        box->addItem(names[i], int(hasFileOfItsOwn ? conditions[i] : IlluminationMode_Unset));
    }
    // findData() returns -1 for a condition that isn't listed, and the maximum turns that into
    // entry 0, which stands for all data sets.
    box->setCurrentIndex(std::max(box->findData(int(options.selectedMeasurementCondition)), 0));

    const auto take = [=, this] {
        options.selectedMeasurementCondition = eIlluminationMode(box->currentData().toInt());
    };
    // Reads the box back once, so that a condition the chart doesn't have is replaced in the
    // options as well and not just in the display.
    take();
    connect(box, qOverload<int>(&QComboBox::currentIndexChanged), this, take);
}

// Each control shows its choice, and changes it from then on.
void CGATSOptionsDialog::applyOptions() {
    const struct {
        // Refers to the member of options itself, which lives as long as the dialog; the table
        // ends with this method.
        bool& choice;
        QAbstractButton* yes;
        QAbstractButton* no = nullptr;
    } controls[] = {
        {options.writeSampleID, _ui->_idCheckBox},
        {options.writeSAMPLE_NAME, _ui->_nameCheckBox},
        {options.writeInkColorValues, _ui->_inkColorsCheckBox},
        {options.writeXYZ, _ui->_xyzCheckBox},
        {options.writexyY, _ui->_xyYCheckBox},
        {options.writeLab, _ui->_LabCheckBox},
        {options.writeLch, _ui->_LchCheckBox},
        {options.writeSpectrum, _ui->_spectrumCheckBox},
        {options.writeDensity, _ui->_densityCheckBox},
        {options.writeMinusPaper, _ui->_minusPaperCheckBox},
        {options.usePeriodSeparator, _ui->_periodRadioButton, _ui->_commaRadioButton},
        {options.use0_1Scale, _ui->_zeroToOneRadioButton, _ui->_zeroToHundredRadioButton},
        {options.use380_730Range, _ui->_380To730RadioButton, _ui->_400To700RadioButton},
    };
    for (const auto& control : controls) {
        // In a pair a false choice checks the other button, which by itself unchecks the first. A
        // lone check box has no such partner, so a false choice leaves it as the form made it.
        if (QAbstractButton* const button = control.choice ? control.yes : control.no)
            button->setChecked(true);
        // Listening to the first button of a pair is enough, since it is toggled whichever of the
        // two is clicked. The capture binds to the option and not to the entry of the table, which
        // is gone by the time of a click.
        connect(control.yes, &QAbstractButton::toggled, this, [&choice = control.choice](bool isOn) { choice = isOn; });
    }

    // The flag serves as the index: entry 0 is the patch's name, entry 1 its location code.
    _ui->_sampleNameComboBox->setCurrentIndex(options.writeSAMPLE_NAMELocationCode);
    connect(_ui->_sampleNameComboBox, qOverload<int>(&QComboBox::activated), this,
            [this](int entry) { options.writeSAMPLE_NAMELocationCode = entry != 0; });
    connect(_ui->_spectrumCheckBox, &QCheckBox::toggled, this,
            [this](bool isOn) { enable({_ui->_380To730RadioButton, _ui->_400To700RadioButton}, isOn); });
}

void CGATSOptionsDialog::populateDensityBox() {
    ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
    QComboBox* const box = _ui->_densityStandardsComboBox;
    box->addItems(DensityOffsetTypes::getDensityOffsetTypeString().values());
    // The status is kept in the settings and not in options, as the writer reads it from there.
    box->setCurrentText(settings->getSelectedDensityType());
    connect(box, &QComboBox::textActivated, this, [=](const QString& type) { settings->setSelectedDensityType(type); });
    connect(_ui->_densityCheckBox, &QCheckBox::toggled, this, [=](bool isOn) { settings->setIncludeDensity(isOn); });
    connect(_ui->_minusPaperCheckBox, &QCheckBox::toggled, this, [=](bool isOn) { settings->setMinusPaper(isOn); });
}

void CGATSOptionsDialog::populateIlluminantBox() {
    QComboBox* const box = _ui->_cbCieIlluminants;
    const auto names = IlluminantTypes::getStandardIlluminantTypeMap();
    for (const YKIlluminantType illuminant : offeredIlluminants)
        box->addItem(names[illuminant], illuminant);
    // The entries don't follow the numbering of the illuminants, so the value comes from the
    // item's data. The observer box below has no data: its index is itself the value, 0 for 2
    // degrees and 1 for 10.
    connect(box, qOverload<int>(&QComboBox::activated), this,
            [=, this](int entry) { options.illuminant = box->itemData(entry).toInt(); });
    connect(_ui->_cbCieObservers, qOverload<int>(&QComboBox::activated), this,
            [this](int entry) { options.observer = entry; });
}

void CGATSOptionsDialog::setTargetColorSpaceLabel() {
    const QList<Patch>& patches = _chartInfo.getTestChartPatches();
    if (patches.isEmpty())
        return;
    ColorValue* target = nullptr;
    const auto found = std::find_if(std::begin(targetNames), std::end(targetNames), [&](const auto& known) {
        return patches.first().targetColor(known.first, target);
    });
    _ui->lblColorSpace->setText(found == std::end(targetNames) ? "" : found->second);
}

// --- Targets from measurements

bool CGATSOptionsDialog::generateTargetColors(const QString& profile) {
    const OverrideCursor cursor(Qt::WaitCursor);
    const TestChartColorSpace space = ColorValue::getProfileColorSpace(profile);
    if (space == TestChartColorSpace_Unset)
        return Logger::general().fail(
            QStringLiteral("CGATSOptionsDialog::extractImageColors(): colorspace is undefined."));
    // Works on a copy, which replaces the chart's patches only after the last one was converted. A
    // failure halfway thus leaves the chart with its former targets and colour space.
    QList<Patch> patches = _chartInfo.getTestChartPatches();
    for (Patch& patch : patches) {
        auto target = deviceColourOf(patch, profile);
        if (!target)
            return Logger::general().fail(
                QStringLiteral("Failed to convert LAB values to profile color space. Profiler[ %1 ]").arg(profile));
        patch.clearTargets(); // of a profile that was tried before: files get a patch's first target
        patch.addTargetColor(target.release());
    }
    _chartInfo.getTestChartPatches() = patches;
    // Must change together with the patches, because the table writer uses it to read their device
    // values.
    _chartInfo.colorSpace = space;
    // Undoes the greying from offerWhatThePatchesHave(), as there are now inks to write.
    enable({_ui->_inkColorsCheckBox, _ui->lblColorSpace}, true);
    setTargetColorSpaceLabel();
    return true;
}
