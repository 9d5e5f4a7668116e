#include "Resources.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

namespace {

// The pictures and names that the application has when its first window appears.
class Program : public testing::Environment {
    void SetUp() override {
        initResources();
        QCoreApplication::setOrganizationName("Norvik");
        QCoreApplication::setApplicationName("Tonewright");
    }
};

const auto* const program = testing::AddGlobalTestEnvironment(new Program);

} // namespace
