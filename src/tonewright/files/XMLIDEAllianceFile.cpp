/*
 * Writes measured patches and their references as one XML report. saveFile finds the reference of
 * each measured patch by its CMYK target and makes a Pair of two Readings, which hold all colours,
 * names and types as the report needs them. document() then writes the whole text into memory,
 * section by section, and the file is replaced last. A pair's position in the list numbers both
 * its entries, which is how a sample points to its reference. Whatever goes wrong on the way calls
 * refuse(), whose exception ends in saveFile before the file is touched.
 */
#include "files/XMLIDEAllianceFile.h"

#include "colour/CmykTargetIndex.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/IDEAllianceOptionsInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"

#include <QXmlStreamWriter>

#include <algorithm>
#include <cmath>

using YKCT::Patch;

namespace {

using Attributes = QList<std::pair<const char*, QString>>;

// The one measurement condition has this Id, and references and samples name it, so all three
// places must use the same text.
constexpr QLatin1String ConditionId{"MeasurementCondition.2257"};
constexpr QLatin1String ReportNamespace{"urn:tonewright:QualityReport"};
constexpr QLatin1String ExtensionNamespace{"urn:tonewright:QualityReportExtension"};

// An element that is open for as long as this lives.
class Element {
public:
    // Attributes have to follow the start tag directly, before any child or text, so they are all
    // handed over here. A named Element stays open to the end of its block; an unnamed one is
    // closed by the end of its statement.
    Element(QXmlStreamWriter& xml, const char* name, const Attributes& attributes = {})
        : _xml(xml) {
        xml.writeStartElement(QLatin1String(name));
        for (const auto& [key, value] : attributes)
            xml.writeAttribute(QLatin1String(key), value);
    }
    // writeEndElement() closes whichever element was opened last. That is the right one as long as
    // Elements end in the reverse order of their making, as local objects do; a copy would close
    // one too many.
    ~Element() { _xml.writeEndElement(); }
    Q_DISABLE_COPY_MOVE(Element)

private:
    QXmlStreamWriter& _xml;
};

// Being noreturn, it lets callers go on as if the condition they checked holds.
[[noreturn]] void refuse(const char* reason) {
    throw Exception(Exception::Failure, QStringLiteral("XMLIDEAllianceFile::saveFile() : ") + reason);
}

// Fixed decimals without exponents: 100, 0, 0, 0 with a comma and two decimals become
// "100.00,0.00,0.00,0.00", the form in which Reading looks up its names.
QString joined(const QVector<double>& values, char separator, int decimals) {
    QStringList texts;
    for (const double value : values)
        texts += QString::number(value, 'f', decimals);
    return texts.join(separator);
}

// The number of measured patches is all that tells the wedges apart. Any other number gives an
// empty map, and the names are then made from the inks.
QMap<QString, QString> namesOfWedge(int patchCount) {
    switch (patchCount) {
    case 54:
        return ControlWedgeTypes::getIDEAlliance2009();
    case 300:
        return ControlWedgeTypes::getP2P();
    case 1617:
        return ControlWedgeTypes::getIT8_7_4();
    case 1650:
        return ControlWedgeTypes::getIDEAllianceTC2011();
    default:
        return {};
    }
}

// What the document says of one patch.
struct Reading {
    Reading(const Patch& patch, eIlluminationMode condition, const QMap<QString, QString>& names) {
        readColor(patch, condition);
        const YKCT::Cmyk cmyk = YKCT::cmykTarget(patch).value(); // or the patch would not have been matched
        const QVector<double> inks(cmyk.begin(), cmyk.end());
        // The table's entries and the generated texts have the same form, a name, a comma and a
        // type, so both are cut apart in the same way.
        const QString text = names.value(joined(inks, ',', 2), XMLIDEAllianceFile::generateTypeNameString(inks));
        name = text.section(',', 0, 0);
        type = text.section(',', 1, 1);
        // A solid counts as 100, and a tint takes its largest ink without decimals: 49.8 gives 49.
        // Other types, such as substrate and overprint, get 0.
        tint = QString::number(type.contains("Solid") ? 100 : type.contains("Tint") ? int(std::ranges::max(cmyk)) : 0);
    }

    void readColor(const Patch& patch, eIlluminationMode condition) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        YKCT::ColorValue* value = nullptr;
        YKCT::SpectralColorValue* samples = nullptr;
        // Without a measurement under this condition both lookups below are skipped, samples stays
        // null and the patch is refused.
        const bool isMeasured = patch.measuredColor(condition, measurement);
        if (isMeasured && measurement->colorValue(YK_SPECTRAL, value) && value->toSpectral(samples))
            // With two decimals a dark colour calculated from them would be another one.
            spectrum = {{"SpectrumStart", QString::number(samples->range().first, 'f', 1)},
                        {"SpectrumEnd", QString::number(samples->range().last, 'f', 1)},
                        {"Spectrum", joined(samples->coordinates(), ' ', 5)}};
        YKCT::LabColorValue converted;
        // A measured Lab value goes before one calculated from the spectrum. The calculation uses
        // D50, the illuminant that writeConditions declares.
        if (isMeasured && measurement->colorValue(YK_LAB, value))
            lab = value->coordinates();
        else if (!samples)
            refuse("did not find spectrals or labs.");
        else if (samples->convertTo(converted, YK_ILLUMINANT_D50, 0))
            lab = converted.coordinates();
        else
            refuse("error converting to Lab");
        // color() reads three coordinates without looking at the size.
        if (lab.size() != 3)
            refuse("coordinates.size() != 3");
    }

