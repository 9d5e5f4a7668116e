/*
 * Checks that CxF documents from other programs can be read, changed and written out again. One
 * sample document serves most of the tests: it is read as it stands, without its prefix, behind a
 * byte order mark, and with single passages exchanged, and the results of the YKCxf3 calls are
 * compared with the values in its text. Two tests build a small document for each case instead, to
 * check which Lab values are handed out and how RGB values are scaled. An OpenDocument carries the
 * stream through each test, and its status field takes the result of the calls that are given it.
 */
#include "Support.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// As other programs write it: another prefix, attributes in their own order, measured and device values in one object.
const std::string foreign = R"(<?xml version="1.0" encoding="UTF-8" standalone="no"?>
<!-- written by a measuring program -->
<x:CxF xmlns:x="http://colorexchangeformat.com/CxF3-core" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"
       xsi:schemaLocation="http://colorexchangeformat.com/CxF3-core CxF3_Core.xsd">
  <x:FileInformation>
    <x:Creator>Printshop Measure</x:Creator>
    <x:CreationDate>2014-05-06T07:08:09+02:00</x:CreationDate>
    <x:Tag Value="FOGRA" Name="Reference"/>
  </x:FileInformation>
  <x:Resources>
    <x:ObjectCollection>
      <x:Object Id="7" Name="A1" ObjectType="Standard">
        <x:CreationDate>2014-05-06T07:08:09</x:CreationDate>
        <x:ColorValues>
          <x:ColorCIELab ColorSpecification="CS1"><x:L>-0.02</x:L><x:A>0.1</x:A><x:B>-1E-2</x:B></x:ColorCIELab>
          <x:ReflectanceSpectrum ColorSpecification="CS1" StartWL="400">0.1 0.2
            0.3 <![CDATA[0.4 0.5]]> 0.6 0.7 0.8 0.9 1.0 1.1 1.2 1.3 1.4 1.5 1.6</x:ReflectanceSpectrum>
          <x:ColorSRGB ColorSpecification="CS1"><x:R>10</x:R><x:G>20</x:G><x:B>30</x:B></x:ColorSRGB>
        </x:ColorValues>
        <x:DeviceColorValues>
          <x:ColorCMYK ColorSpecification="CS1"><x:Cyan>100</x:Cyan><x:Magenta>0</x:Magenta><x:Yellow>50</x:Yellow><x:Black>0</x:Black></x:ColorCMYK>
        </x:DeviceColorValues>
      </x:Object>
    </x:ObjectCollection>
    <x:ColorSpecificationCollection>
      <x:ColorSpecification Id="CS1">
        <x:MeasurementSpec>
          <x:MeasurementType>Spectrum_Reflectance</x:MeasurementType>
          <x:GeometryChoice><x:SphereGeometry>Diffuse</x:SphereGeometry></x:GeometryChoice>
          <x:WavelengthRange Increment="20" StartWL="400"/>
          <x:CalibrationStandard>NIST</x:CalibrationStandard>
          <x:Device><x:DeviceIllumination>M1_Daylight</x:DeviceIllumination></x:Device>
        </x:MeasurementSpec>
      </x:ColorSpecification>
    </x:ColorSpecificationCollection>
  </x:Resources>
  <x:CustomResources xmlns:prt="urn:example:print">
    <prt:Job Number="5"><prt:Sheet/></prt:Job>
  </x:CustomResources>
</x:CxF>
)";

// Runs the three replacements one after the other, each until its search text is gone. That ends,
// because no replacement contains the text it stands for. The equals sign in "xmlns:x=" matters:
// without it the declaration of xsi would be changed as well.
std::string withDefaultNamespace(std::string text) {
    for (const std::pair<std::string, std::string>& change :
         {std::pair<std::string, std::string>{"xmlns:x=", "xmlns="}, {"<x:", "<"}, {"</x:", "</"}})
        for (std::size_t place; (place = text.find(change.first)) != text.npos;)
            text.replace(place, change.first.size(), change.second);
    return text;
}

