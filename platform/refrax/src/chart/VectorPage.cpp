/*
 * Writes a drawing as a one-page PDF or EPS file, with the device values of its colours scaled to
 * fractions and no profile attached. Both formats share one content stream of PDF operators, in
 * millimetres; the EPS prologue defines those operator names as PostScript procedures, so an
 * operator added to the stream needs a definition there too. The colour space is set ahead of the
 * stream, and its component count has to match the number of values written for each colour.
 */
#include "chart/VectorPage.h"

#include <charconv>

namespace {

constexpr double pointsPerMillimetre = 72 / millimetresPerInch;

// Numbers, each followed by a blank.
std::string numbers(std::span<const double> values) {
    std::string text;
    for (const double value : values) {
        char digits[64];
        std::string_view number(digits,
                                std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, 6).ptr);
        // Fixed notation, as PDF knows no exponents. There is a decimal point in the text, so only
        // zeros behind it go: 12.500000 becomes 12.5, and 100.000000 becomes "100." and then 100.
        number = number.substr(0, number.find_last_not_of('0') + 1);
        text.append(number.ends_with('.') ? number.substr(0, number.size() - 1) : number) += ' ';
    }
    return text;
}

std::string numbers(std::initializer_list<double> values) {
    return numbers(std::span(values));
}

// The colour is a copy, so the caller's values stay as they are. With a full scale of 100, a value
// of 40 is written as 0.4.
std::string fractions(DeviceValues colour, int channels, double fullScale) {
    for (double& value : colour)
        value /= fullScale;
    return numbers(std::span(colour).first(channels));
}

// The page in PDF's operators; the EPS file defines the same names.
std::string contentOf(const Drawing& page, const ChartColours& colours) {
    const auto colour = [&](const DeviceValues& values) {
        return fractions(values, colours.channels(), colours.fullScale());
    };
    const double scale = pointsPerMillimetre;
    // The drawing's y runs downwards and the page's upwards, so the matrix flips it: y = 0 lands
    // at the top edge, y = height at 0. Line ends and joins are round.
    std::string content = numbers({scale, 0, 0, -scale, 0, page.size.height * scale}) + "cm 1 J 1 j\n";
    // Boxes come first, so that strokes lie on top of them.
    for (const auto& [area, values] : page.boxes)
        content += colour(values) + "sc " + numbers({area.left, area.top, area.width, area.height}) + "re f\n";
    for (const Drawing::Strokes& strokes : page.strokes) {
        content += colour(strokes.colour) + "SC " + numbers({strokes.width}) + "w\n";
        for (const Polyline& line : strokes.lines) {
            for (const Point& point : line)
                content += numbers({point.x, point.y}) + (&point == &line.front() ? "m\n" : "l\n");
            content += "S\n";
        }
    }
    return content;
}

std::string processSpace(const ChartColours& colours) {
    return colours.space() == YK_RGB ? "/DeviceRGB" : "/DeviceCMYK";
}

// Names are the user's: nothing in them may end the string or the line.
std::string postScriptString(std::string_view text) {
    // The limit counts bytes of the name, not of its escaped form, as an escape stands for one
    // byte again once it is read.
    constexpr std::size_t longest = 120; // names of level 3 have 127 bytes
    std::string quoted = "(";
    for (const unsigned char byte : text.substr(0, longest)) {
        // Three octal digits: an opening parenthesis is 40, written as \050.
        if (byte < ' ' || byte > '~' || byte == '(' || byte == ')' || byte == '\\')
            quoted += {'\\', char('0' + byte / 64), char('0' + byte / 8 % 8), char('0' + byte % 8)};
        else
            quoted += char(byte);
    }
    return quoted + ")";
}

