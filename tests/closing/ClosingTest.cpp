#include "display_measurement/Run.h"

#include "foundation/ChromaforgeSettings.h"

#include <QTemporaryDir>

// The window closes only when nothing gets lost.
namespace {

class Closing : public RunTest {
protected:
    explicit Closing(bool isBasic = false)
        : RunTest(isBasic) {}

    void measure(const char* workflowButton) {
        goToMeasurement(workflowButton);
        start();
        ASSERT_TRUE(goOn());
        boxes.clear();
    }
};

struct ClosingInBasicMode : Closing {
    ClosingInBasicMode()
        : Closing(true) {}
};

} // namespace

TEST_F(Closing, AsksAboutMeasurementsThatAreInNoFile) {
    measure("btnDisplayProfiling");
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    EXPECT_FALSE(window->close());
    EXPECT_EQ(boxes.size(), 1);

    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    EXPECT_TRUE(window->close());
    EXPECT_FALSE(ChromaforgeSettings::getInstance()->value("geometry").toByteArray().isEmpty());
}

// There is no way back to them.
TEST_F(Closing, AnotherWorkflowAsksTheSame) {
    const QTemporaryDir folder;
    const QString file = folder.filePath("early.dwxf");
    click("btnDisplayProfiling");
    emit window->sgSaveWorkFlow(file);
    window->onHomeButtonClicked();
    measure("btnDisplayProfiling");

    answer = [](const QMessageBox&) { return QMessageBox::No; };
    const std::function<void()> ways[] = {[&] { window->onHomeButtonClicked(); },
                                          [&] { emit window->sgLoadWorkFlow(file); },
                                          [&] { window->onIterativeDisplayQA(); }};
    for (const auto& leave : ways) {
        boxes.clear();
        leave();
        EXPECT_EQ(boxes.size(), 1);
        EXPECT_EQ(text("_titleLabel"), "Measurement");
    }
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    window->onHomeButtonClicked();
    boxes.clear();
    click("btnDisplayProfiling");
    EXPECT_TRUE(window->close());
    EXPECT_THAT(boxes, testing::IsEmpty());
}

TEST_F(Closing, WaitsForTheProfile) {
    measure("btnDisplayProfiling");
    const QString former = profile();
    click("_nextButton");
    click("createProfileButton");
    EXPECT_FALSE(window->close()); // it is being built
    EXPECT_TRUE(window->isVisible());
    ASSERT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
    EXPECT_TRUE(window->close()); // the profile holds the measurements
    EXPECT_THAT(boxes, testing::IsEmpty());
}

TEST_F(ClosingInBasicMode, OffersToMakeTheProfileFirst) {
    measure("_displayProfilingButton");
    const QString former = profile();
    EXPECT_FALSE(window->close());
    EXPECT_EQ(boxes.size(), 1);
    ASSERT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
    EXPECT_TRUE(window->close());
    EXPECT_EQ(boxes.size(), 1);
}
