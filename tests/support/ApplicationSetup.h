#pragma once

#include "Resources.h"
#include "foundation/Customization.h"
#include "support/PlainRooms.h"
#include "workflow/StringsFactory.h"

#include <QApplication>
#include <QFile>
#include <gtest/gtest.h>
#include <optional>

// What the application has when its first window appears. Bridge is the way from the edition to the rooms above it.
template<class Bridge>
class ApplicationSetup : public testing::Environment {
    void SetUp() override {
        initResources();
        _bridge.emplace();
        QCoreApplication::setOrganizationName(Customization::instance()->firmName());
        QCoreApplication::setApplicationName(Customization::instance()->productName());
        StringsFactory::getInstance()->initStrings();
        QFile style(":/stylesheet.qss");
        ASSERT_TRUE(style.open(QFile::ReadOnly));
        qApp->setStyleSheet(QString::fromLatin1(style.readAll()));
    }

    std::optional<Bridge> _bridge;
};