    // Six significant digits, the default of QString::number(): 52.123456 is written as 52.1235.
    // DeltaE is calculated from the unrounded values.
    Attributes color() const {
        return {{"L", QString::number(lab[0])}, {"a", QString::number(lab[1])}, {"b", QString::number(lab[2])}};
    }

    QVector<double> lab;
    // Stays empty without spectral values, and the element then has no spectrum attributes at all.
    Attributes spectrum;
    QString name, type, tint;
};

// Each side is read under its own condition, the reference's or the measurement's.
struct Pair {
    Reading reference, sample;
};

void writeContext(QXmlStreamWriter& xml, const IDEAllianceOptionsInfo& job, const QString& instrument) {
    const Element context(xml, "Context");
    {
        const Element information(xml, "JobInformation");
        // Without a name this Element ends with the statement. Given a name, it would stay open
        // and take in the elements that follow.
        Element(xml, "PrintedBy",
                {{"CompanyName", job.companyName}, {"Printer", job.companyName}, {"Location", job.location}});
        Element(xml, "PrintedFor", {{"CompanyName", job.client}, {"Brand", job.brand}});
        xml.writeTextElement("JobDescription", job.description);
        xml.writeTextElement("ItemDescription", "-");
    }
    Element(
        xml, "ProductionInformation",
        {{"Lot", "-"}, {"RunLength", "-"}, {"ItemsPerMeter", "-"}, {"TotalRollsOrSheets", "-"}, {"PrintMethod", "-"}});
    {
        const Element information(
            xml, "MeasurementInformation",
            {{"PrintedOn", job.printedOn}, {"MeasuredOn", ""}, {"Sheet", "-"}, {"Panel", "-"}, {"Roll", "-"}});
        Element(xml, "MeasurementDevice", {{"Model", instrument}});
    }
    // Both stay open to the end of the function, where the transaction closes before the context
    // around it.
    const Element transaction(xml, "Transaction");
    Element(xml, "TransactionInfo", {{"Identifier", "ST0"}});
}

void writeConditions(QXmlStreamWriter& xml, const std::vector<Pair>& pairs, const QString& substrate,
                     eIlluminationMode condition) {
    const Element conditions(xml, "Conditions");
    {
        const Element list(xml, "MeasurementConditions");
        Element(xml, "MeasurementCondition",
                {{"Id", ConditionId},
                 {"Illuminant", "D50"},
                 {"Observer", "TwoDeg"},
                 {"UVFilter", condition == IlluminationMode_M2 ? "true" : "false"},
                 {"DensityType", "-"},
                 {"SpectralPolFilter", "false"},
                 {"DensityPolFilter", "false"},
                 {"Backing", "-"}});
    }
    {
        const Element list(xml, "References");
        // Numbered as in writeSamples. A reference that several measured patches match is written
        // once for each of them, which keeps the numbers in step.
        for (size_t i = 0; i < pairs.size(); ++i) {
            const Reading& its = pairs[i].reference;
            const Attributes ids{{"Id", QStringLiteral("Reference.%1").arg(i)},
                                 {"MeasurementConditionId", ConditionId}};
            const Attributes kind{{"Name", its.name}, {"ToleranceId", ""},   {"Tint", its.tint},
                                  {"Type", its.type}, {"DotValue", ""},      {"Density", ""},
                                  {"Channel", ""},    {"Filter", "unknown"}, {"Band", "unknown"}};
            Element(xml, "Reference", ids + its.color() + kind + its.spectrum);
        }
    }
    const Element list(xml, "Substrates");
    Element(xml, "Substrate", {{"Id", "Substrate"}, {"Name", substrate}});
}

void writeSamples(QXmlStreamWriter& xml, const std::vector<Pair>& pairs) {
    const Element measured(xml, "Measured");
    const Element list(xml, "Samples");
    for (size_t i = 0; i < pairs.size(); ++i) {
        const Reading& its = pairs[i].sample;
        double deltaE = 0;
        // The exception may leave elements open. Unwinding closes them in a text that is then
        // thrown away.
        if (!YKCT::LabColorValue::getDeltaEAB(pairs[i].reference.lab, its.lab, deltaE))
            refuse("error calculating DeltaE");
        const Attributes ids{{"Id", QStringLiteral("Sample.%1").arg(i)},
                             {"MeasurementConditionId", ConditionId},
                             {"ReferenceId", QStringLiteral("Reference.%1").arg(i)}};
        const Attributes density{{"Density", ""}, {"ColorbarIndex", ""}};
        const Attributes kind{{"Tint", its.tint},
                              {"Type", its.type},
                              {"Name", its.name},
                              {"DeltaE", QString::number(deltaE)},
                              {"DotValue", ""}};
        Element(xml, "Sample", ids + its.color() + density + its.spectrum + kind);
    }
}

