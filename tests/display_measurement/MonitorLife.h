/*
 * Drives the application through a monitor's life of calibrations, restarts, a change by hand and
 * a killed program, and asks after the stages whether the profile in force still describes the
 * light. live() is the script, and the order of its steps matters, since they begin with the
 * display, profile and notes that the former ones left. error() measures the gap between profile
 * and light, and expectTruth() accepts a small gap or a warning among the boxes. The steps share
 * the boxes, so calibrateTo() and expectTruth() clear them.
 */
#pragma once

#include "Run.h"
#include "foundation/SettingsFormat.h"
#include "support/MonitorLight.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <lcms2.h>

// The everyday life of a monitor that the suite sets. Run is its user, see RunTest.
template<class Run>
class MonitorLife : public Run {
protected:
    using Triple = simulation::Triple;

    // Bound once Run is constructed, as a base comes before members. The simulated world needs at
    // least one monitor by then.
    simulation::AnyMonitor& monitor = *simulation::world().monitors().front().second;

    // live() calls this after the first workflow was opened again and the boxes were cleared. Left
    // empty, it changes nothing, so the profile has to fit without a new warning.
    virtual void loadFirst() {} // the monitor's former setting, if it can be had back

    // On average, between what the profile says of colours and what they are
    double error() const {
        // 256 entries of 16 bits for a channel: red from 0, green from 256, blue from 512.
        // Division by 257 brings them to 0 to 255, as 65535 / 257 = 255.
        unsigned short table[3 * 256];
        int count = 3 * 256;
        YKGetLUTs(0, table, &count);
        const cmsHPROFILE read = cmsOpenProfileFromFile(this->profile().toLocal8Bit(), "r"),
                          xyz = cmsCreateXYZProfile();
        const auto* const white = static_cast<const cmsCIEXYZ*>(read ? cmsReadTag(read, cmsSigLuminanceTag) : nullptr);
        if (!read || !white)
            throw std::runtime_error("no profile of ours");
        // The tag holds the white in cd/m², while the transform's colours are relative to a white
        // of Y = 1. X 114, Y 120, Z 131 become 0.95, 1, 1.09.
        const cmsCIEXYZ relativeWhite{white->X / white->Y, 1, white->Z / white->Y};
        const cmsHTRANSFORM toXyz =
            cmsCreateTransform(read, TYPE_RGB_8, xyz, TYPE_XYZ_DBL, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE);
        // The fixed seed gives the same 100 colours at every call, so the errors of different
        // steps can be compared.
        std::mt19937 random(2);
        double mean = 0;
        for (int i = 0; i < 100; ++i) {
            const uchar rgb[] = {uchar(random()), uchar(random()), uchar(random())};
            cmsCIEXYZ adapted, said;
            cmsDoTransform(toXyz, rgb, &adapted, 1);
            // The transform gives colours adapted to D50. This takes them back to the display's
            // own white; multiplied by that white's Y, they are absolute like the simulated light.
            cmsAdaptToIlluminant(&said, cmsD50_XYZ(), &relativeWhite, &adapted);
            const Triple shown = MonitorLight::of(
                {table[rgb[0]] / 257.0, table[256 + rgb[1]] / 257.0, table[512 + rgb[2]] / 257.0}, monitor);
            mean += MonitorLight::deltaE2000({said.X * white->Y, said.Y * white->Y, said.Z * white->Y}, shown,
                                             {white->X, white->Y, white->Z}) /
                    100;
        }
        // The white is read through a pointer into the open profile, so the profile is closed only
        // after the loop.
        cmsDeleteTransform(toXyz);
        cmsCloseProfile(xyz);
        cmsCloseProfile(read);
        return mean;
    }

    bool heard(const char* text) const { return this->boxes.join('\n').contains(text); }
    // Either the display's profile describes it, or the user has just heard that it doesn't.
    void expectTruth(const char* step) {
        const double now = error();
        std::printf("%s: profile against light %.2f%s\n", step, now, heard("no longer fit") ? ", as said" : "");
        EXPECT_TRUE(now < 1 || heard("no longer fit")) << step << ": " << now;
        // A warning left in the list would excuse the next step.
        this->boxes.clear();
    }

