#pragma once

#include "colour/EngineHandles.h"
#include "colour/Patch.h"
#include "engine/CxfIO.h"
#include "records/AttributeText.h"
#include "vocabulary/WorkflowEnums.h"

#include <QLatin1String>

#include <memory>
#include <source_location>

class TestChartInfo;

// A document of targets and attributes, and the base of all CxF3 documents that workflows keep. A class reads documents
// of release 1.0; the one whose name ends in 1_1 reads and writes release 1.1. An object serves one load or one save.
// Failures are logged and answered with false; what is thrown is an Exception, its reason in the log.
class Cxf3PatchSetFile : public CxfIO {
public:
    // Colour groups
    static constexpr QLatin1String _coreIDStr{"CorePatch"};
    static constexpr QLatin1String _baseIDStr{"BaseSpotPatch"};
    static constexpr QLatin1String _spotIDStr{"SpotPatch"};
    static constexpr QLatin1String _imageIDStr{"ImagePatch"};
    static constexpr QLatin1String _targetIDStr{"Target"};
    static constexpr QLatin1String _placeholderTargetIDStr{"TargetNotYetDefined"};

    explicit Cxf3PatchSetFile(LogStream* log)
        : CxfIO(log) {}

    // Tells the user and throws when the file can't be read.
    static eCxfReleasedVersion getVersionInfo(const QString& path);
    // For the file's release; null for none of ours.
    static std::unique_ptr<Cxf3PatchSetFile> readFactory(const QString& path, eCxfReleasedVersion& release);

    // The chart changes only when the whole document could be read.
    virtual bool load(TestChartInfo& chart);
    virtual bool loadTargets(QList<YKCT::Patch>& patches); // appended; none for a document without targets
    bool loadCustomAttributes(AttributeMap& attributes);
    bool saveCustomAttributes(const AttributeMap& attributes);
    using CxfIO::getCustomAttributes;
    bool getCustomAttributes(AttributeMap& attributes) const; // as loaded last
    bool findAttribute(const QString& key, QString& value) const;

    bool getTargetColors(const QString& group, YKColorSpace space, QList<YKCT::Patch>& patches);
    bool addColorGroup(const QString& group, QList<YKCT::Patch>& patches, _YKProfileParams* params); // or throws

    // A whole chart, its patches by where they come from. Adding doesn't write the file yet.
    bool addTestChartInfo(TestChartInfo& chart);
    bool getTestChartInfo(TestChartInfo& chart, eWorkflowStep step);

    void addCurrentVersionInfo(); // makes it a document of release 1.1, or throws

protected:
    static LogStream* defaultLog(); // that documents from factories write to
    bool fail(const QString& text, std::source_location where = std::source_location::current()) const;
    // Logs and throws.
    [[noreturn]] void failHard(const QString& text, std::source_location where = std::source_location::current()) const;
    // What was read, as a chart. The attributes come first: they tell which patches belong together.
    virtual void fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step);
    // The chart's inks, as the engine's parameters; null when there are none.
    static EngineHandle<_YKProfileParams> inkParams(const TestChartInfo& chart);

    QList<YKCT::Patch> _patches;
    AttributeMap _attributes;
    bool _isWorkflowDocument = false; // may do without targets and measurements
};

class Cxf3PatchSetFile1_1 : public Cxf3PatchSetFile {
public:
    using Cxf3PatchSetFile::Cxf3PatchSetFile;

    bool hasTargets() const;
    bool saveTargets(const QString& group, YKColorSpace space, QList<YKCT::Patch>& patches);
    bool savePlaceholderTarget();
    bool loadWorkflow();
};
