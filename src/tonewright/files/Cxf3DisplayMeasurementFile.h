#pragma once

#include "files/Cxf3MeasurementFile.h"

#include <vector>

class DisplayMeasurementInfo;
class DisplayProfileOptionsInfo;
enum eDisplayPatchType : int;

// Everything that a display workflow keeps: what it aims at, the patch sets, and what was measured. The same content
// stands in workflow files, measurement files, patch-set files and, as a text, in every display profile.
class Cxf3DisplayMeasurementFile : public Cxf3MeasurementFile {
public:
    // Colour groups. Every patch set has one of targets and one of measurements; the name of its targets in a further
    // colour space ends in a suffix.
    static constexpr QLatin1String _targetIDStr{"Target"};
    static constexpr QLatin1String _optTargetIDStr{"OptTarget"};
    static constexpr QLatin1String _optMeasurementIDStr{"OptMeasurement"};
    static constexpr QLatin1String _spotColorIterativeTargetIDStr{"SpotColorTarget"};
    static constexpr QLatin1String _spotColorIterativeMeasIDStr{"SpotColorMeasurement"};
    static constexpr QLatin1String _imageExtractedIterativeTargetIDStr{"ImageExtractedTarget"};
    static constexpr QLatin1String _imageExtractedIterativeMeasIDStr{"ImageExtractedMeasurement"};
    static constexpr QLatin1String _targetIDLabSuffixStr{"Lab"};
    static constexpr QLatin1String _targetIDSpectralSuffixStr{"Spectral"};
    static constexpr QLatin1String _flareMeasurementIDStr{"FlareMeasurement"};

    using Cxf3MeasurementFile::Cxf3MeasurementFile;

    using Cxf3MeasurementFile::saveWorkflow;
    bool saveWorkflow(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                      const AttributeMap& attributes, const QString& path, bool withMeasurements);
    bool saveDisplayInfo(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                         const AttributeMap& attributes, const QString& path, bool withMeasurements);
    bool saveDisplayInfo(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements, const QString& path,
                         bool withMeasurements);
    // The text that a profile carries. The parameters stay the caller's.
    bool serializeDisplayInfo(DisplayMeasurementInfo& measurements, _YKProfileParams* params, QString& text,
                              bool withMeasurements);

    // The step that loads decides what is taken: measurements for the measuring page and for whole workflow files, and
    // of the options what belongs to the page. After false the records are as they were.
    using Cxf3MeasurementFile::loadWorkflow;
    bool loadWorkflow(const QString& path, DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                      AttributeMap& attributes, eWorkflowStep step);
    bool loadDisplayInfo(const QString& path, DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                         eWorkflowStep step);
    bool loadDisplayInfoFromString(const QString& text, DisplayProfileOptionsInfo& options,
                                   DisplayMeasurementInfo& measurements, eWorkflowStep step);
    bool loadDisplayInfoFromProfile(const QString& profile, DisplayProfileOptionsInfo& options,
                                    DisplayMeasurementInfo& measurements, eWorkflowStep step);

    // Names and colours on their way into the document. The colours belong to the patches.
    using ColorGroups = std::vector<std::pair<QString, QVector<_YKColor*>>>;

private:
    bool marshalDisplayInfo(DisplayMeasurementInfo& measurements, _YKProfileParams* params, bool withMeasurements);
    bool saveDisplayDataToCxf3(const ColorGroups& groups, _YKProfileParams* params);

    bool loadWorkflow(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                      AttributeMap& attributes, eWorkflowStep step);
    // Without a name of measurements only the targets. False when there is no usable patch set.
    bool loadPatchSet(const QString& targets, const QString& measurements, QList<YKCT::Patch>& patches);
    bool loadFlare(std::vector<std::unique_ptr<YKCT::MeasuredColorValue>>& values);
    bool loadOptions(DisplayProfileOptionsInfo& options, AttributeMap& attributes, eWorkflowStep step);
};