// Expects the same content whatever way the names are written, so it must hold for each variant of
// the sample. The parameter hides the helper of the same name, which is why the helper is called
// as ::text here.
void expectForeignColors(const std::string& text) {
    OpenDocument document(text);
    int* spaces = nullptr;
    int count = 0;
    // The sample has one object with four kinds of values, and all four are listed, the measured
    // ones before the device values.
    ASSERT_TRUE(YKCxf3GetColorSpacesForGroupID(document, ::text("Standard").get(), &spaces, &count));
    EXPECT_THAT(std::vector<int>(spaces, spaces + count), ElementsAre(YK_LAB, YK_SPECTRAL, YK_RGB, YK_CMYK));
    // Asked for the group without a colour space, the document gives the device values of an
    // object that has both: the CMYK patch, not its Lab or spectrum.
    EXPECT_THAT(coordinates(*document.colors("Standard").first[0]), ElementsAre(100, 0, 50, 0));

    // Gives the colour only if exactly one was found. None and several both end as null, so a
    // value that is read twice fails the test as surely as one that is lost.
    const auto inSpace = [&](int space) -> _YKColor* {
        _YKColor** colors = nullptr;
        unsigned long found = 0;
        YKCxf3GetColorsByColorSpace(document, ::text("Standard").get(), space, &colors, &found);
        return found == 1 ? colors[0] : nullptr;
    };
    // Slightly below zero is what a dark patch measures.
    EXPECT_THAT(coordinates(*inSpace(YK_LAB)), ElementsAre(-0.02, 0.1, -0.01));
    // These come from ColorSRGB among the measured values, not from the device values.
    EXPECT_THAT(coordinates(*inSpace(YK_RGB)), ElementsAre(10, 20, 30));
    EXPECT_EQ(inSpace(YK_XYZ), nullptr);
    // The sixteen numbers are spread over a line break and a CDATA section, and all of them have
    // to arrive as one list.
    const _YKColor* spectrum = inSpace(YK_SPECTRAL);
    ASSERT_NE(spectrum, nullptr);
    EXPECT_EQ(spectrum->count, 16);
    // The start stands at the spectrum itself, the step of 20 only in the WavelengthRange of its
    // specification CS1. The end is computed: 400 + 15 * 20 = 700.
    EXPECT_EQ(spectrum->sampling, (SpectralSampling{400, 700, 20}));

    _YKUniString* standard = nullptr;
    // The standard is asked for by group and the illumination below by the Id of the
    // specification, so the first call also has to find the way from the object to CS1.
    YKCxf3GetCalibrationStandard(document, ::text("Standard").get(), &standard);
    EXPECT_EQ(taken(standard), "NIST");
    int illumination = -1;
    EXPECT_TRUE(YKCxf3GetMeasurementIllumination(document, ::text("CS1").get(), &illumination));
    // M1_Daylight in the text becomes the number 1; the -1 set before would show that nothing was
    // stored.
    EXPECT_EQ(illumination, 1);
    // The Tag in FileInformation and the Job in CustomResources are somebody else's, and must not
    // show up as custom attributes.
    EXPECT_THAT(document.attributes(), ElementsAre());
}

} // namespace

TEST(ForeignDocument, IsReadWhateverItsPrefix) {
    expectForeignColors(foreign);
    expectForeignColors(withDefaultNamespace(foreign));
    // The three bytes are the UTF-8 byte order mark, which stands before the XML declaration and
    // is no part of the text.
    expectForeignColors("\xEF\xBB\xBF" + foreign);
}

// Adding an attribute forces the document to be written with something of its own beside the
// foreign parts. The pieces looked for come from the file information, a foreign namespace and the
// measurement specification.
TEST(ForeignDocument, KeepsWhatTheEngineDoesNotKnow) {
    OpenDocument document(foreign);
    YKCxf3AddCustomAttributes(document, map({{"TitleString", "Andruck"}}).get());
    const std::string written = document.written();
    for (const char* kept : {"Printshop Measure", "prt:Job", "Number=\"5\"", "Diffuse", "\"FOGRA\""})
        EXPECT_THAT(written, HasSubstr(kept));
    // What was written must be readable in turn, with the new attribute as the only one.
    OpenDocument again(written);
    EXPECT_THAT(again.attributes(), ElementsAre("TitleString=Andruck"));
}

