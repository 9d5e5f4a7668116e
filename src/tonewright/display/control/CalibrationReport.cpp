/*
 * Builds the rich text that the monitor pages show about a calibration. Small helpers make rows
 * and wrap them in a table with fixed styles, and the public functions put these together. The
 * summary asks the controller for the name of each target first and falls back to its number; a
 * target with neither gets no row.
 */
#include "display/control/CalibrationReport.h"

#include "display/measurement/BaseDisplayController.h"
#include "foundation/NumberText.h"

namespace {

constexpr QLatin1String HTM_TABLE_START{"<html><head></head><body><br/><table>"};
constexpr QLatin1String HTM_TABLE_END{"</table></body></html>"};
constexpr QLatin1String HTM_TABLE_ROW{"<tr><td style=\"%1\">%2</td></tr>"};
constexpr QLatin1String HTM_LINE_SKIP{"<br/>"};
constexpr QLatin1String CSS_BOLD_ORANGE{"color:          rgb(255,128,0); font-weight:    bold; "};
constexpr QLatin1String CSS_NORMAL{"padding-left:   20px; padding-right:  20px; padding-bottom:  3px; "};
constexpr QLatin1String CSS_MATRIX_CELL{"padding-right:  10px; padding-bottom:  3px; "};

QString cssHeader() {
    return CSS_NORMAL + CSS_BOLD_ORANGE;
}

QString table(const QString& rows) {
    return HTM_TABLE_START + rows + HTM_TABLE_END;
}

QString heading(const QString& text) {
    return HTM_TABLE_ROW.arg(cssHeader(), text);
}

// Paths come from files and folders, and may look like markup.
QString line(const QString& text) {
    // Both texts go into one arg() call, so a percent sign with a digit in a path isn't taken for
    // a place marker.
    return HTM_TABLE_ROW.arg(CSS_NORMAL, text.toHtmlEscaped());
}

// Nothing for what isn't known.
QString textRow(const QString& label, const QString& value) {
    // The value goes in as markup, since formatColorMatrix() passes a whole table. A caller with
    // plain text from outside has to escape it first, as line() does.
    return value.isEmpty()
               ? QString()
               : QStringLiteral("<tr><td style=\"%1\">%2</td><td>%3</td></tr>").arg(cssHeader(), label, value);
}

} // namespace

QString CalibrationReport::formatCalibrationData(BaseDisplayController& controller) {
    QString space, white, luminance, gamma;
    controller.colorSpaceName(space);
    // Numbers are asked for only if there is no name. A white point is shown as its colour
    // temperature, without the fraction: 6503.7 becomes "6503K". Where no temperature can be found
    // for it, x and y are shown instead.
    if (double x = 0, y = 0; !controller.whitePointName(white) && controller.whitePoint(x, y)) {
        YKCT::XYZColorValue xyz;
        double kelvin = 0;
        white = YKCT::YxyColorValue(1, x, y).convertTo(xyz) && xyz.colorTemperature(kelvin)
                    ? tr("%1K").arg(int(kelvin))
                    : QStringLiteral("x=%1, y=%2").arg(NumberText::plain(x), NumberText::plain(y));
    }
    if (double value = 0; !controller.luminanceName(luminance) && controller.luminance(value))
        luminance = NumberText::plain(value) + QStringLiteral(" cd/m²");
    if (double value = 0; !controller.gammaName(gamma) && controller.gamma(value))
        gamma = NumberText::plain(value);
    // Rows without a value are empty strings, so they vanish here and leave no gap in the table.
    return table(textRow(tr("Color Space:"), space) + textRow(tr("White Point:"), white) +
                 textRow(tr("Luminance:"), luminance) + textRow(tr("Gamma:"), gamma));
}

QString CalibrationReport::formatFailProfile(const QString& profile) {
    return HTM_LINE_SKIP +
           table(heading(tr("Warning: Could not find the associated profile file:")) + line(profile) + line({}) +
                 line(tr("You can still load the calibration, but accuracy may be impaired.")));
}

QString CalibrationReport::formatFailData(const QString& file) {
    return table(heading(tr("Could not load calibration file:")) + line(file) + line({}) +
                 heading(tr("File format error.")));
}

QString CalibrationReport::formatHeading(const QString& text) {
    return table(heading(text));
}

QString CalibrationReport::formatColorMatrix(const std::vector<double>& matrix) {
    QString lines;
    for (std::size_t i = 0; i < matrix.size(); ++i) {
        // Three cells make a row: indexes 0, 3 and 6 open one, and 2, 5 and 8 close it. Without a
        // multiple of three values the last row would stay open.
        lines += QStringLiteral("%1<td style=\"%2\">%3</td>%4")
                     .arg(QLatin1String(i % 3 ? "" : "<tr>"), CSS_MATRIX_CELL, NumberText::fixed(matrix[i], 4),
                          QLatin1String(i % 3 == 2 ? "</tr>" : ""));
    }
    return textRow(tr("Color Matrix:"), "<table>" + lines + "</table>");
}
