// The chart as an attribute map, for documents.
#include "colour/IlluminationModes.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <algorithm>
#include <functional>

namespace {

// Documents of earlier releases
constexpr QLatin1String scanningModeKey{"MeasurementScanningMode"};
// Documents with this name are matched in instrument() before the list of offered instruments is
// searched.
constexpr QLatin1String formerNameOfSondor2{"Sondor 2nd Generation"};

// Of pages, rows, columns or patches. A damaged document may name any number; charts multiply these.
int toCount(const QString& text) {
    // Two counts at this limit multiply to 900,000,000, which still fits a 32-bit int; a third
    // factor of that size would not.
    constexpr int most = 30000;
    // "40000" becomes 30000 and "-5" becomes 0, so a count read from a document is neither
    // negative nor above the limit.
    return std::clamp(AttributeText::toInt(text), 0, most);
}

} // namespace

// How each attribute is written and read.
struct TestChartInfo::Attributes {
    // The document that an attribute is read from.
    struct Source {
        // A reference to the map that updateFromAttributeMap holds, good only while the read runs.
        // Through it a reader can look at other keys, such as the sum that belongs to a path.
        const AttributeMap& attributes;
        eWorkflowType type;
        eWorkflowStep step;
    };

    // Both directions of one attribute. The functions are kept in a table that all charts share,
    // so they must hold nothing of a particular chart; the chart comes in as an argument.
    struct Attribute {
        // Steps are compared by their numeric values, so this relies on the order in
        // eWorkflowStep.
        eWorkflowStep firstStep; // it is read there and in the steps after it, up to the measurement
        std::function<QString(const TestChartInfo&)> write;
        std::function<void(TestChartInfo&, const QString&, const Source&)> read;
    };

    // In the order of the keys: a document's unit is read before its paper format, whose name depends on it.
    static const QMap<QString, Attribute>& all();

    // --- A field, wherever the chart keeps it
    template<class Record, class Value>
    static auto& at(Record& chart, Value Chart::* field) {
        // The class in the member pointer picks the overload: fields of Chart are found in the
        // private _chart, those of TestChartOptions in the base class. As Record is deduced, a
        // const chart gives a const reference and the same helper serves writing and reading.
        return chart._chart.*field;
    }
    template<class Record, class Value>
    static auto& at(Record& chart, Value TestChartOptions::* field) {
        return chart.*field;
    }

    // --- Plain forms of a field
    template<class Field, class Write, class Read>
    static Attribute plain(eWorkflowStep firstStep, Field field, Write write, Read read) {
        // Field and converters are captured by copy, because these lambdas stay in the static
        // table long after this call has returned. Reading assigns the field directly and bypasses
        // the chart's setters.
        return {firstStep, [=](const TestChartInfo& chart) { return write(at(chart, field)); },
                [=](TestChartInfo& chart, const QString& text, const Source&) { at(chart, field) = read(text); }};
    }
    static QString same(const QString& text) { return text; }
    template<class Field>
    static Attribute text(eWorkflowStep firstStep, Field field) {
        return plain(firstStep, field, same, same);
    }
    template<class Field>
    static Attribute mendedText(eWorkflowStep firstStep, Field field) {
        // Only reading mends the text; writing hands it out as the chart has it.
        return plain(firstStep, field, same, AttributeText::mended);
    }
    template<class Field>
    static Attribute decimal(eWorkflowStep firstStep, Field field) {
        // No limits are applied to the number here; count() is the form for numbers that must stay
        // within a range.
        return plain(firstStep, field, [](int number) { return QString::number(number); }, AttributeText::toInt);
    }
    template<class Field>
    static Attribute count(eWorkflowStep firstStep, Field field) {
        return plain(firstStep, field, [](int number) { return QString::number(number); }, toCount);
    }
    template<class Field>
    static Attribute fixed(eWorkflowStep firstStep, Field field) {
        // Used for lengths. The field is taken as it is kept, in millimetres, without fromMm() or
        // toMm(): a margin of 25.4 mm is written as 25.4 even when the chart's unit is the inch.
        return plain(firstStep, field, AttributeText::fixed2, AttributeText::toNumber);
    }
    template<class Field>
    static Attribute general(eWorkflowStep firstStep, Field field) {
        return plain(firstStep, field, AttributeText::general, AttributeText::toNumber);
    }
    template<class Field>
    static Attribute flag(eWorkflowStep firstStep, Field field) {
        return plain(firstStep, field, AttributeText::flag, AttributeText::toFlag);
    }
    // By its name in the table that the function answers.
    template<class Field, class Names>
    static Attribute name(eWorkflowStep firstStep, Field field, Names names) {
        // The function is kept rather than its table, and is called again at each conversion.
        // Writing looks up the name of a value, reading the value of a name.
        return plain(
            firstStep, field, [=](auto value) { return names().value(value); },
            [=](const QString& text) { return AttributeText::named(names(), text); });
    }