// The schema wants it; nothing of it is measured.
void writeEvaluation(QXmlStreamWriter& xml) {
    const Element evaluation(xml, "Evaluation");
    const Element scoring(xml, "Scoring");
    const Element families(xml, "Families");
    {
        const Element family(xml, "Family", {{"Name", "Reg"}});
        // An empty element closes itself, so it needs no Element, and the end tag written next is
        // that of the family.
        xml.writeEmptyElement("Samples");
    }
    const Element family(xml, "Family", {{"Name", "Visual"}, {"Score", "4.68"}});
    xml.writeEmptyElement("Defects");
}

QByteArray document(const std::vector<Pair>& pairs, const IDEAllianceOptionsInfo& job, const QString& instrument,
                    eIlluminationMode condition) {
    QByteArray text;
    // The writer holds a pointer to the text, which therefore has to be declared before it and
    // outlive it.
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    {
        // schemaLocation is a list of pairs, a namespace followed by its schema file.
        const QString schemas = QStringLiteral("%1 QualityReport.xsd %2 QualityReportExtension.xsd");
        // The block around the root closes it before writeEndDocument(), which would otherwise end
        // it itself and leave the destructor to write a second end.
        const Element root(xml, "QualityReport",
                           {{"xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance"},
                            {"xsi:schemaLocation", schemas.arg(ReportNamespace, ExtensionNamespace)},
                            {"xmlns:epq", ExtensionNamespace},
                            {"Version", "1.0"},
                            {"Type", "Measurement"},
                            {"xmlns", ReportNamespace}});
        writeContext(xml, job, instrument);
        writeConditions(xml, pairs, job.substrate, condition);
        writeSamples(xml, pairs);
        writeEvaluation(xml);
    }
    xml.writeEndDocument();
    return text;
}

} // namespace

bool XMLIDEAllianceFile::saveFile(const QString& path, const TestChartInfo& chart,
                                  const IDEAllianceOptionsInfo& options) const try {
    const QMap<QString, QString> names = namesOfWedge(_quality.measuredPatches.size());
    const YKCT::CmykTargetIndex references(_quality.referencePatches);
    std::vector<Pair> pairs;
    for (const Patch& patch : _quality.measuredPatches) {
        // The position found is one in referencePatches, the list from which the index was made; a
        // negative one means that no reference matches.
        const int found = references.indexOf(patch);
        if (found < 0)
            refuse("could not find patch");
        pairs.push_back(
            {{_quality.referencePatches[found], _referenceCondition, names}, {patch, _measurementCondition, names}});
    }
    const QString instrument = MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_PrinterQA)
                                   .value(chart.getMeasurementDevice(), QObject::tr("Unknown"));
    // The document is finished before replaceFile() is called, so a refusal while writing it can't
    // leave half a file.
    return FileUtility::replaceFile(path, document(pairs, options, instrument, _measurementCondition)) ==
           FileUtility::Replaced;
} catch (const Exception& failure) {
    // Catches what refuse() throws from the constructors and writers above. Exceptions of other
    // types pass on to the caller.
    Logger::general().message(sourceLocation() + ' ' + failure.text());
    return false;
}

QString XMLIDEAllianceFile::generateTypeNameString(const QVector<double>& inks) {
    // Anything but four inks gives an empty text, from which Reading gets an empty name and type
    // and a tint of 0.
    if (inks.size() != 4)
        return {};
    // In percent. Less than 0.01 counts as no ink, so a rounding remainder doesn't turn a tint
    // into an overprint.
    const auto isInked = [](double ink) { return ink >= 0.01; };
    switch (std::ranges::count_if(inks, isInked)) {
    case 0:
        return QStringLiteral("Substrate,Substrate");
    case 1: {
        constexpr const char* names[] = {"Cyan", "Magenta", "Yellow", "Black"};
        const auto ink = std::ranges::find_if(inks, isInked);
        // 99.995 still is a solid, while 99.99 is a tint.
        return QString(names[ink - inks.begin()]) + (*ink > 99.99 ? ",Solid" : ",Tint");
    }
    default:
        // Each arg() fills the lowest marker left, so the inks go in as C, M, Y, K. Whole numbers
        // get no decimals: 50, 40.5, 0, 0 gives "C50 M40.50 Y0 K0,Overprint". The name has no
        // comma of its own, at which Reading would cut it.
        QString text = QStringLiteral("C%1 M%2 Y%3 K%4,Overprint");
        for (const double ink : inks)
            text = text.arg(ink, 0, 'f', ink == std::trunc(ink) ? 0 : 2);
        return text;
    }
}
