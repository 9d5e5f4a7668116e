/*
 * Checks what CreateProfileThread reports for each way in which saving a profile can end. The
 * fixture itself plays both kinds of documents: each override passes the call to the save function
 * that the test has set. build() runs a thread to its end and gathers the signal's result and
 * status with the thread's last error.
 */
#include "Fixtures.h"

#include "engine/PrinterProfileDocuments.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"

#include <QSignalSpy>

namespace {

// Builds printer profiles with documents that answer as a test wants.
class Thread : public ProfileTest, PrinterProfileDocuments, OBCProfileDocuments {
protected:
    Thread() {
        settings.profileWhitePointType = ProfileWhitePointType_Measurement;
        chart.getTestChartPatches() = {YKCT::Patch()};
    }

    bool saveProfile(const QString&, TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&,
                     _YKProgressControlHandle*, RFStatus* status) override {
        return save(*status);
    }
    bool saveOBCProfile(const QString&, TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&, const OBCInfo&,
                        _YKProgressControlHandle*, RFStatus* status) override {
        return save(*status);
    }
    // Provide the fixture as the documents, so that the builds below end in its overrides.
    const Provision<PrinterProfileDocuments> documents{*this};
    const Provision<OBCProfileDocuments> obcDocuments{*this};

    struct End {
        bool result;
        int status;
        QString error;
    };
    // The path is only a word here: the overrides ignore it and write nothing.
    End build(eWorkflowType type) {
        CreateProfileThread thread(type);
        QSignalSpy finished(&thread, &CreateProfileThread::sgProfilingThreadFinished);
        if (type == WorkflowType_PrinterProfileOBC)
            thread.startBuildingOBCProfile(chart, settings, lighting, obc, "/tmp/never.icc");
        else
            thread.startBuildingProfile(chart, settings, lighting, "/tmp/never.icc");
        thread.wait();
        // wait() runs no event loop, but a QSignalSpy is connected directly and has recorded the
        // signal in the thread that sent it. Exactly one is due, however the build went.
        EXPECT_EQ(finished.size(), 1);
        return {finished[0][0].toBool(), finished[0][1].toInt(), thread.getLastError()};
    }

    std::function<bool(RFStatus& status)> save;
    TestChartInfo chart;
    ProfileSettingsInfo settings;
    LightingInfo lighting;
    OBCInfo obc;
};

} // namespace

TEST_F(Thread, TellsHowThePrintersProfileWent) {
    // A stop counts as no result although save returned true, and it leaves no error text, since
    // the user wanted it. An exception must be caught inside the thread, where it would otherwise
    // end the program, and becomes an error with status 0.
    const struct {
        const char* what;
        std::function<bool(RFStatus&)> save;
        bool result;
        int status;
        bool hasError;
    } cases[] = {
        {"made", [](RFStatus&) { return true; }, true, 0, false},
        {"stopped by the user", [](RFStatus& status) { return status = YK_STOPPED, true; }, false, 53, false},
        {"refused by the engine", [](RFStatus& status) { return status = 129, false; }, false, 129, true},
        {"failed without a status", [](RFStatus&) { return false; }, false, 0, true},
        {"thrown out", [](RFStatus&) -> bool { throw Exception(Exception::Failure, "no targets"); }, false, 0, true},
    };
    for (const auto type : {WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfileOBC})
        for (const auto& [what, answer, result, status, hasError] : cases) {
            // Set before build() starts the thread that calls it.
            save = answer;
            const End end = build(type);
            EXPECT_EQ(end.result, result) << what;
            EXPECT_EQ(end.status, status) << what;
            EXPECT_EQ(!end.error.isEmpty(), hasError) << what;
        }
}

TEST_F(Thread, RefusesAWorkflowWithoutSuchProfiles) {
    // Saving would succeed, so the refusal must come from the thread itself.
    save = [](RFStatus&) { return true; };
    const End end = build(WorkflowType_DisplayQA);
    EXPECT_FALSE(end.result);
    EXPECT_EQ(end.status, 1);
}