    // --- What has rules of its own
    static Attribute paperFormat();
    static Attribute instrument();
    static Attribute measurementMode();
    static Attribute inkLimit();
    static Attribute condition();
    // The two pointers differ in kind: size is a method that counts what the chart has now,
    // expected a field that receives what a document announces.
    static Attribute groupSize(int (TestChartInfo::*size)() const, int YKCT::PatchCollection::Counts::* expected);
    static Attribute extraInk(int ink);
    static Attribute rowsPerPage();
    static Attribute layoutMode();
    static Attribute printedTitle();

    // --- Files. Earlier documents have no sum, whatever the chart knew before.
    static Attribute optimizeProfilePath();
    static Attribute imagePath();
    static Attribute linearization();
    // For sums. The attribute with the path or name fetches the sum itself through Source, so
    // reading does nothing here. A sum whose path is absent from the document is therefore
    // ignored.
    template<class Write>
    static Attribute withTheOneBefore(Write write) {
        return {WorkflowStep_PatchSet, write, [](TestChartInfo&, const QString&, const Source&) {}};
    }
};

const QMap<QString, TestChartInfo::Attributes::Attribute>& TestChartInfo::Attributes::all() {
    constexpr eWorkflowStep patchSet = WorkflowStep_PatchSet;
    constexpr eWorkflowStep testChart = WorkflowStep_TestChart;
    constexpr eWorkflowStep measurement = WorkflowStep_Measurement;
    using Counts = YKCT::PatchCollection::Counts;

    // Built once, at the first call, and then shared. QMap sorts by key, so the order of these
    // lines has no effect and renaming a key can change what is read first. DimensionUnit must go
    // on sorting before PaperFormat. Capitals sort before small letters, so numberCorePatches
    // comes after UsePatchSettingDefaults.
    static const QMap<QString, Attribute> attributes{
        {TITLE_STRING, mendedText(patchSet, &Chart::title)},
        {PAPER_FORMAT, paperFormat()},
        {PAPER_ORIENTATION, name(testChart, &Chart::orientation, PaperOrientations::paperOrientationString)},
        {MEASUREMENT_DEVICE, instrument()},
        {MEASUREMENT_DEVICE_SERIAL_NUMBER, decimal(testChart, &Chart::deviceSerialNumber)},
        {MEASUREMENT_PER_PATCH, decimal(measurement, &TestChartOptions::measurementPerPatch)},
        {MEASUREMENT_MODE, measurementMode()},
        {LOW_TEST_CHART_RESOLUTION, flag(measurement, &TestChartOptions::lowTestChartResolution)},
        {TESTCHART_TYPE, name(patchSet, &Chart::type, TestChartTypes::TestChartTypeString)},
        {DIMENSION_UNIT, name(testChart, &Chart::unit, DimensionUnits::getDimensionUnits)},
        {COLORSPACE, name(patchSet, &TestChartOptions::colorSpace, TestChartColorSpaces::colorSpaces)},
        {INK_LIMIT, inkLimit()},
        {PRINT_MARGIN_TOP, fixed(testChart, &Chart::marginTop)},
        {PRINT_MARGIN_BOTTOM, fixed(testChart, &Chart::marginBottom)},
        {PRINT_MARGIN_LEFT, fixed(testChart, &Chart::marginLeft)},
        {PRINT_MARGIN_RIGHT, fixed(testChart, &Chart::marginRight)},
        {HEADER_EDGE_SIZE_PERCENT, decimal(testChart, &Chart::headerEdgePercent)},
        {PATCH_SIZE_WIDTH_PERCENT, general(testChart, &Chart::patchWidthPercent)},
        {PATCH_SIZE_HEIGHT_PERCENT, general(testChart, &Chart::patchHeightPercent)},
        {PATCH_SIZE_WIDTH_VALUE, fixed(testChart, &Chart::patchWidth)},
        {PATCH_SIZE_HEIGHT_VALUE, fixed(testChart, &Chart::patchHeight)},
        {USE_PATCH_SETTING_DEFAULTS, flag(testChart, &TestChartOptions::usePatchSettingDefaults)},
        {USE_LEGACY_TEST_CHART, flag(testChart, &TestChartOptions::useLegacyTestChart)},
        {DARK_LIGHT_RATIO, decimal(patchSet, &TestChartOptions::darkLightRatio)},
        {PAGE_WIDTH, fixed(testChart, &Chart::pageWidth)},
        {PAGE_HEIGHT, fixed(testChart, &Chart::pageHeight)},
        {NUMBER_PATCH_PAGES, count(testChart, &Chart::pages)},
        {NUMBER_PATCH_ROWS, count(testChart, &Chart::rows)},
        {NUMBER_PATCH_COLUMNS, count(testChart, &Chart::columns)},
        {LOCK_WRITE_PROTECTION, flag(patchSet, &Chart::writeProtectionLocked)},
        {WRITE_PROTECTED, flag(patchSet, &Chart::writeProtected)},
        {BAR_CODE_ENABLED, flag(testChart, &Chart::barCode)},
        {FEEDRA_TIGHT_MARGIN_ENABLED, flag(testChart, &Chart::tightMargins)},
        {SCRAMBLE_PATCHES, flag(patchSet, &Chart::scramblePatches)},
        {OPTIMIZE_PROFILE, optimizeProfilePath()},
        {OPTIMIZE_PROFILE_SUM,
         withTheOneBefore([](const TestChartInfo& chart) { return chart._chart.optimizeProfile.sum(); })},
        {IMAGE_PATH, imagePath()},
        {IMAGE_SUM, withTheOneBefore([](const TestChartInfo& chart) { return chart.image.sum(); })},
        {COLOR_CORRECTION_PATCH_COUNT,
         name(patchSet, &Chart::correctionSize, SpotColorCorrectionSizes::spotColorCorrectionSizeString)},
        {NUMBER_CORE_PATCHES, groupSize(&TestChartInfo::getNumberOfCorePatches, &Counts::core)},
        {NUMBER_IMAGE_EXTRACT_PATCHES, groupSize(&TestChartInfo::getNumberImageExtractPatches, &Counts::image)},
        {NUMBER_SPOT_EXTRACT_PATCHES, groupSize(&TestChartInfo::getNumberOfSpotColorPatches, &Counts::spot)},
        {LINEAR_STEP_COUNT, count(patchSet, &Chart::linearSteps)},
        {LINEAR_MEASUREMENTS, linearization()},
        {LINEAR_MEASUREMENTS_SUM, withTheOneBefore(&TestChartInfo::getLinearMeasurementsSum)},
        {PLUS_1_COLOR, extraInk(1)},
        {PLUS_2_COLOR, extraInk(2)},
        {PLUS_3_COLOR, extraInk(3)},
        {PLUS_4_COLOR, extraInk(4)},
        {PRINTER_TYPE, name(measurement, &TestChartOptions::printerType, PrinterTypes::getPrinterTypeMap)},
        {PAPER_TYPE, name(measurement, &TestChartOptions::paperType, PrinterTypes::getPaperTypeMap)},
        {PRINTER_NAME, text(measurement, &TestChartOptions::printerName)},
        {PAPER, text(measurement, &TestChartOptions::paper)},
        {SELECTED_MEASUREMENT_CONDITION, condition()},
        {ROWS_PER_PAGE, rowsPerPage()},
        {ON_PAPER, flag(testChart, &Chart::isOnPaper)},
        {LAYOUT_MODE, layoutMode()},
        {PRINTED_TITLE, printedTitle()},
    };
    return attributes;
}

