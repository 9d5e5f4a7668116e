/*
 * Works the start page's selector through the fixture's window: it closes and opens a section,
 * picks printers in the menu and looks at what the model and the buttons make of them. Two tests
 * put a second window in place of the fixture's, built from the same services, because what is
 * remembered has to outlive the window.
 */
#include "Window.h"

#include "foundation/ChromaforgeSettings.h"
#include "workflow/WorkflowModel.h"

#include <QComboBox>

// This edition hides the printer workflows, so their part of the selector is looked at without showing it.

TEST_F(WindowTest, RemembersWhichSectionsAreOpen) {
    click("displayWidgetButton");
    EXPECT_FALSE(isShown("displayWidget"));
    // The new window is built before the assignment destroys the old one, so for a moment there
    // are two.
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    EXPECT_FALSE(isShown("displayWidget"));
    click("displayWidgetButton");
    EXPECT_TRUE(isShown("btnDisplayProfiling"));
}

TEST_F(WindowTest, FitsTheWorkflowsToThePrinter) {
    struct {
        const char* printer;
        TestChartColorSpace space;
        bool hasBrighteners, hasLinearization;
    } const cases[] = {
        {"RGB Printer", TestChartColorSpace_RGB, true, false},
        {"CMYK Printer", TestChartColorSpace_CMYK, true, true},
        {"CMYK+2 Printer", TestChartColorSpace_CMYKPlus2, false, false},
    };
    auto* const menu = part<QComboBox>("cbColorSpace");
    for (const auto& expected : cases) {
        const int row = menu->findText(expected.printer);
        menu->setCurrentIndex(row);
        // setCurrentIndex alone doesn't emit activated, which Qt keeps for a choice made by the
        // user.
        emit menu->activated(row);
        EXPECT_EQ(WorkflowModel::getColorSpace(), expected.space);
        EXPECT_EQ(part("btnPrinterOBCProfiling")->isEnabledTo(window.get()), expected.hasBrighteners);
        EXPECT_EQ(part("btnPrinterLinearization")->isEnabledTo(window.get()), expected.hasLinearization);
    }
}

// A printer that was chosen once and isn't there, or of which the print system says nothing yet
TEST_F(WindowTest, TakesAPrinterThatIsBackAgain) {
    ChromaforgeSettings::getInstance()->setDeviceSelectionIndex(9);
    ChromaforgeSettings::getInstance()->setDeviceSelection("Attic");
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    auto* const menu = part<QComboBox>("cbColorSpace");
    EXPECT_EQ(menu->currentText(), "RGB Printer");
    click("btnDisplayProfiling");
    // The stored name has outlived the fallback to RGB Printer: coming home finds it once the menu
    // has the item.
    menu->addItem("Attic", false);
    window->onHomeButtonClicked();
    EXPECT_EQ(menu->currentText(), "Attic");
}