TEST(ForeignDocument, MayHoldFineSpectraOddNumbersAndOldEncodings) {
    std::string text = foreign;
    // Exchanges the first occurrence only. The check makes sure that each change really takes
    // place, as a passage that isn't found would otherwise leave the sample as it was and prove
    // nothing.
    const auto replace = [&](const std::string& from, const std::string& to) {
        const std::size_t place = text.find(from);
        ASSERT_NE(place, text.npos) << from;
        text.replace(place, from.size(), to);
    };
    // One value for each nanometre, 401 in all, each a thousandth of its wavelength. So the
    // expected value at any wavelength is known at once: 0.5 at 500 nm.
    std::string fine = "StartWL=\"380\">";
    for (int nm = 380; nm <= 780; ++nm)
        fine += std::to_string(nm / 1000.0) + " ";
    // The closing bracket in the search text picks the start at the spectrum; the one in
    // WavelengthRange ends in a slash and stays at 400. The result below begins at 380, so the
    // spectrum's own start has to win.
    const std::size_t begin = text.find("StartWL=\"400\">"), end = text.find("</x:ReflectanceSpectrum>");
    text.replace(begin, end - begin, fine);
    replace("Increment=\"20\"", "Increment=\"1\"");
    // A single byte FC is ü in Latin-1 but no valid UTF-8, although the declaration at the top
    // says UTF-8. The text has to come out again as proper UTF-8.
    replace("Printshop", "Druckerei M\xFCller");
    replace("<x:Cyan>100<", "<x:Cyan>100.4<");
    replace("ObjectType=\"Standard\"", "ObjectType=\"Standard\" Colour=\"yes\"");
    // The line break and the blanks belong to the search text: they pick the CreationDate of the
    // object, not the one in the file information.
    replace("</x:CreationDate>\n        <x:ColorValues>", "</x:CreationDate><x:Weather/>\n        <x:ColorValues>");

    OpenDocument document(text);
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    YKCxf3GetColorsByColorSpace(document, ::text("Standard").get(), YK_SPECTRAL, &colors, &count);
    ASSERT_EQ(count, 1u);
    // A finer spectrum is handed out in steps of 10 from 380 to 730, so what lies beyond 730 is
    // left out. Index 12 is then 380 + 12 * 10 = 500 nm.
    EXPECT_EQ(colors[0]->sampling, (SpectralSampling{380, 730, 10}));
    EXPECT_NEAR((*colors[0])[12], 0.5, 1e-9); // 500 nm
    EXPECT_EQ((*document.colors("Standard").first[0])[0], 100.4);
    EXPECT_THAT(document.written(), HasSubstr("Druckerei Müller"));
}

