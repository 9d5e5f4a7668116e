/*
 * Checks the way from a CxF document to the binary fandeck at two points: the error code that the
 * fandeck::Fandeck constructor stores, and the bytes that ConvertFandeckToDeviceFormat returns.
 * Documents come from sampleFandeck(), often with one text replaced, or from documentOf(), which
 * completes what a test gives it. In hex(), quotes stand for single bytes and brackets for UTF-16
 * with the low byte first. A document that can't be read gives an empty result, while a SKU or
 * text that can't be stored throws.
 */
#include "Rig.h"

#include "fandeck/Converter.h"
#include "fandeck/DeviceFormat.h"
#include "fandeck/Fandeck.h"

using namespace OstwickPellam::DeviceDriver::Brightfang;

namespace {

std::string fandeckOf(const std::string& parts) {
    return "<Fandeck xmlns='urn:any/CxF-Fandeck-1.0'>" + parts + "</Fandeck>";
}

// The parts that a fandeck must have are added, empty.
std::string documentOf(std::string parts, const std::string& colours = {}) {
    // The search leaves out the '>', so a tag with attributes counts as present, too. Missing
    // parts go behind the given ones: Pages alone becomes Pages, Identification, Colors. That
    // works because the reader accepts these parts in a different order.
    for (const std::string part : {"<Identification><Name/></Identification>", "<Colors></Colors>", "<Pages></Pages>"})
        if (parts.find(part.substr(0, part.find('>'))) == parts.npos)
            parts += part;
    const std::string objects = "<c:Resources><c:ObjectCollection><c:Object ObjectType='' Name='' Id='o'>"
                                "<c:CreationDate>2012-01-01T12:00:00</c:CreationDate>" +
                                colours + "</c:Object></c:ObjectCollection></c:Resources>";
    return "<c:CxF xmlns:c='http://colorexchangeformat.com/CxF3-core'>" + objects + "<c:CustomResources>" +
           fandeckOf(parts) + "</c:CustomResources></c:CxF>";
}

} // namespace

TEST(FandeckFile, IsLaidOutByteForByte) {
    const std::string unused = "00401CC6 00401CC6 00401CC6 "; // -10000 three times
    // A block starts with the count of the bytes behind it. The table's 0x13A is 314: 24 for six
    // counts, 48 for 12 columns, and rows of 4 + 78, 4 + 84 and 4 + 68. A change within a row thus
    // changes two counts. Texts count bytes, not characters, so Mini has 0800.
    const Bytes expected = hex(
        "'fndk' 00000200"
        // identification: name, edition, supplier, GUID, version, SKU, short name, 0, one name of a region
        "2E000000 0800[Mini] 0000 0000 0400[g1] 0200[2] 0400[S1] 0200[M] 0000 0100 0200 0400[EU]"
        // harmony methods
        "10000000 01000000 01000000 0000 0400[Up]"
        // table: 1 normal, 1 excluded, 1 ingredient, 2 colours, 2 names, 12 columns
        "3A010000 01000000 01000000 01000000 02000000 02000000 0C000000"
        "01000100 01000200 00000000 64000000 65000000 67000000 09000200 C8000100 05000500 03000200 07000000 2F011000"
        // page 9: excluded, with XYZ and a harmony
        "4E000000" +
        unused +
        "0000A042 0000803F 00008042  01  0800 4700 FC00 34D8 1EDD  0200[9]  0000"
        "0000803F 00000040 0000003F  08000000 01000000 0000 0100  000000  00000000  00000000  0000"
        // page 10: sRGB, CMYK, a formula and a second note
        "54000000 00004842 000000C2 000080C2  00007042 000000C2 000000C2  00  0600[Sky]  0400[10]  0200[A]"
        "00000000 00000000 00000000  00000000  01A0FF  630A0002  08000000 02000000 00004841  0400[ok]"
        // the ingredient
        "44000000" +
        unused + unused +
        "02  0800[Blue]  0000  0000"
        "00000000 00000000 00000000  00000000  000000  00000000  00000000  0000");
    // In the formula, 02000000 is the zero-based place of the ingredient's row, and 00004841 is
    // 12.5, which the sample writes as +12.5.
    EXPECT_EQ(ConvertFandeckToDeviceFormat(sampleFandeck(), "S1"), expected);
}

