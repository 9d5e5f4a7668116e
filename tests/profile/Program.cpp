/*
 * Gives the test program the resources, names, strings, style and style sheet that the widgets
 * under test expect.
 */
#include "Resources.h"
#include "foundation/Customization.h"
#include "widgets/QOcProxyStyle.h"
#include "workflow/StringsFactory.h"

#include <QApplication>
#include <QFile>
#include <gtest/gtest.h>

namespace {

// What the application has when its first window appears.
class Program : public testing::Environment {
    void SetUp() override {
        initResources();
        QCoreApplication::setOrganizationName(Customization::instance()->firmName());
        QCoreApplication::setApplicationName(Customization::instance()->productName());
        StringsFactory::getInstance()->initStrings();
        QApplication::setStyle(new QOcProxyStyle);
        QFile style(":/stylesheet.qss");
        ASSERT_TRUE(style.open(QFile::ReadOnly));
        qApp->setStyleSheet(QString::fromLatin1(style.readAll()));
    }
};

// Registered while statics are initialised, but SetUp runs only with the tests, when qApp has to
// exist. GoogleTest owns and deletes the object.
const auto* const program = testing::AddGlobalTestEnvironment(new Program);

} // namespace