// Lab values only mean the same colour under the same light and observer. Those stated for D65 or
// for the 10 degree observer are therefore not handed out, while a specification that isn't in the
// document is taken as the usual one.
TEST(ForeignDocument, GivesNoLabOfAnotherLight) {
    const auto specification = [](const std::string& id, const std::string& light, const std::string& observer) {
        return "<ColorSpecification Id=\"" + id + "\"><TristimulusSpec><Illuminant>" + light +
               "</Illuminant><Observer>" + observer +
               "</Observer><Method>E308_Table5</Method></TristimulusSpec><MeasurementSpec>"
               "<MeasurementType>Colorimetric_Reflectance</MeasurementType><GeometryChoice><UnknownGeometry/>"
               "</GeometryChoice></MeasurementSpec></ColorSpecification>";
    };
    // The lightness tells the values apart: 50 marks those that should be handed out, 60 those
    // that should not.
    const auto lab = [](const std::string& id, const std::string& lightness) {
        return "<ColorCIELab ColorSpecification=\"" + id + "\"><L>" + lightness + "</L><A>0</A><B>0</B></ColorCIELab>";
    };
    const struct {
        std::string values;
        std::vector<double> expected;
    } cases[] = {{lab("usual", "50"), {50, 0, 0}},
                 {lab("unknown", "50"), {50, 0, 0}},
                 {lab("daylight", "60") + lab("usual", "50"), {50, 0, 0}},
                 {lab("daylight", "60"), {}},
                 {lab("wide", "60"), {}}};
    for (const auto& [values, expected] : cases) {
        SCOPED_TRACE(values);
        OpenDocument document(R"(<CxF xmlns="http://colorexchangeformat.com/CxF3-core"><Resources>
            <ObjectCollection><Object ObjectType="Ink" Name="1" Id="1"><CreationDate>2020-02-02T02:02:02</CreationDate>
            <ColorValues>)" + values +
                              "</ColorValues></Object></ObjectCollection><ColorSpecificationCollection>" +
                              specification("usual", "D50", "2_Degree") + specification("daylight", "D65", "2_Degree") +
                              specification("wide", "D50", "10_Degree") +
                              "</ColorSpecificationCollection></Resources></CxF>");
        int* spaces = nullptr;
        int count = 0;
        ASSERT_TRUE(YKCxf3GetColorSpacesForGroupID(document, text("Ink").get(), &spaces, &count));
        // The group is still found when its only Lab value is withheld; it just has no colour
        // space to offer.
        EXPECT_EQ(count, expected.empty() ? 0 : 1);
        const auto [colors, found] = document.colors("Ink");
        ASSERT_EQ(found, expected.empty() ? 0 : 1);
        EXPECT_EQ(colors ? coordinates(*colors[0]) : std::vector<double>(), expected);
        // Cuts five characters out of the first Lab value, beginning at the bracket that closes
        // its L tag, such as ">60</". In the case with two values this is the one that was passed
        // over, so it has to survive in the written document.
        EXPECT_THAT(document.written(), HasSubstr(values.substr(values.find("<L>") + 2, 5))); // kept all the same
    }
}

// Values are brought to a scale that ends at 255, whatever MaxRange says: 20 / 100 * 255 = 51, and
// 52428 / 65535 * 255 = 204.
TEST(ForeignDocument, MayCountItsRgbInItsOwnWay) {
    const struct {
        const char* range;
        const char* red;
        double expected;
    } cases[] = {{"", "51", 51}, {"<MaxRange>100</MaxRange>", "20", 51}, {"<MaxRange>65535</MaxRange>", "52428", 204}};
    for (const auto& [range, red, expected] : cases) {
        SCOPED_TRACE(range);
        OpenDocument document(std::string(R"(<CxF xmlns="http://colorexchangeformat.com/CxF3-core"><Resources>
            <ObjectCollection><Object ObjectType="Target" Name="1" Id="1"><CreationDate>2020-02-02T02:02:02</CreationDate>
            <DeviceColorValues><ColorRGB ColorSpecification="x">)") +
                              range + "<R>" + red + "</R><G>0</G><B>0</B></ColorRGB></DeviceColorValues>" +
                              "</Object></ObjectCollection></Resources></CxF>");
        const auto [colors, count] = document.colors("Target");
        ASSERT_EQ(count, 1u);
        EXPECT_NEAR((*colors[0])[0], expected, 1e-9);
    }
}

// What is no number can't be measured, and would spoil every colour that is computed from it.
TEST(ForeignDocument, IsRefusedWithoutNumbers) {
    OpenDocument document;
    for (const char* number : {"NaN", "INF", "1e999", "", "zwei"}) {
        std::string text = foreign;
        // Replaces just the three characters of the A value. A number such as 1e999 is well formed
        // but too large for a double, and has to be refused like a word.
        text.replace(text.find("0.1</x:A>"), 3, number);
        EXPECT_FALSE(YKCxf3ReadStream(document, text.c_str(), &document.status)) << number;
        EXPECT_NE(document.status, YK_OK);
    }
}