TEST(FandeckFile, NeedsAReadableDocumentAndTextsThatFit) {
    EXPECT_TRUE(ConvertFandeckToDeviceFormat("", "S").empty());
    EXPECT_TRUE(ConvertFandeckToDeviceFormat(sampleFandeck().substr(0, 2500), "S").empty());
    EXPECT_THROW(ConvertFandeckToDeviceFormat(sampleFandeck(), "\xC3"), std::invalid_argument);
    // 32768 characters take 65536 bytes in UTF-16, one more than a length of two bytes can hold.
    const std::string longName = "<Identification><Name>" + std::string(32768, 'n') + "</Name></Identification>";
    EXPECT_THROW(ConvertFandeckToDeviceFormat(documentOf(longName), "S"), std::length_error);
    std::string samples;
    // The page name fits its own length with 60000 bytes, but the row of each sample repeats it.
    // 2500 rows exceed 150,000,000 bytes, so the whole is limited as well as the single text.
    for (int i = 0; i < 2500; ++i)
        samples += "<Sample ColorId='' ObjectId='' Row='' Column=''/>";
    const std::string longPage =
        "<Pages><Relations/><Page Name='" + std::string(30000, 'n') + "'>" + samples + "</Page></Pages>";
    EXPECT_THROW(ConvertFandeckToDeviceFormat(documentOf(longPage), "S"), std::length_error);
    // Without content the table still has six counts and four columns: 24 + 16 = 40, or 0x28.
    EXPECT_EQ(ConvertFandeckToDeviceFormat(documentOf(""), "S"),
              hex("'fndk' 00000200 14000000 0000 0000 0000 0000 0000 0200[S] 0000 0000 0000  00000000  28000000"
                  "00000000 00000000 00000000 00000000 00000000 04000000 01000100 01000200 00000000 64000000"));
}

TEST(FandeckFile, IsMadeOfAWholeFandeckOrNotAtAll) {
    // Changes the first match in a fresh copy. If the sample lacks the text, find gives npos and
    // replace throws std::out_of_range, so a case can't pass unnoticed without its change.
    const auto converted = [](const std::string& before, const std::string& after) {
        std::string document = sampleFandeck();
        return ConvertFandeckToDeviceFormat(document.replace(document.find(before), before.size(), after), "S");
    };
    const std::pair<std::string, std::string> faults[] = {
        {"CxF-Fandeck-1.0", "something-else"},
        {"<fd:Sample ColorId=\"c2\"", "<fd:Sample"},
        {">Numeric<", ">numeric<"},
        {"+12.5", "12,5"},
        {"<fd:Name>Mini</fd:Name>", ""},
    };
    for (const auto& [before, after] : faults)
        EXPECT_TRUE(converted(before, after).empty()) << before;
    EXPECT_TRUE(ConvertFandeckToDeviceFormat("<CxF xmlns='http://colorexchangeformat.com/CxF3-core'/>", "S").empty());

    // What a later schema adds costs nothing of what stands behind it.
    const Bytes whole = ConvertFandeckToDeviceFormat(sampleFandeck(), "S");
    // The added element has a child, so skipping it must go on to its own end tag. Equal bytes
    // show that the known element behind it was still read.
    for (const std::string tag : {"<fd:Identification>", "<fd:Pages>", "<fd:PageOrder>", "<fd:Sample ", "<fd:Harmony ",
                                  "<fd:Amount ", "<fd:FandeckName>", "<fd:SpecialColors>", "<fd:Note "})
        EXPECT_EQ(converted(tag, "<fd:Later><fd:More/></fd:Later>" + tag), whole) << tag;
    EXPECT_EQ(converted("<fd:Sample ", "<fd:Sample Gloss='1' "), whole);
}

