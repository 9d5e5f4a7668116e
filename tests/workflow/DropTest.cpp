/*
 * Drops files on a workflow button and notes which signals it sends, which steps it animates and
 * whether the asset view is to be rebuilt. What a file means depends on workflow type, step and
 * extension together, so the fixture's drop() sets the first two before it lets the files fall.
 * The tests go through single files, several at once, refusals by a user with unsaved work, and
 * whole workflows that may be copied into their folder.
 */
#include "Program.h"

#include "foundation/MessageBox.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QTemporaryDir>
#include <gmock/gmock.h>

using namespace testing;

namespace {

// A space, a percent sign, a hash and letters beyond ASCII: a path that is confused with its URL
// form anywhere on the way comes out changed.
const QString awkward = QStringLiteral("/data/Größe 50% #2 東京");

// A step that notes what it tells: "signal: path".
class Step : public Test {
protected:
    Step() {
        using B = WorkflowButton;
        // Only signals with a single path fit this table; those with other arguments are connected
        // one by one below.
        const std::pair<const char*, void (B::*)(const QString&)> signals_[] = {
            {"patch set", &B::sgPatchSetDropped},
            {"chart", &B::sgTestChartDropped},
            {"measurement", &B::sgMeasurementDropped},
            {"A", &B::sgDataA_Dropped},
            {"B", &B::sgDataB_Dropped},
            {"linearization", &B::sgLinearizationResultsDropped},
            {"settings", &B::sgProfileSettingsDropped},
            {"light", &B::sgLightingParametersDropped},
            {"profile", &B::sgIccProfileDropped},
            {"link settings", &B::sgDeviceLinkProfileSettingsDropped},
            {"source", &B::sgSourceProfileDropped},
            {"destination", &B::sgDestinationProfileDropped},
            {"define", &B::sgDefineChartDropped},
            {"display options", &B::sgDisplayProfileOptionsDropped},
            {"display settings", &B::sgDisplayProfileSettingsDropped},
            {"display measurement", &B::sgDisplayMeasurementsDropped},
            {"workflow", &B::sgWorkflowDropped},
        };
        for (const auto& [name, signal] : signals_)
            QObject::connect(&step, signal, &step,
                             [this, name = QString(name)](const QString& path) { told.append(name + ": " + path); });
        QObject::connect(&step, &B::sgMeasurementsDropped, &step,
                         [this](const QStringList& paths) { told.append("measurements: " + paths.join(" | ")); });
        QObject::connect(&step, &B::sgAnimateUpdate, &step,
                         [this](eWorkflowStep changed) { animated.append(changed); });
        QObject::connect(&step, &B::sgRebuildAssetView, &step, [this] { ++rebuilt; });
    }

    // Drops the files on the step and returns what it told. The workflow type is set for the whole
    // model, not just for this button. Notes of earlier drops are cleared, but `rebuilt` goes on
    // counting until a test resets it.
    QStringList drop(int type, int stepNumber, const DroppedFiles& files) {
        WorkflowModel::setWorkflowType(eWorkflowType(type), TestChartColorSpace_CMYK);
        step.setStep(eWorkflowStep(stepNumber));
        told.clear();
        animated.clear();
        const bool isTaken = files.dropOn(&step);
        // The sender learns from the result whether the drop was taken, so it must agree with the
        // signals.
        EXPECT_EQ(isTaken, !told.isEmpty());
        return told;
    }

    WorkflowButton step;
    QStringList told;
    QList<int> animated;
    int rebuilt = 0;
};

} // namespace

TEST_F(Step, TellsWhatWasDroppedOnIt) {
    // The same extension changes its meaning: .txt is a measurement in type 6 at step 8, nothing
    // in type 5 at step 8 and a patch set in type 26 at step 58. Upper and lower case count alike.
    const struct {
        int type, step;
        const char* extension;
        const char* told; // null: nothing
    } cases[] = {
        {14, 4, ".icm", "profile"},
        {6, 6, ".PXF", "patch set"},
        {26, 58, ".txt", "patch set"},
        {6, 7, ".TXF", "chart"},
        {6, 7, ".pxf", nullptr},
        {6, 8, ".ICC", "profile"},
        {6, 8, ".txt", "measurement"},
        {5, 8, ".txt", nullptr},
        {13, 9, ".mxf", "measurement"},
        {10, 26, ".mxf", "measurement"},
        {9, 10, ".rxf", "linearization"},
        {8, 11, ".oxf", "measurement"},
        {6, 12, ".lxf", "light"},
        {6, 13, ".sxf", "settings"},
        {6, 14, ".sxf", nullptr},
        {1, 16, ".dpxf", "display options"},
        {2, 17, ".ppsf", "display settings"},
        {1, 18, ".dptf", "patch set"},
        {1, 19, ".dmxf", "display measurement"},
        {2, 24, ".pmxf", "display measurement"},
        {10, 27, ".dmxf", nullptr},
        {15, 36, ".icc", "A"},
        {15, 37, ".rmxf", "B"},
        {20, 42, ".icc", nullptr}, // it is no device link
        {20, 43, ".lsxf", "link settings"},
        {20, 44, ".icc", "destination"},
        {20, 45, ".icm", "source"},
        {18, 57, ".cmxf", "define"},
        {11, 30, ".dmxf", nullptr},
    };
    for (const auto& [type, stepNumber, extension, what] : cases) {
        SCOPED_TRACE(std::string("step ") + std::to_string(stepNumber) + extension);
        const QString path = awkward + extension;
        const QStringList expected = what ? QStringList(QString(what) + ": " + path) : QStringList();
        EXPECT_EQ(drop(type, stepNumber, DroppedFiles::fromDesktop({path})), expected);
        EXPECT_EQ(drop(type, stepNumber, DroppedFiles::fromAssets({path})), expected);
        // A step that refuses a file must not be animated either.
        EXPECT_EQ(animated.contains(stepNumber), bool(what));
    }
    // A display's measurements bring their targets along.
    drop(1, 19, DroppedFiles::fromAssets({"/data/a.icc"}));
    EXPECT_EQ(animated, QList<int>({17, 16, 19}));
}

