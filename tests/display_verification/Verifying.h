#pragma once

#include "display_measurement/Run.h"

#include <QAbstractButton>
#include <QComboBox>

// A user who verifies the simulated monitor.
class Verifying : public RunTest {
protected:
    template<class Part = QWidget>
    Part* shown(const char* name) const { // several pages have parts of one name
        for (Part* const candidate : window->findChildren<Part*>(QLatin1String(name))) {
            if (candidate->isVisible())
                return candidate;
        }
        return nullptr;
    }

    template<class Page>
    static Page* pageOf() { // it is no part of the window before it has been shown
        for (QWidget* const widget : QApplication::allWidgets()) {
            if (auto* const found = qobject_cast<Page*>(widget))
                return found;
        }
        return nullptr;
    }

    void choose(const char* name, int index) const {
        QComboBox* const box = shown<QComboBox>(name);
        ASSERT_TRUE(box) << name;
        box->setCurrentIndex(index);
        emit box->activated(index);
    }

    void startRun() const {
        ASSERT_TRUE(waitFor([this] { return shown("btnStartMeasurement") != nullptr; }));
        shown<QAbstractButton>("btnStartMeasurement")->click();
        ASSERT_TRUE(page());
    }
};
