#pragma once

#include "colour/Patch.h"
#include "records/AttributeText.h"
#include "records/GlossLevels.h"
#include "records/TestChartInfo.h"

#include <QObject>
#include <QVector>

// What profiles need to know of papers with optical brighteners: the measured grey chart, the paper's gloss, and which
// patches the user chose for the Munsell greys N8, N6.5, N5 and N3.5 (-1 for none).
class OBCInfo : public QObject {
    Q_OBJECT

public:
    // Keys of the attribute map
    static constexpr QLatin1String TITLE_STRING{"TitleString"};
    static constexpr QLatin1String GLOSS_LEVEL{"GlossLevel"};
    static constexpr QLatin1String GRAYCHARTTYPE{"GrayChartType"};
    static constexpr QLatin1String N8INDEX{"N8Index"};
    static constexpr QLatin1String N65INDEX{"N65Index"};
    static constexpr QLatin1String N5INDEX{"N5Index"};
    static constexpr QLatin1String N35INDEX{"N35Index"};

    // The grey chart has a column for each Munsell grey, and is listed column by column.
    static constexpr int ColumnCount = 4;
    static constexpr int RowCount = 19;

    OBCInfo() = default;
    OBCInfo(const OBCInfo& other);
    OBCInfo& operator=(const OBCInfo& other);
    void reset(); // leaves the type of the grey chart

    AttributeMap getAttributeMap() const;
    bool updateFromAttributeMap(const AttributeMap& attributes);

    const QString& getTitleString() const { return _choices.title; }
    void setTitleString(const QString& title) { _choices.title = title; }
    GlossLevel getGlossLevel() const { return _choices.glossLevel; }
    void setGlossLevel(GlossLevel level) { _choices.glossLevel = level; }

    int getN8Index() const { return _choices.n8; }
    int getN65Index() const { return _choices.n65; }
    int getN5Index() const { return _choices.n5; }
    int getN35Index() const { return _choices.n35; }
    void setN8Index(int index) { _choices.n8 = index; }
    void setN65Index(int index) { _choices.n65 = index; }
    void setN5Index(int index) { _choices.n5 = index; }
    void setN35Index(int index) { _choices.n35 = index; }
    QVector<int> getChosenMunsellIndices() const { return {_choices.n8, _choices.n65, _choices.n5, _choices.n35}; }
    void chooseRow(int column, int row); // none for a row that the column doesn't have
    int chosenRow(int column) const;     // -1 for none
    bool isMunsellIndexValid() const { return _choices.n8 >= 0; }

    QList<YKCT::Patch>& getGrayPatches() { return _choices.grayPatches; }
    QList<YKCT::Patch> getGrayPatches() const { return _choices.grayPatches; }
    void setGrayPatches(const QList<YKCT::Patch>& patches) { _choices.grayPatches = patches; }
    void clearGrayPatches() { _choices.grayPatches.clear(); }
    bool isGrayPatchesAvailable() const { return !_choices.grayPatches.isEmpty(); }
    // They follow from a test chart's readings, and are of no use for others. With them go the choices among them.
    void takeGrays(const QList<YKCT::Patch>& patches, const QList<YKCT::Patch>& chart);
    void dropGrays();
    bool hasGraysOf(const QList<YKCT::Patch>& chart) const; // or of an unknown one

    // The built-in greys for the paper's gloss, measured without ultraviolet light; none for an unknown gloss.
    QList<YKCT::Patch> getStandardGrayPatches() const;
    static YKCT::Patch addSpectralPatch(const YKCT::SpectralColorValue& spectrum);

    OBCGrayChartType grayChartType = OBCGrayChartType_Reference;

public slots:
    void onTestChartUpdated() { reset(); } // another chart: its greys and their choice are of no use
    void onGrayChartUpdated(OBCGrayChartType type) { grayChartType = type; }

private:
    struct Choices {
        QString title;
        QList<YKCT::Patch> grayPatches;
        QByteArray readings; // that they were computed from; their fingerprint
        GlossLevel glossLevel = GlossLevel_HighGloss;
        int n8 = -1;
        int n65 = -1;
        int n5 = -1;
        int n35 = -1;
    };

    Choices _choices;
};