// Where an extra ink has no plate, its nearest process colour is added to the four.
std::string plateSpace(const ChartColours& colours, std::string& comments) {
    std::string names, substitutes, transform;
    std::vector<DeviceValues> nearest;
    for (const ExtraInk& ink : colours.extraInks()) {
        nearest.push_back(colours.substituteFor(ink));
        const std::string name = postScriptString(ink.name), process = fractions(nearest.back(), 4, 100);
        names += " " + name;
        substitutes += "%%CMYKCustomColor: " + process + name + "\n";
    }
    const int channels = colours.channels();
    // The operands are the inks in the order of the names, the last on top. A process colour
    // begins as its own ink and gains each extra ink times that ink's share: cyan 0.8 with an
    // extra ink at 0.5 that holds 60 % cyan makes 0.8 + 0.5 * 0.6 = 1.1, cut to 1. Each finished
    // result lies on top of the inks, hence the process number in the index.
    for (int process = 0; process < 4; ++process) {
        // The stack holds all inks and the process colours worked out so far.
        transform += std::to_string(channels - 1) + " index ";
        for (int extra = 4; extra < channels; ++extra)
            transform += std::to_string(channels - extra + process) + " index " +
                         numbers({nearest[extra - 4][process] / 100}) + "mul add ";
        transform += "dup 1 gt {pop 1} if\n";
    }
    // Rolls the four results below the inks, which are then popped. With five inks that is "9 4
    // roll" and five pops.
    transform += std::to_string(channels + 4) + " 4 roll";
    for (int ink = 0; ink < channels; ++ink)
        transform += " pop";
    comments += "%%DocumentCustomColors:" + names + "\n" + substitutes;
    return "[/DeviceN [(Cyan) (Magenta) (Yellow) (Black)" + names + "] /DeviceCMYK {\n" + transform + "}]";
}

} // namespace

std::string pdfOf(const Drawing& page, const ChartColours& colours) {
    const std::string space = processSpace(colours);
    const std::string content = space + " cs " + space + " CS\n" + contentOf(page, colours);
    // Objects are numbered by their place here, from 1, and the references inside them rely on
    // that order.
    const std::string objects[] = {
        "<< /Type /Catalog /Pages 2 0 R /ViewerPreferences << /PrintScaling /None >> >>",
        "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
        "<< /Type /Page /Parent 2 0 R /Resources << >> /Contents 4 0 R /MediaBox [" +
            numbers({0, 0, page.size.width * pointsPerMillimetre, page.size.height * pointsPerMillimetre}) + "] >>",
        "<< /Length " + std::to_string(content.size()) + " >>\nstream\n" + content + "\nendstream",
    };
    const std::string count = std::to_string(std::size(objects) + 1);
    // PrintScaling asks the viewer to print at true size; it belongs to PDF 1.6, so the header
    // must not name an earlier version.
    std::string file = "%PDF-1.6\n", table = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (const std::string& object : objects) {
        const std::string offset = std::to_string(file.size());
        // Table entries must be exactly 20 bytes long, with the offset padded to ten digits. The
        // offset is taken before the object is appended.
        table += std::string(10 - offset.size(), '0') + offset + " 00000 n \n";
        file += std::to_string(&object - objects + 1) + " 0 obj\n" + object + "\nendobj\n";
    }
    // The file holds only the header and the objects at this point, so its size is where the table
    // begins.
    return file + table + "trailer\n<< /Size " + count + " /Root 1 0 R >>\nstartxref\n" + std::to_string(file.size()) +
           "\n%%EOF\n";
}

std::string epsOf(const Drawing& page, const ChartColours& colours, std::string_view title) {
    const double width = page.size.width * pointsPerMillimetre, height = page.size.height * pointsPerMillimetre;
    std::string comments = "%!PS-Adobe-3.0 EPSF-3.0\n%%Title: " + postScriptString(title) +
                           "\n%%BoundingBox: " + numbers({0, 0, std::ceil(width), std::ceil(height)}) +
                           "\n%%HiResBoundingBox: " + numbers({0, 0, width, height}) +
                           "\n%%LanguageLevel: 3\n%%Pages: 1\n";
    if (colours.space() != YK_RGB)
        comments += "%%DocumentProcessColors: Cyan Magenta Yellow Black\n";
    // May append ink comments, so it has to run before the header comments are closed below.
    const std::string space = colours.extraInks().empty() ? processSpace(colours) : plateSpace(colours, comments);
    // PostScript has one current colour for fills and strokes, so sc and SC are the same; this
    // works because the content sets a colour before each box and each group of strokes. rectfill
    // paints at once, which leaves f nothing to do.
    return comments +
           "%%EndComments\n%%Page: 1 1\nsave 16 dict begin\n"
           "/cm {6 array astore concat} bind def /J /setlinecap load def /j /setlinejoin load def\n"
           "/sc /setcolor load def /SC /setcolor load def /w /setlinewidth load def\n"
           "/re /rectfill load def /f {} def /m /moveto load def /l /lineto load def /S /stroke load def\n" +
           space + " setcolorspace\n" + contentOf(page, colours) + "end restore showpage\n%%Trailer\n%%EOF\n";
}
