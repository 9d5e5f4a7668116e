#include "Resources.h"
#include "foundation/Customization.h"
#include "foundation/UpperRooms.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkFlow.h"

#include <QApplication>
#include <QFile>
#include <gtest/gtest.h>

namespace {

struct Bridge : UpperRooms {
    WorkFlow* makeWorkFlow(WorkflowClass which, eWorkflowType type) const override {
        return WorkFlow::make(which, type).release();
    }
};

// What the application has when its first window appears.
class Program : public testing::Environment {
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

const auto* const program = testing::AddGlobalTestEnvironment(new Program);

} // namespace