TEST(FandeckFile, OrdersSamplesAsTheFandeckSays) {
    // Sorts the rows by where the converted file holds their texts. The length belongs to the
    // search: "9" is 0200 3900 and so isn't found in "9a", which is 0400 3900 6100. It is built
    // from one byte, so rows must be ASCII and shorter than 128 characters.
    const auto order = [](const std::string& rule, const std::vector<std::string>& rows) {
        std::string parts = "<Pages><Relations><RowOrder>" + rule + "</RowOrder></Relations><Page>";
        for (const std::string& row : rows)
            parts += "<Sample ColorId='' Row='" + row + "'/>";
        const Bytes file = ConvertFandeckToDeviceFormat(documentOf(parts + "</Page></Pages>"), "");
        std::vector<std::string> sorted = rows;
        std::ranges::sort(sorted, {}, [&](const std::string& row) {
            return std::ranges::search(file, Bytes{std::uint8_t(2 * row.size()), 0} + hex("[" + row + "]")).begin();
        });
        return sorted;
    };
    using testing::ElementsAre;
    // "9a" counts as 9 and stays before "9" as in the document, so equal numbers keep their order.
    // "nan" must not act as a floating-point NaN, which can't be ordered.
    EXPECT_THAT(order("Numeric", {"10", "9a", "9", "nan", "-1.5"}), ElementsAre("-1.5", "nan", "9a", "9", "10"));
    EXPECT_THAT(order("Alphabetic", {"B", "a", "AA", "A"}), ElementsAre("A", "AA", "B", "a"));
    EXPECT_THAT(order("ElementOrder", {"B", "a", "A"}), ElementsAre("B", "a", "A"));
}

TEST(FandeckFile, GivesEachColourValueItsColumn) {
    const auto rgb = [](const std::string& kind, const std::string& range) {
        return "<c:ColorValues><c:" + kind + " ColorSpecification='x.F2-2'><c:MaxRange>" + range +
               "</c:MaxRange><c:R>1</c:R><c:G>2</c:G><c:B>259</c:B></c:" + kind + "></c:ColorValues>";
    };
    const auto inks = [](const std::string& kind, const std::string& attributes, const std::string& more = {}) {
        return "<c:DeviceColorValues><c:" + kind + " " + attributes + "><c:Cyan>1</c:Cyan><c:Magenta>2</c:Magenta>" +
               "<c:Yellow>3</c:Yellow><c:Black>4</c:Black>" + more + "</c:" + kind + "></c:DeviceColorValues>";
    };
    // column holds the four bytes expected behind the fixed columns, and value the end of the row;
    // both are empty if the colour is left out. The range helps to choose the column: Adobe RGB
    // has 0600 up to 255 but 0B00 up to 100. Values are cut to a whole number and its low byte:
    // 259 is 0x103 and gives 03, -1.9 becomes -1 and gives FF.
    const struct {
        std::string colours, column, value;
    } cases[] = {
        {rgb("ColorSRGB", "100"), "0A000600", "010203"},
        {rgb("ColorSRGB", "1"), "", ""},
        {rgb("ColorAdobeRGB", "255"), "06000600", "010203"},
        {rgb("ColorAdobeRGB", "100"), "0B000600", "010203"},
        {"<c:ColorValues><c:CustomColorSpace Name='' ColorSpecification='?'><c:Value Label=''>-1.9</c:Value>"
         "</c:CustomColorSpace></c:ColorValues>",
         "08000000", "FF"},
        {"<c:ColorValues><c:ColorCIELab ColorSpecification='CS-REF.D65-10'><c:L>1</c:L><c:A>0</c:A><c:B>2</c:B>"
         "</c:ColorCIELab></c:ColorValues>",
         "02000200", "0000803F 00000000 00000040"},
        {inks("ColorCMYK", "Name='Standard' ColorSpecification='CS-REF.D50-2'"), "03000100", "00000000"},
        {inks("ColorCMYK", "Name='Other' ColorSpecification='CS-REF.D65-2'"), "", ""},
        {inks("ColorChromadexSexton", "ColorSpecification='CS-REF.D65-2'",
              "<c:Orange>5</c:Orange><c:Green>6</c:Green>"),
         "04000000", "010203040506"},
    };
    for (const auto& [colours, column, value] : cases) {
        const Bytes file = ConvertFandeckToDeviceFormat(
            documentOf("<Pages><Page><Sample ColorId='' ObjectId='o'/></Page></Pages>", colours), "");
        const Bytes row = hex("00401CC6 00401CC6 00401CC6 00401CC6 00401CC6 00401CC6 00 0000" + value);
        // Column, row length and row are searched in one piece, so an unexpected column would
        // break the match. Three bytes of sRGB make a row of 27 + 3 = 30 bytes.
        EXPECT_TRUE(holds(file, hex("64000000" + column) + Bytes{std::uint8_t(row.size()), 0, 0, 0} + row)) << colours;
    }
}

