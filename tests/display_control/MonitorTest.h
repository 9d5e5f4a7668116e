/*
 * Lets tests run a complete calibration on the simulated monitor and look at what the window
 * shows. A test calls measure() first and saveProfile() after it, because saving continues from
 * the page where the measurement ended. The helpers that look for widgets by name skip hidden
 * ones.
 */
#pragma once

#include "display_measurement/Run.h"
#include "support/MonitorLight.h"

#include <QComboBox>

// A user whose monitor calibrates itself.
class MonitorTest : public RunTest {
protected:
    explicit MonitorTest(bool isBasic = false)
        : RunTest(isBasic) {
        adjustsByHand = false;
        options.setCalibrationPreset(DisplayProfileOptionsInfo::DisplayPreset_Calibration1);
    }
    // The simulated monitor outlives the fixture, so a test that made it refuse or unplugged it
    // has to leave it usable for the next one.
    ~MonitorTest() override {
        monitor.operate("accept");
        monitor.operate("plug");
    }

    void measure() {
        start();
        ASSERT_TRUE(page()) << said();
        ASSERT_TRUE(goOn()) << instruction().toStdString() << said();
    }

    void saveProfile() {
        const QString former = profile();
        click("_nextButton");
        click("createProfileButton");
        ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); })) << said();
    }

    // Of the page that is shown: several have parts of the same names.
    template<class Part = QWidget>
    Part* shown(const char* name) const {
        for (Part* const found : window->findChildren<Part*>(name))
            if (found->isVisible())
                return found;
        return nullptr;
    }
    std::string shownText(const char* name) const {
        const QWidget* const found = shown(name);
        return found ? (found->property("text").toString() + found->property("plainText").toString()).toStdString()
                     : "";
    }
    void choose(const char* list, const QString& entry) const {
        QComboBox* const box = shown<QComboBox>(list);
        const int index = box->findText(entry, Qt::MatchContains);
        ASSERT_GE(index, 0) << entry.toStdString();
        box->setCurrentIndex(index);
        // Qt sends activated only when a user picks an entry, so setting the index alone would not
        // reach a slot connected to it.
        emit box->activated(index);
    }

    std::string said() const { return boxes.join('\n').toStdString(); }

    simulation::Monitor& monitor = *simulation::world().monitor;
};
