#pragma once

#include <QLatin1String>

// What further kinds of document call their parts. Files hold these names; a document's class derives from its own.

// The grey patches of a chart for papers with optical brighteners
struct OBCDocumentIdentifiers {
    static constexpr QLatin1String _obcGrayIDStr{"Gray"};
    static constexpr QLatin1String _obcGraySpecIDStr{"Gray_spec"};
    static constexpr QLatin1String _obcGrayTargetIDStr{"GrayTarget"};
};

struct ControlWedgeDocumentIdentifiers {
    static constexpr QLatin1String _wedgeTargetIDStr{"ControlWedgeTarget"};
    static constexpr QLatin1String _wedgeMeasurementIDStr{"ControlWedgeMeasurement"};
    static constexpr QLatin1String _refTargetIDStr{"ReferenceTarget"};
    static constexpr QLatin1String _refMeasurementIDStr{"ReferenceMeasurement"};
};

struct UniformityDocumentIdentifiers {
    static constexpr QLatin1String _uniformityIDStr{"UniformityMeasurement"};
    static constexpr QLatin1String GRAY_OBJECT_ID{"%1_Gray%2"}; // that name, and the number of a grey level
};

// The XML file of a display's quality over time
struct TrendDocumentIdentifiers {
    static constexpr QLatin1String rootElementName{"Trending"};
    static constexpr QLatin1String measurementElementName{"Measurement"};
    static constexpr QLatin1String measurementTimeAttributeName{"MeasurementTime"};
};