TEST(FandeckFile, KeepsNotesOfUnknownLanguagesWithTheirColours) {
    const Bytes file = ConvertFandeckToDeviceFormat(
        documentOf(
            "<Pages><Page><Sample ColorId='a'/><Sample ColorId='b'/></Page></Pages><Supplements><CustomColorNotes>"
            "<Notes xml:lang='xx'><Color ColorId='b'/><Color ColorId='a'><Note Kind=''>A</Note></Color></Notes>"
            "<Notes xml:lang='yy'><Color ColorId='b'><Note Kind=''>B</Note></Color></Notes>"
            "</CustomColorNotes></Supplements>"),
        "");
    // Both languages share one column, as the row length follows it at once. 0x1F is 31: 24 bytes
    // of numbers, one for the kind, two for the empty name, four for the note. The empty entry for
    // b under xx must not keep out the B under yy.
    EXPECT_TRUE(holds(file, hex("64000000 2E010000 1F000000")));
    EXPECT_TRUE(holds(file, hex("00 0000 0200[A] 1F000000")));
    EXPECT_TRUE(holds(file, hex("00 0000 0200[B]")));
}

TEST(FandeckReading, RefusesWhatTheSchemaDoesNotAllow) {
    const std::string head = "<Identification><Name>n</Name></Identification><Colors/>", whole = head + "<Pages/>";
    const auto harmony = [&](const std::string& xml) {
        return fandeckOf(whole + "<ColorHarmonies>" + xml + "</ColorHarmonies>");
    };
    const auto supplement = [&](const std::string& xml) {
        return fandeckOf(whole + "<Supplements>" + xml + "</Supplements>");
    };
    const auto amount = [&](const std::string& text) {
        return fandeckOf(whole + "<ColorFormulas><Formula ColorId=''><Amount IngredientId=''>" + text +
                         "</Amount></Formula></ColorFormulas>");
    };
    const auto relations = [&](const std::string& xml) {
        return fandeckOf(head + "<Pages><Relations>" + xml + "</Relations></Pages>");
    };
    // The number is the expected code, 0 if the document is read. Reading ends with the root, so
    // rubbish behind it doesn't matter. The first 97 characters end right behind the Colors
    // element, which gives 34 as for a document that breaks off; a closed fandeck without Pages
    // gives 21. Spaces around a boolean are dropped, those before an order aren't. Amounts are
    // plain decimals: -.5 is one, 1e3 isn't.
    const std::pair<std::string, int> cases[] = {
        {fandeckOf(whole) + "<rubbish", 0},
        {fandeckOf("<Pages></Pages>" + head), 0},
        {" <!-- -->", 34},
        {fandeckOf(whole).substr(0, 97), 34},
        {"<Fandeck/>", 16},
        {"<Fandeck xmlns='/CxF-Fandeck-1.0x'/>", 16},
        {fandeckOf(""), 32},
        {fandeckOf("<Identification/>"), 32},
        {fandeckOf(head), 21},
        {fandeckOf("<Identification><Edition/></Identification>"), 21},
        {fandeckOf(whole + "<Colors/>"), 2},
        {fandeckOf(whole + "text"), 30},
        {fandeckOf(head + "<Pages></Page>"), 10},
        {fandeckOf(head + "<Pages><Page/><Relations/></Pages>"), 10},
        {fandeckOf(head + "<Pages><Page><Sample ColorId=''>x</Sample></Page></Pages>"), 10},
        {relations("<RowOrder>Numeric</RowOrder><PageOrder>Alphabetic</PageOrder>"), 0},
        {relations("<RowOrder>Numeric</RowOrder><RowOrder>Numeric</RowOrder>"), 2},
        {relations("<RowOrder> Numeric</RowOrder>"), 38},
        {harmony("<Methods><Method Id='' xmlns:i='http://www.w3.org/2001/XMLSchema-instance' i:nil='1'/></Methods>"),
         0},
        {harmony("<Methods><Method/></Methods>"), 25},
        {harmony("<Methods><Method Id='' Id=''/></Methods>"), 3},
        {harmony("<Methods><Method Id='' xml:lang='en'/></Methods>"), 39},
        {harmony("<Methods><Method Id=''><b/></Method></Methods>"), 10},
        {harmony("<Color ColorId=''><Harmony ColorId='' MethodId='' Primary=' 1 '/></Color>"), 0},
        {harmony("<Color ColorId=''><Harmony ColorId='' MethodId='' Primary='yes'/></Color>"), 35},
        {harmony("<Color ColorId=''><Harmony ColorId=''/></Color>"), 25},
        {amount("-.5"), 0},
        {amount(""), 35},
        {amount("."), 35},
        {amount("1e3"), 35},
        {supplement("<ShortNames/><SpecialColors/>"), 0},
        {supplement("<Other/>"), 30},
        {supplement("<ShortNames><Color/></ShortNames>"), 0},
        {supplement("<ShortNames><Other/></ShortNames>"), 10},
        {supplement("<LocalizedNames><Names xml:lang=''><Color/></Names></LocalizedNames>"), 25},
        {supplement("<LocalizedNames><Names/></LocalizedNames>"), 25},
        {supplement("<CustomColorNotes><Notes xml:lang=''/><Layout Device=''/></CustomColorNotes>"), 10},
    };
    for (const auto& [xml, code] : cases) {
        lmx::elmx_error error = lmx::no_error;
        const fandeck::Fandeck fandeck(xml, &error);
        EXPECT_EQ(error, code) << xml;
    }
}

TEST(Utf8, IsCheckedStrictly) {
    EXPECT_EQ(ToUtf16("aü€𝄞"), u"aü€𝄞");
    EXPECT_EQ(ToUtf8(u"aü€𝄞"), "aü€𝄞");
    // In turn: a cut character, a lone continuation byte, overlong forms of two and three bytes,
    // an encoded surrogate, a code above U+10FFFF, a byte foreign to UTF-8, and a first byte
    // followed by a letter.
    for (const char* invalid :
         {"\xC3", "\x80", "\xC0\xAF", "\xE0\x80\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF", "\xC3x"})
        EXPECT_THROW(ToUtf16(invalid), std::invalid_argument);
    for (const std::u16string& invalid : {std::u16string{0xD800}, {0xDC00, 0xDC00}, {0xD800, 'a'}})
        EXPECT_THROW(ToUtf8(invalid), std::invalid_argument);
}
