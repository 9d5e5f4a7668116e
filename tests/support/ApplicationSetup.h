#pragma once

#include "Resources.h"
#include "foundation/Customization.h"
#include "foundation/UpperRooms.h"
#include "workflow/StringsFactory.h"

#include <QApplication>
#include <QFile>
#include <gtest/gtest.h>
#include <memory>

// What the application has when its first window appears. Bridge is the way from the edition to the rooms above it.
template<class Bridge>
class ApplicationSetup : public testing::Environment {
    void SetUp() override {
        initResources();
        UpperRooms::install(std::make_unique<Bridge>());
        QCoreApplication::setOrganizationName(Customization::instance()->firmName());
        QCoreApplication::setApplicationName(Customization::instance()->productName());
        StringsFactory::getInstance()->initStrings();
        QFile style(":/stylesheet.qss");
        ASSERT_TRUE(style.open(QFile::ReadOnly));
        qApp->setStyleSheet(QString::fromLatin1(style.readAll()));
    }
};
