#pragma once

#include "records/AttributeText.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/Provided.h"

class TestChartInfo;

// Documents are filled from models of the pages and fill them again. The models stand in rooms that include this one;
// here is what a document needs of them.

// The measurement of a printed chart.
class MeasurementDocumentModel {
public:
    virtual TestChartInfo& testChartInfo() = 0;
    virtual bool getCustomAttributes(AttributeMap& attributes) = 0; // added; false when some aren't settled yet
    virtual void updateFromAttributeMap(const AttributeMap& attributes) = 0;

protected:
    ~MeasurementDocumentModel() = default;
};

// The workflow at work. Provided once the main window has made its models.
class WorkflowDocumentModel {
public:
    virtual bool saveCustomAttributes(AttributeMap& attributes) = 0;         // adds the workflow's own settings
    virtual void updateFromAttributeMap(const AttributeMap& attributes) = 0; // its type and step
    // The chart of a workflow that measures charts without knowing their targets: a fresh grid of blank patches. Null
    // in other workflows.
    virtual TestChartInfo* blankChart() = 0;
    virtual void setColorSpace(TestChartColorSpace space) = 0; // its type stays
    // The light of the measurements that the workflow's own have to match; there is no other to choose then.
    virtual void setAnchorCondition(eIlluminationMode condition) = 0;

protected:
    ~WorkflowDocumentModel() = default;
};

// What a print's quality is judged against.
class ReferenceDocumentModel {
public:
    virtual TestChartInfo& referenceChart() = 0;
    virtual TestChartInfo& testChartInfo() = 0; // the workflow's
    // The conditions of the report's data sets A and B.
    virtual void selectReportConditions(eIlluminationMode a, eIlluminationMode b) = 0;

protected:
    ~ReferenceDocumentModel() = default;
};
