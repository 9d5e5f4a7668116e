/*
 * Supplies a model and a page with just enough behaviour to run the base classes in tests. Tests
 * set the model's public fields, and its overrides answer from them. A click on the page's button
 * goes through onCreateAndSaveProfile to the model, and the result returns by signal to the page's
 * slot.
 */
#pragma once

#include "profile/CreateProfileThread.h"
#include "profile/IccProfileModel.h"
#include "profile/IccProfileView.h"
#include "profile/ui_IccProfileForm.h"

#include <functional>

// The least that makes the base page work.
class SmallModel : public IccProfileModel {
    Q_OBJECT

public:
    void resetProfileName() override { name.clear(); }
    void setProfileName(const QString& newName) override { name = newName; }
    QString getProfileName() override { return name; }
    // An empty string means that nothing is missing.
    QString missingData() override { return isComplete ? QString() : QStringLiteral("Measure first."); }
    QString getHotFolderSelection() const override { return hotFolder.isEmpty() ? QStringLiteral("None") : hotFolder; }
    bool shouldAllowToRemoveHotFolderSelection() override { return !hotFolder.isEmpty(); }
    int getNumberOfPatches() override { return patches.size(); }
    bool getHasMeasuredColor() override { return !patches.isEmpty(); }
    QList<YKCT::Patch> getTestChartPatches() override { return patches; }
    bool isAmbientMonitoringControlVisible() override { return false; }
    bool haveSourcesChanged() override { return haveChanged; }
    // The base class comes first, since build is given its thread and its temporary path. With an
    // empty build no work is started here, and the test has to end the creation itself.
    void createProfile(const QString& fileName) override {
        IccProfileModel::createProfile(fileName);
        if (build)
            build(*profileThread(), profileTempOutputPath());
    }

    QString name = QStringLiteral("Paper");
    QString hotFolder;
    QList<YKCT::Patch> patches;
    bool isComplete = true, haveChanged = false;
    std::function<void(CreateProfileThread& thread, const QString& path)> build;
};

class SmallPage : public IccProfileView {
    Q_OBJECT

public:
    // The finish signal carries an error text that the base page's method doesn't take, so it is
    // connected to the slot below.
    explicit SmallPage(SmallModel& model)
        : IccProfileView(&model)
        , model(model) {
        connect(&model, &IccProfileModel::sgProfileCreationFinish, this, &SmallPage::onProfileCreationFinish);
        connect(&model, &IccProfileModel::sgProfileLoaded, this, &SmallPage::onProfileLoaded);
    }

    using IccProfileView::profileList;
    using IccProfileView::showDisplayControls;
    using IccProfileView::ui;

    bool loadNewProfile(const QString& path, bool reset) override {
        return createNewGamut(model.patches, true, path, reset);
    }
    void on_createProfileButton_clicked() override { onCreateAndSaveProfile(); }
    void on_cancelProfileButton_clicked() override { model.onCancelProfileCreation(); }

public slots:
    // Hides the base method instead of overriding it, as the parameters differ. The base updates
    // the page first; then a result that isn't fit to display gets its message.
    void onProfileCreationFinish(bool result, const QString& error, int status) {
        IccProfileView::onProfileCreationFinish(result, status);
        if (!okToDisplay(result, status))
            giveErrorForStatus(error, status);
    }

private:
    SmallModel& model;
};
