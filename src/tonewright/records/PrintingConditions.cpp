/*
 * Lists the printing conditions by name and reads the patches of one of them from its CSV table.
 * One constant array ties name, table and light together, and a name's place in the list is also
 * its index in that array. Nothing is cached: each call opens and parses the file again.
 */
#include "records/PrintingConditions.h"

#include "colour/CmykColorValue.h"
#include "colour/LabColorValue.h"

#include <QFile>

namespace {

struct Condition {
    const char* name;
    const char* table;
    // Holds for each entry that names no other light; FOGRA51 alone is under M1.
    eIlluminationMode light = IlluminationMode_M0;
};

constexpr Condition Conditions[] = {
    {"FOGRA28L (Fogra)", "fogra28"},
    {"FOGRA29L (Fogra)", "fogra29"},
    {"FOGRA30L (Fogra)", "fogra30"},
    {"FOGRA31, Media Wedge only (Fogra)", "fogra31_wedge"},
    {"FOGRA32, Media Wedge only (Fogra)", "fogra32_wedge"},
    {"FOGRA39L (Fogra)", "fogra39"},
    {"FOGRA40L (Fogra)", "fogra40"},
    {"FOGRA41L (Fogra)", "fogra41"},
    {"FOGRA42L (Fogra)", "fogra42"},
    {"FOGRA43L (Fogra)", "fogra43"},
    {"FOGRA44L (Fogra)", "fogra44"},
    {"FOGRA45L (Fogra)", "fogra45"},
    {"FOGRA46L (Fogra)", "fogra46"},
    {"FOGRA47L (Fogra)", "fogra47"},
    {"FOGRA51 (Fogra)", "fogra51", IlluminationMode_M1},
    {"GRACoL 2006 Coated 1 (ANSI CGATS TR 006-2007)", "gracol2006_coated1"},
    {"SWOP 2006 Coated 3 (ANSI CGATS TR 003-2007)", "swop2006_coated3"},
    {"SWOP 2006 Coated 5 (ANSI CGATS TR 005-2007)", "swop2006_coated5"},
};

} // namespace

QStringList PrintingConditions::names() {
    QStringList names;
    for (const Condition& condition : Conditions)
        names += condition.name;
    return names;
}

QList<YKCT::Patch> PrintingConditions::patches(const QString& name) {
    // names() keeps the order of Conditions, so the index fits both: "FOGRA39L (Fogra)" is found
    // at 5 and leads to fogra39_cmyk_lab.csv.
    const int index = names().indexOf(name);
    if (index < 0)
        return {};
    QFile file(QStringLiteral("conditions:%1_cmyk_lab.csv").arg(Conditions[index].table));
    if (!file.open(QFile::ReadOnly))
        return {};
    file.readLine(); // sample,C,M,Y,K,L,a,b
    QList<YKCT::Patch> patches;
    while (!file.atEnd()) {
        QVector<double> values;
        for (const QByteArray& cell : file.readLine().trimmed().split(','))
            values += cell.toDouble();
        YKCT::Patch patch;
        patch.addTargetColor(YKCT::CmykColorValue(values.mid(1, 4)));
        patch.addMeasuredColor(Conditions[index].light, new YKCT::LabColorValue(values.mid(5, 3)));
        patches += patch;
    }
    return patches;
}
