#pragma once

#include "colour/Patch.h"
#include "records/AttributeText.h"
#include "vocabulary/WorkflowEnums.h"

class TestChartInfo;

// Every document that brings a chart puts it into the place of the former one through here. What the document states is
// taken, as far as its step does. What it doesn't state and the user chose stays: paper, layout, instrument, the
// profile to optimise. What only came with the former patches goes with them: title, most ink, picture and spot
// colours. Where the document doesn't name the colour space, the caller has done so.
void takeDocumentChart(TestChartInfo& chart, const QList<YKCT::Patch>& patches, const AttributeMap& stated,
                       eWorkflowType workflow, eWorkflowStep step);