    // Runs the automatic adjustment to its end but makes no profile. adjustsByHand must be false
    // for this, because start() would otherwise switch from rbAutomatic to rbManual.
    void calibrateTo(eCIEIlluminant white, double luminance) {
        this->window->onHomeButtonClicked();
        this->goToMeasurement("btnDisplayProfiling");
        this->click("rbAutomatic");
        this->options._whitePointType = WhitePointType_CIEIlluminant;
        this->options._cieIlluminant = white;
        this->options._luminance = luminance;
        this->boxes.clear();
        this->start();
        ASSERT_TRUE(this->page());
        ASSERT_TRUE(this->goOn()) << this->boxes.join('\n').toStdString();
    }
    void createProfile() {
        while (this->text("_titleLabel") != "ICC Profile")
            this->click("_nextButton");
        // The new profile may take the former one's path, so the time of change is compared as
        // well.
        const auto file = [&] { return std::pair(this->profile(), QFileInfo(this->profile()).lastModified()); };
        const auto former = file();
        this->click("createProfileButton");
        ASSERT_TRUE(waitFor([&] {
            return (file() != former && this->isShown("resultsButton")) || heard("set differently");
        })) << this->boxes.join('\n').toStdString();
    }
    void turnByHand() {
        this->window->onHomeButtonClicked();
        this->goToMeasurement("btnDisplayProfiling");
        this->click("rbManual");
        this->start();
        ASSERT_TRUE(this->goOn([this] { return this->page()->inherits("DisplayManualPageView"); }));
        // A reference, so that the waits see new readings, while former keeps the old one. From
        // 120, the second wait ends below 110.
        const int& luminance = this->options._currentLuminance;
        ASSERT_TRUE(waitFor([&] { return luminance > 0; }));
        const int former = luminance;
        monitor.operate("brightness 20");
        ASSERT_TRUE(waitFor([&] { return luminance < former - 10; }));
        QTest::keyClick(this->page(), Qt::Key_Escape);
        ASSERT_TRUE(waitFor([this] { return !this->page(); }));
    }
    void restart() {
        // Assignment alone would build the new window while the old one still lives, which no
        // restart does.
        this->window.reset();
        this->window = std::make_unique<MainFrame>(this->services->printerModels, this->services->displayModels);
        this->window->show();
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
    }
    static QByteArray notes() {
        QFile file(QSettings(settingsFormat(), QSettings::UserScope, "Corvane", "Monitors").fileName());
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    // After the program was killed: what it had noted until then stays, and another one may have its number.
    void startAgainWith(const QByteArray& noted) {
        QFile file(QSettings(settingsFormat(), QSettings::UserScope, "Corvane", "Monitors").fileName());
        ASSERT_TRUE(file.open(QFile::WriteOnly | QFile::Truncate));
        // Only the second number is replaced: "Owner=12 3456" becomes "Owner=12 x", which no
        // running program can have.
        file.write(QString::fromUtf8(noted).replace(QRegularExpression("(Owner=\\d+ )\\d+"), "\\1x").toUtf8());
        file.close();
        restart();
    }
    void live() {
        QDir(WorkspaceUtilities::getDisplayCalibrationPath()).removeRecursively();
        const QTemporaryDir folder;
        const QString workflow = folder.filePath("First.dwxf");
        calibrateTo(CIEIlluminant_D65, 120);
        // Saved before the later calibration, so that the first measurement can be opened again
        // when the monitor is set otherwise.
        emit this->window->sgSaveWorkFlow(workflow);
        createProfile();
        expectTruth("calibrated");

        // A new file name must not make the program doubt the profile: the next start has to be
        // silent.
        const QString renamed = QFileInfo(this->profile()).path() + "/Photo.icc";
        ASSERT_TRUE(QFile::rename(this->profile(), renamed));
        restart();
        EXPECT_EQ(this->boxes.join('\n').toStdString(), "");

        calibrateTo(CIEIlluminant_D50, 180);
        createProfile();
        expectTruth("calibrated anew");

        // The workflow was measured at D65 and 120, but the monitor now stands at D50 and 180, so
        // a box has to tell the user.
        emit this->window->sgLoadWorkFlow(workflow);
        createProfile();
        EXPECT_TRUE(heard("set differently since it was measured"));
        expectTruth("first measurement opened");

        loadFirst();
        expectTruth("first setting loaded");
        restart();
        EXPECT_EQ(this->boxes.join('\n').toStdString(), "");
        expectTruth("started again");

        turnByHand();
        expectTruth("turned by hand and given up");

        // The monitor is set anew but gets no new profile. The check must pass on leaving the
        // page, and again after a restart.
        calibrateTo(CIEIlluminant_D65, 160);
        this->window->onHomeButtonClicked();
        this->click("btnDisplayProfiling");
        expectTruth("left without a profile");
        restart();
        expectTruth("started again after that");

        calibrateTo(CIEIlluminant_D65, 120);
        createProfile();
        expectTruth("calibrated once more");

        // The program is killed in the middle.
        this->window->onHomeButtonClicked();
        this->goToMeasurement("btnDisplayProfiling");
        this->start();
        QByteArray noted;
        // The condition copies the notes at each look, so noted ends up as the file was in the
        // middle of the change.
        ASSERT_TRUE(this->goOn([&] {
            noted = notes();
            return noted.contains("\nChanging=");
        }));
        QTest::keyClick(this->page(), Qt::Key_Escape);
        ASSERT_TRUE(waitFor([this] { return !this->page(); }));
        expectTruth("given up");
        // The run above ended in order, so the kill is imitated: the monitor gets another
        // brightness and the notes of the unfinished change come back. Before the previous check,
        // this would spoil it.
        monitor.operate("brightness 90");
        startAgainWith(noted);
        EXPECT_TRUE(heard("no longer fit"));
        expectTruth("killed");
    }
};
