/*
 * Moves a chart's patches out of and into a tab-delimited text file, with one options record
 * telling TabDelimitedFile what the columns hold. Loading reads the lines, settles the measurement
 * condition, builds the patches and only then touches the chart. Saving finds out from the first
 * patch what there is to write, and shows the dialog only if there is something to choose.
 */
#include "printer/charts/TabDelimitedFileDialog.h"
#include "ui_TabDelimitedFileForm.h"

#include "engine/CxfWrapper.h"
#include "files/MeasurementQuestions.h"
#include "foundation/OverrideCursor.h"
#include "records/DocumentChart.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"

TabDelimitedFileDialog::TabDelimitedFileDialog(TestChartInfo& chart, const TabDelimitedInfo& options, QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::TabDelimitedFileForm>())
    , _chart(chart)
    , _options(options) {
    ui->setupUi(this);
    ui->_inkColorSpaceComboBox->setCurrentIndex(options.inkColorSpace);
    connect(ui->_buttonBox, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(ui->_buttonBox, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

TabDelimitedFileDialog::~TabDelimitedFileDialog() = default;

TabDelimitedFileDialog::LoadResult
TabDelimitedFileDialog::loadTabDelimitedFile(const QString& path, const TestChartInfo& inksOf, bool askForCondition) {
    _options.inkColorSpace = inksOf.colorSpace;
    const auto lines = TabDelimitedFile::read(path, _options);
    if (!lines)
        return NotLoaded;
    const eIlluminationMode condition =
        askForCondition ? askMeasurementCondition() : _chart.selectedMeasurementCondition;
    const auto patches = TabDelimitedFile::patchesOf(*lines, _options, condition);
    if (!patches)
        return NotLoaded;

    // Both ways to fail lie above this line, so the chart is changed only once the whole file has
    // become patches.
    _chart.colorSpace = _options.inkColorSpace;
    takeDocumentChart(_chart, *patches, {}, ActiveWorkflow::type, WorkflowStep_Measurement);
    _chart.selectedMeasurementCondition = condition;
    // Rows of a location count from 0: a last patch in row 11 makes 12 rows. This relies on the
    // last patch of the list standing in the last row.
    _chart.setNumberRows(patches->last().location().row + 1);
    _chart.setNumberColumns(TabDelimitedFile::columnsFor(patches->size()));
    _chart.setPrintablePageCount(1);
    return Loaded;
}

bool TabDelimitedFileDialog::saveTabDelimitedFile(const QString& path, bool* isGivenUp) {
    const YKCT::PatchList_t& patches = _chart.getTestChartPatches();
    // The first patch speaks for all of them. For an empty list value(0) gives a default patch
    // instead of reading past the end.
    const YKCT::Patch first = patches.value(0);
    _options.inkValues = TabDelimitedFile::hasInkValues(first, _options.inkColorSpace);
    _options.lab = TabDelimitedFile::hasLab(first);
    _options.spectrum = TabDelimitedFile::hasSpectral(first);
    _options.light = _chart.selectedMeasurementCondition; // which the page shows

    // Without ink values beside them, Lab and spectrum are written as found and nobody is asked.
    if (_options.inkValues && (_options.lab || _options.spectrum)) {
        const auto offer = [](QCheckBox* box, QLabel* caption, bool available) {
            box->setChecked(available);
            box->setEnabled(available);
            caption->setEnabled(available);
        };
        offer(ui->_LabCheckBox, ui->_LabLabel, _options.lab);
        offer(ui->_spectrumCheckBox, ui->_spectrumLabel, _options.spectrum);
        const OverrideCursor notWaiting(Qt::ArrowCursor);
        if (CxfWrapper::runDialog(*this) != Accepted) {
            if (isGivenUp)
                *isGivenUp = true;
            return true;
        }
        // A box for values that the chart lacks was unchecked and disabled above, so it can't
        // bring them back here.
        _options.lab = ui->_LabCheckBox->isChecked();
        _options.spectrum = ui->_spectrumCheckBox->isChecked();
    }
    return TabDelimitedFile::write(path, patches, _options);
}
