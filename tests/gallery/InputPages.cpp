/*
 * Builds two gallery pages of input controls: sliders and check boxes on one, combo boxes, line
 * edits, buttons and labels on the other. A shared table pairs each state's caption with a
 * function that puts a widget into that state, so a new entry appears in every row that loops over
 * it. The page functions add the widget first and then apply the state.
 */
#include "Exhibits.h"
#include "Pages.h"

#include "widgets/RowanStyleSliderWidget.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

namespace {

// The functions take a plain QWidget, which lets one table serve all the kinds of control.
const QVector<QPair<QString, void (*)(QWidget*)>> States = {
    {QStringLiteral("normal"), [](QWidget*) {}},
    {QStringLiteral("hover"), [](QWidget* widget) { hover(widget); }},
    {QStringLiteral("disabled"), [](QWidget* widget) { widget->setEnabled(false); }},
};

// The value goes in last, when decimals and both limits are already in place.
RowanStyleSliderWidget* slider(float lower, float upper, float value, int decimals = 0) {
    auto* result = new RowanStyleSliderWidget;
    result->setNumDecimal(decimals);
    result->setUpperLimit(upper);
    result->setLowerLimit(lower);
    result->setData(value);
    return result;
}

// Makes six buttons, three states unchecked and then three checked. Button needs a constructor
// that takes a text and a parent.
template<typename Button>
void addButtons(Exhibits& page, const QString& title) {
    page.startRow(title);
    for (const bool checked : {false, true}) {
        for (const auto& [state, apply] : States) {
            auto* frame = new QWidget; // or the radio buttons would exclude each other
            auto* button = new Button(QStringLiteral("Uniformity"), frame);
            button->setChecked(checked);
            page.add(frame, state, {110, 20});
            // Applied to the button and not to its frame, because the hover attribute is not
            // passed on to children.
            apply(button);
        }
    }
}

} // namespace

QWidget* inputsPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("RowanStyleSliderWidget"));
    constexpr QSize row(232, 24);
    page->add(slider(0, 100, 0), QStringLiteral("at the lower limit"), row);
    page->add(slider(0, 100, 50), QStringLiteral("between"), row);
    page->add(slider(0, 100, 100), QStringLiteral("at the upper limit"), row);
    page->startRow();
    page->add(slider(-120, 120, -87.5, 1), QStringLiteral("decimals"), row);
    auto* texts = slider(0, 2, 1);
    texts->setUseText(true);
    texts->setTextList({QStringLiteral("None"), QStringLiteral("Medium"), QStringLiteral("High")});
    // slider() set the value before there were any texts, so the control is brought up to date
    // once the list is complete. The limits 0 to 2 match the three entries.
    texts->updateControl();
    page->add(texts, QStringLiteral("texts"), row);
    page->add(slider(0, 20000, 20000), QStringLiteral("disabled"), row)->setEnabled(false);

    addButtons<QCheckBox>(*page, QStringLiteral("Check boxes"));
    addButtons<QRadioButton>(*page, QStringLiteral("Radio buttons"));
    return page->finish();
}

QWidget* rolesPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("Combo boxes, line edits"));
    for (const auto& [state, apply] : States) {
        auto* box = new QComboBox;
        box->addItem(QStringLiteral("CMYK Printer"));
        page->add(box, state, {120, 22});
        apply(box);
    }
    // add() returns the line edit it was given, so the state can be applied in the same statement.
    for (const auto& [state, apply] : States)
        apply(page->add(new QLineEdit(QStringLiteral("Profile 1")), state, {120, 22}));

    page->startRow(QStringLiteral("Push buttons by role"));
    // The style sheet is given a bare role name instead of CSS rules. The same string is the
    // caption, so a wrong look can be traced to its role.
    for (const char* role : {"btn_workflow", "inkbutton", "expandablebutton", "minibutton", "mac_btn_single"}) {
        auto* button = new QPushButton(QStringLiteral("Measure"));
        button->setStyleSheet(QLatin1String(role));
        page->add(button, QLatin1String(role), {90, 22});
    }
    // No text, as these are 22 pixels square.
    for (const char* role : {"btn_plus", "btn_minus"}) {
        auto* button = new QPushButton;
        button->setStyleSheet(QLatin1String(role));
        page->add(button, QLatin1String(role), {22, 22});
    }

    page->startRow(QStringLiteral("Labels by role"));
    // Added without a size, so each label takes the room its font needs. The headline role is also
    // the one startRow() gives to its titles.
    for (const char* role : {"datalabel", "headline", "tinyfont", "gray_text", "warning_bold", "boldwhitelabel"}) {
        auto* label = new QLabel(QStringLiteral("Luminance"));
        label->setStyleSheet(QLatin1String(role));
        page->add(label, QLatin1String(role));
    }
    return page->finish();
}