// Paper has other names in inches.
TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::paperFormat() {
    // The table is chosen when an attribute is converted, not when the attribute map is built,
    // since the unit belongs to the chart at hand. In reading, that is the document's unit if it
    // names one, otherwise the one the chart had.
    const auto names = [](const TestChartInfo& chart) {
        return PaperFormats::getPaperFormatString(chart._chart.unit != DimensionUnit_Inch);
    };
    return {WorkflowStep_TestChart,
            [=](const TestChartInfo& chart) { return names(chart).value(chart._chart.paperFormat); },
            [=](TestChartInfo& chart, const QString& text, const Source&) {
                chart._chart.paperFormat = AttributeText::named(names(chart), text);
                // This flag has no attribute of its own and is derived here: a custom format uses
                // the page width and height of the chart, every other one its default dimensions.
                chart._chart.defaultPageDimensions = chart._chart.paperFormat != PaperFormat_Custom;
            }};
}

// Only an instrument that the workflow offers is taken.
TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::instrument() {
    return {WorkflowStep_TestChart, &TestChartInfo::measurementDeviceString,
            [](TestChartInfo& chart, const QString& text, const Source& source) {
                // Compared first, as this name is translated to the instrument directly and does
                // not go through the lookup below.
                if (text == formerNameOfSondor2)
                    return chart.setMeasurementDevice(MeasurementDevice_Sondor2);
                // The document has the English wording. It goes through tr() so that the lookup is
                // made with the wording of the running language; other names are looked up as they
                // stand.
                const bool isCompatibilityMode = text == QLatin1String("Gantrel (Compatibility Mode)");
                const MeasurementDeviceMap_t offered = MeasurementDevices::getMeasurementDevicesForPrinter(source.type);
                chart.setMeasurementDevice(
                    AttributeText::named(offered, isCompatibilityMode ? tr("Gantrel (Compatibility Mode)") : text));
            }};
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::measurementMode() {
    return {
        WorkflowStep_TestChart,
        [](const TestChartInfo& chart) { return MeasurementModes::getMeasurementModes().value(chart.measurementMode); },
        [](TestChartInfo& chart, const QString& text, const Source& source) {
            // Only the presence of the old key counts, its value isn't read. In the measurement
            // step the mode is then guessed from a word in the text, in upper or lower case; Strip
            // is tried before Spot.
            if (source.step == WorkflowStep_Measurement && source.attributes.contains(scanningModeKey)) {
                if (text.contains(QLatin1String("Strip"), Qt::CaseInsensitive))
                    chart.measurementMode = MeasurementMode_SingleScan;
                else if (text.contains(QLatin1String("Spot"), Qt::CaseInsensitive))
                    chart.measurementMode = MeasurementMode_SingleSpot;
                // A text with neither word leaves the chart's mode as it was, unlike the lookup
                // below, which always assigns one.
                return;
            }
            // A reverse lookup from name to mode. An unknown name gives SingleScan, not the
            // DualScan that a new chart starts with.
            chart.measurementMode = MeasurementModes::getMeasurementModes().key(text, MeasurementMode_SingleScan);
        }};
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::inkLimit() {
    // The minimum is applied in reading only: "120" becomes 140, "300" stays 300. The field is set
    // directly, without setInkLimit().
    return plain(
        WorkflowStep_PatchSet, &Chart::inkLimit, [](int limit) { return QString::number(limit); },
        [](const QString& text) { return std::max(AttributeText::toInt(text), MinimumInkLimit); });
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::condition() {
    return plain(
        WorkflowStep_Measurement, &TestChartOptions::selectedMeasurementCondition,
        [](eIlluminationMode mode) { return IlluminationModes::getIlluminationString(mode, IllumStringFormat_Stored); },
        [](const QString& text) {
            // Writing uses the stored form, reading searches the text for the short one, so a
            // stored form must contain its short form to be recognised. The first of the three
            // that is found wins.
            for (const eIlluminationMode mode : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}) {
                if (text.contains(IlluminationModes::getIlluminationString(mode, IllumStringFormat_Short)))
                    return mode;
            }
            // Any other text clears the selection instead of keeping the one the chart had.
            return IlluminationMode_Unset;
        });
}

// What is read are the sizes that the document's patches are cut into.
TestChartInfo::Attributes::Attribute
TestChartInfo::Attributes::groupSize(int (TestChartInfo::*size)() const,
                                     int YKCT::PatchCollection::Counts::* expected) {
    // The two directions don't mirror each other. Writing counts the group as it is now; reading
    // only notes the expected size in _patchCollection and touches no patches.
    return {WorkflowStep_PatchSet, [=](const TestChartInfo& chart) { return QString::number((chart.*size)()); },
            [=](TestChartInfo& chart, const QString& text, const Source&) {
                chart._patchCollection.expectedCounts().*expected = toCount(text);
            }};
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::extraInk(int ink) {
    // The ink number, 1 to 4, is captured so that one function serves four keys. Reading changes
    // the PlusNColorInfo that the chart holds at that moment, as setPlusNColor() does.
    return {WorkflowStep_PatchSet,
            [ink](const TestChartInfo& chart) { return buildPlusNAttributeString(chart.getPlusNColor(ink)); },
            [ink](TestChartInfo& chart, const QString& text, const Source&) {
                chart.setPlusNColor(ink, parsePlusNAttributeString(text));
            }};
}

// Empty for a chart whose pages are alike.
TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::rowsPerPage() {
    return {WorkflowStep_TestChart,
            [](const TestChartInfo& chart) {
                // Pages with 12, 12 and 7 rows give "12 12 7".
                QStringList rows;
                for (const int count : chart.rowsPerPage)
                    rows += QString::number(count);
                return rows.join(' ');
            },
            [](TestChartInfo& chart, const QString& text, const Source&) {
                // Rows of the chart before must go first, since the loop only appends. Skipping
                // empty parts matters for an empty text: split() would otherwise give one empty
                // part, and a chart with like pages would get an entry.
                chart.rowsPerPage.clear();
                for (const QString& rows : text.split(' ', Qt::SkipEmptyParts))
                    chart.rowsPerPage += toCount(rows);
            }};
}

// A chart that isn't on paper yet follows its mode and has no printed title.
TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::layoutMode() {
    Attribute attribute = name(WorkflowStep_TestChart, &Chart::layoutMode, MeasurementModes::getMeasurementModes);
    // Replaces the writer that name() made; its reader stays and sets the field. Off paper,
    // getLayoutMode() answers the measuring mode, so a layout mode left from before doesn't get
    // into the document.
    attribute.write = [](const TestChartInfo& chart) {
        return MeasurementModes::getMeasurementModes().value(chart.getLayoutMode());
    };
    return attribute;
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::printedTitle() {
    Attribute attribute = mendedText(WorkflowStep_TestChart, &Chart::printedTitle);
    // Takes the field and not getPrintedTitle(), which falls back on the title. A chart on paper
    // without a printed title thus writes an empty text and still follows its title when read
    // again.
    attribute.write = [](const TestChartInfo& chart) {
        return chart.isOnPaper() ? chart._chart.printedTitle : QString();
    };
    return attribute;
}

// The one that the user has chosen stays where a document names none, or one that isn't there.
TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::optimizeProfilePath() {
    return {WorkflowStep_PatchSet, &TestChartInfo::getOptimizeProfile,
            [](TestChartInfo& chart, const QString& path, const Source& source) {
                // A document without a sum gives an empty one here, so the sum of the former
                // profile isn't carried over to the new path.
                RememberedFile named(AttributeText::mended(path), source.attributes.value(OPTIMIZE_PROFILE_SUM));
                constexpr auto missing = RememberedFile::State::Missing;
                // A profile that is found replaces the chart's. A missing one does so only if the
                // chart's own is missing too; then the document's name is at least kept. The
                // chart's file is looked for only in that second case.
                if (!path.isEmpty() && (named.look() != missing || chart.lookAtOptimizeProfile() == missing))
                    chart._chart.optimizeProfile = named;
            }};
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::imagePath() {
    return {WorkflowStep_PatchSet, [](const TestChartInfo& chart) { return chart.image.path(); },
            [](TestChartInfo& chart, const QString& path, const Source& source) {
                // Unlike the profile, the image is replaced without looking for the file, and an
                // empty path clears it.
                chart.image = RememberedFile(path, source.attributes.value(IMAGE_SUM));
            }};
}

TestChartInfo::Attributes::Attribute TestChartInfo::Attributes::linearization() {
    return {WorkflowStep_PatchSet, &TestChartInfo::getLinearMeasurementsFileName,
            [](TestChartInfo& chart, const QString& name, const Source& source) {
                // Name and sum are set together, so that a new name never stays beside an old sum.
                chart.setLinearMeasurements(name, source.attributes.value(LINEAR_MEASUREMENTS_SUM));
            }};
}

AttributeMap TestChartInfo::getAttributeMap() const {
    AttributeMap texts;
    const auto& attributes = Attributes::all();
    // Every attribute is written whatever the step, with an empty text where there is nothing to
    // say. The steps matter in reading only.
    for (auto attribute = attributes.cbegin(); attribute != attributes.cend(); ++attribute)
        texts.insert(attribute.key(), attribute->write(*this));
    return texts;
}

void TestChartInfo::updateFromAttributeMap(AttributeMap texts, eWorkflowType type, eWorkflowStep step) {
    // Marks the time in which the fields are filled one by one and may not fit each other yet.
    _updatingFromAttributes = true;
    // Cleared at every step, so protection from the former chart doesn't outlast a document that
    // says nothing of it.
    _chart.writeProtectionLocked = false;
    _chart.writeProtected = false;
    // Cleared before reading because the patch set step doesn't read OnPaper: new patches make a
    // chart that isn't on paper. Steps after the measurement leave it alone.
    if (step <= WorkflowStep_Measurement)
        _chart.isOnPaper = false;
    const auto& attributes = Attributes::all();
    for (auto attribute = attributes.cbegin(); attribute != attributes.cend(); ++attribute) {
        // A key that the document lacks leaves its field as it was; nothing is set back to a
        // default here.
        const auto text = texts.constFind(attribute.key());
        if (text != texts.cend() && step >= attribute->firstStep && step <= WorkflowStep_Measurement)
            attribute->read(*this, *text, {texts, type, step});
    }
    // A chart of the time when nobody noted it
    if (step >= WorkflowStep_TestChart && step <= WorkflowStep_Measurement && !texts.contains(ON_PAPER) &&
        toCount(texts.value(NUMBER_PATCH_ROWS)) > 0) {
        // Must come before putOnPaper(). The chart is still off paper here, so getLayoutMode()
        // answers the measuring mode just read; once on paper it would answer the old layout mode.
        // Rows above 0 in the document are the sign that a grid had been made.
        noteLayoutMode();
        putOnPaper();
    }
    _updatingFromAttributes = false;
}