TEST_F(Step, HasNothingNewWhereTheUserKeepsHisWork) {
    struct : UnsavedWorkKeeper {
        bool hasUnsavedWork() const override { return true; }
        bool mayLoseUnsavedWork() override {
            // The slots below return nothing, so the refusal is noted in the inherited counter.
            ++_timesKept;
            return false;
        }
    } user;
    const Provision<UnsavedWorkKeeper> asked(user);
    for (const auto signal : {&WorkflowButton::sgPatchSetDropped, &WorkflowButton::sgWorkflowDropped})
        QObject::connect(&step, signal, &step, [] { mayLoseUnsavedWork(); });
    for (const char* const path : {"/data/a.pxf", "/data/a.pwxf"}) {
        // The signal goes out before anybody can refuse, so it is told once; the animation must
        // wait for the outcome and stay away.
        EXPECT_EQ(drop(6, 6, DroppedFiles::fromAssets({path})).size(), 1);
        EXPECT_EQ(animated, QList<int>());
    }
}

TEST_F(Step, TakesSeveralMeasurementsAtOnce) {
    const QStringList paths{awkward + "a.mxf", "/data/b.mxf"};
    const QStringList expected("measurements: " + paths.join(" | "));
    EXPECT_EQ(drop(6, 8, DroppedFiles::fromDesktop(paths)), expected);
    EXPECT_EQ(drop(6, 8, DroppedFiles::fromAssets(paths)), expected);
    // This step takes single measurements only, so the first path wins and the second is dropped.
    EXPECT_EQ(drop(13, 9, DroppedFiles::fromDesktop(paths)), QStringList("measurement: " + paths.first()));
    EXPECT_EQ(drop(6, 8, DroppedFiles::fromDesktop({})), QStringList());
}

// Anywhere in its own workflow; what comes from outside may be kept.
TEST_F(Step, TakesTheWorkflowAtWork) {
    const QTemporaryDir outside;
    const auto file = [&](const char* extension) {
        const QString path = outside.filePath("Größe 50% #2" + QString(extension));
        // The temporary QFile closes at once and leaves an empty file behind.
        QFile(path).open(QFile::WriteOnly);
        return path;
    };
    const auto space = TestChartColorSpace_CMYK;
    // The last number is the step animated once the workflow is taken, wherever the file fell;
    // here that is on step 6.
    const struct {
        int type;
        const char* extension;
        QString folder;
        int lastStep;
    } cases[] = {
        {1, ".dwxf", WorkspaceUtilities::getDisplayWorkflowPath(), 20},
        {2, ".pjxf", WorkspaceUtilities::getProjectorWorkflowPath(), 25},
        {7, ".pwxf", WorkspaceUtilities::getPrinterWorkflowPath(WorkflowType_PrinterProfileOptimization, space), 14},
        {18, ".cwxf", WorkspaceUtilities::getMeasureChartWorkflowPath(space), 14},
        {19, ".rwxf", WorkspaceUtilities::getMeasureReferenceWorkflowPath(space), 14},
        {20, ".lwxf", WorkspaceUtilities::getDeviceLinkProfileWorkflowPath(), 42},
    };
    for (const auto& [type, extension, folder, lastStep] : cases) {
        SCOPED_TRACE(extension);
        const QString path = file(extension);
        // The folder's path is joined as it stands, so it has to end with a separator.
        const QString copy = folder + QFileInfo(path).fileName();
        rebuilt = 0;
        {
            const MessageBox::ScopedAnswer no(QMessageBox::No);
            // Declining the question keeps the file where it is, but the workflow is still opened
            // from there.
            EXPECT_EQ(drop(type, 6, DroppedFiles::fromDesktop({path})), QStringList("workflow: " + path));
            EXPECT_FALSE(QFile::exists(copy));
        }
        const MessageBox::ScopedAnswer yes(QMessageBox::Yes);
        drop(type, 6, DroppedFiles::fromDesktop({path}));
        EXPECT_EQ(animated, QList<int>({lastStep}));
        EXPECT_TRUE(QFile::exists(copy));
        // The count runs since the reset above, so it also shows that the declined drop rebuilt
        // nothing.
        EXPECT_EQ(rebuilt, 1);
        EXPECT_EQ(drop(type, 6, DroppedFiles::fromAssets({copy})), QStringList("workflow: " + copy));
        // A file that already lies in the folder needs no copy, so the view isn't rebuilt again.
        EXPECT_EQ(rebuilt, 1);
    }
}
