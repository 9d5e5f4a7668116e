/*
 * Checks what the reader accepts, what it refuses and which error it names. A table of small
 * faulty documents fixes the item and error reported by the strict reader, which stops at the
 * first fault. Other tests read documents with foreign prefixes, encodings and habits. At the end
 * a derived reader turns chosen errors into successes through user_handle_error and skips unknown
 * elements, and the tests fix what is then kept and what is still refused.
 */
#include "Support.h"

#include <gtest/gtest.h>

namespace {

// Reads a document that is one element of the class; the answer names line, item and error.
template<class T>
std::string read(const std::string& xml) {
    // The reader is made here instead of inside unmarshal, because it holds the message
    // afterwards. An empty answer means success.
    lmx::c_xml_reader reader(xml.data(), xml.size());
    T object;
    const lmx::elmx_error error = object.unmarshal(reader);
    return error ? reader.get_error_message() : "";
}

// One row of the table. The class to read is hidden behind a function pointer, so that rows for
// different classes fit into one array.
struct Refusal {
    std::string (*read)(const std::string& xml);
    const char* xml;
    // The name expected in the message. A faulty attribute is named without prefix, such as
    // StartWL, and a faulty element as it stands in the text, such as cc:L. If an attribute is
    // missing or unknown, the message names the class or element instead, and one row expects an
    // empty name.
    const char* item;
    lmx::elmx_error error;
};

// Only the start tag, so each use has to supply the rest and the end tag.
#define LAB "<cc:ColorCIELab ColorSpecification='M0'>"
// The mandatory attributes are present but empty, which is allowed. Without them each row would
// fail at the attributes and never reach the fault it is about.
#define OBJECT "<cc:Object ObjectType='' Name='' Id=''>"
// A valid date, mandatory in an object. Rows that leave it out do so to have it reported as
// missing.
#define DATE "<cc:CreationDate>2012-03-04T05:06:07</cc:CreationDate>"

// Where a row has several faults, the expected error is that of the first. StartWL='380.0' is
// refused for its format before the empty Increment is looked at. A second L is reported as a
// missing A, because A is due at that place. NaN counts as below the minimum, since it is not at
// least as large as anything. A whole number with twenty digits must be found too large, not
// wrapped around into the valid range.
const Refusal refusals[] = {
    // Attributes
    {read<cc::Tag>, "<cc:Tag Name='a' Name='b' Value=''/>", "Name", lmx::attribute_repeated},
    {read<cc::Tag>, "<cc:Tag Name='a'/>", "Tag", lmx::attribute_missing},
    {read<cc::Tag>, "<cc:Tag Name='a' Value='' Kind=''/>", "cc:Tag", lmx::unexpected_attribute},
    {read<cc::Tag>, "<cc:Tag cc:Name='a' Value=''/>", "cc:Tag", lmx::unexpected_attribute},
    {read<cc::Image>, "<cc:Image Label=''/>", "ImageType", lmx::attribute_missing},
    {read<cc::WavelengthRange>, "<cc:WavelengthRange StartWL='359' Increment='10'/>", "StartWL", lmx::below_minimum},
    {read<cc::WavelengthRange>, "<cc:WavelengthRange StartWL='401' Increment='10'/>", "StartWL", lmx::above_maximum},
    {read<cc::WavelengthRange>, "<cc:WavelengthRange StartWL='380.0' Increment=''/>", "StartWL", lmx::bad_format},
    {read<cc::Colorant>, "<cc:Colorant Name='' isBase='yes'/>", "isBase", lmx::bad_format},
    {read<cc::Profile>, "<cc:Profile Id='' Direction='profile_output'/>", "Direction", lmx::not_enumerated},

    // Values
    {read<cc::ColorCIELab>, LAB "<cc:L>-0.001</cc:L></cc:ColorCIELab>", "cc:L", lmx::below_minimum},
    {read<cc::ColorCIELab>, LAB "<cc:L/></cc:ColorCIELab>", "cc:L", lmx::bad_format},
    {read<cc::ColorCIEXYZ>, "<cc:ColorCIEXYZ ColorSpecification=''><cc:X>NaN</cc:X></cc:ColorCIEXYZ>", "cc:X",
     lmx::below_minimum},
    {read<cc::ColorCIELCh>,
     "<cc:ColorCIELCh ColorSpecification=''><cc:L>1</cc:L><cc:C>1</cc:C><cc:H>360.1</cc:H></cc:ColorCIELCh>", "cc:H",
     lmx::above_maximum},
    {read<cc::ColorSRGB>, "<cc:ColorSRGB ColorSpecification=''><cc:R>99999999999999999999</cc:R></cc:ColorSRGB>",
     "cc:R", lmx::above_maximum},
    {read<cc::ColorSRGB>, "<cc:ColorSRGB ColorSpecification=''><cc:R>-32769</cc:R></cc:ColorSRGB>", "cc:R",
     lmx::below_minimum},
    {read<cc::SpotColor>, "<cc:SpotColor><cc:Name/></cc:SpotColor>", "cc:Name", lmx::too_short},
    {read<cc::Profile>,
     "<cc:Profile Id='' Direction='Profile_Both'><cc:ProfileChoice><cc:ProfileURI/></cc:ProfileChoice>"
     "<cc:Parameters><cc:Name>ab</cc:Name></cc:Parameters></cc:Profile>",
     "cc:Name", lmx::too_long},
    {read<cc::Method>, "<cc:Method>E308_1nm </cc:Method>", "cc:Method", lmx::not_enumerated},
    {read<cc::ReflectanceSpectrum>, "<cc:ReflectanceSpectrum ColorSpecification=''>1 x</cc:ReflectanceSpectrum>",
     "cc:ReflectanceSpectrum", lmx::bad_format},
    {read<cc::CustomIlluminant>, "<cc:CustomIlluminant><cc:SPDList>1 0 1</cc:SPDList></cc:CustomIlluminant>",
     "cc:SPDList", lmx::below_minimum},
    {read<cc::Object>, OBJECT DATE "<cc:Comment>a<b/></cc:Comment></cc:Object>", "cc:Comment", lmx::bad_element_end},
    {read<cc::Object>, OBJECT DATE "<cc:Comment>&more;</cc:Comment></cc:Object>", "cc:Comment", lmx::entity_not_found},

    // Structure
    {read<cc::CxF>, "<cc:Resources/>", "cc:Resources", lmx::element_not_found},
    {read<cc::CxF>, "<CxF/>", "CxF", lmx::element_not_found},
    {read<cc::CxF>, "<cc:CxF><cc:Resources/><cc:FileInformation/></cc:CxF>", "cc:CxF", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><cc:FileInformation/><cc:FileInformation/></cc:CxF>", "cc:CxF", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><cc:Resources>text</cc:Resources></cc:CxF>", "cc:Resources", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><cc:CustomResources><cc:Object/></cc:CustomResources></cc:CxF>", "cc:CustomResources",
     lmx::bad_element_end},
    {read<cc::ObjectCollection>, "<cc:ObjectCollection> <!-- none --> </cc:ObjectCollection>", "cc:ObjectCollection",
     lmx::unexpected_empty},
    {read<cc::ObjectCollection>, "<cc:ObjectCollection><cc:Tag/></cc:ObjectCollection>", "cc:Object",
     lmx::element_missing},
    {read<cc::Object>, OBJECT "<cc:Comment/></cc:Object>", "cc:CreationDate", lmx::element_missing},
    {read<cc::Object>, OBJECT DATE "<cc:PhysicalAttributes/><cc:TagCollection Name=''/></cc:Object>", "cc:Object",
     lmx::bad_element_end},
    {read<cc::ColorCIELab>, LAB "<cc:L>1</cc:L><cc:L>1</cc:L></cc:ColorCIELab>", "cc:A", lmx::element_missing},
    {read<cc::ColorValues>, "<cc:ColorValues><cc:ColorHTML/></cc:ColorValues>", "cc:ColorValues", lmx::element_missing},
    {read<cc::TristimulusSpec>, "<cc:TristimulusSpec><cc:Observer>2_Degree</cc:Observer></cc:TristimulusSpec>", "",
     lmx::element_missing},
    {read<cc::GeometryChoice>, "<cc:GeometryChoice><cc:Angle/></cc:GeometryChoice>", "cc:Angle", lmx::unknown_element},
    {read<cc::GeometryChoice>,
     "<cc:GeometryChoice><cc:UnknownGeometry>?</cc:UnknownGeometry><cc:MultiAngle/></cc:GeometryChoice>",
     "cc:GeometryChoice", lmx::bad_element_end},
    {read<cc::GeometryChoice>, "<cc:GeometryChoice><cc:MultiAngle><cc:X/></cc:MultiAngle></cc:GeometryChoice>",
     "cc:MultiAngleType", lmx::element_missing},
    {read<cc::SerialNumber>, "<cc:SerialNumber>1</cc:SerialNumber>", "cc:SerialNumber", lmx::bad_element_end},

    // Damage: what comes first counts
    {read<cc::CxF>, "<cc:CxF><cc:FileInformation><cc:Creator/></cc:CxF>", "cc:FileInformation", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><cc:FileInformation><cc:Creator>Lab</cc:Comment>", "cc:Creator", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><cc:Resources/>", "cc:CxF", lmx::end_of_message},
    {read<cc::CxF>, "<cc:CxF><cc:FileInformation><cc:Creator>Lab", "cc:Creator", lmx::unreadable_value},
    {read<cc::Tag>, "<cc:Tag Name=a Value=''/>", "Name", lmx::unreadable_attribute},
    {read<cc::Tag>, "<cc:Tag Value='a", "cc:Tag", lmx::end_of_message},
    {read<cc::CxF>, "<cc:CxF><cc:Resources ?></cc:CxF>", "cc:Resources", lmx::bad_start_tag},
    {read<cc::CxF>, "<cc:CxF><cc:Tag/><cc:Resources", "cc:CxF", lmx::bad_element_end},
    {read<cc::CxF>, "<cc:CxF><!-- never ends </cc:CxF>", "cc:CxF", lmx::end_of_message},
};

} // namespace

TEST(StrictReader, NamesTheFirstError) {
    for (const Refusal& refusal : refusals)
        EXPECT_EQ(refusal.read(rooted(refusal.xml)),
                  std::string("line:1-'") + refusal.item + "'-" + lmx::get_error_text(refusal.error))
            << refusal.xml;
}

TEST(StrictReader, RefusesWhatIsNoDocument) {
    const std::string root = rooted("<cc:CxF/>");
    // Text in front of the root makes it no XML, while a comment alone just ends too early. A
    // declaration of UTF-16 contradicts the single bytes it is written in. Reading stops at the
    // end of the root, so the rubbish behind it in the last case is not noticed.
    const std::pair<std::string, lmx::elmx_error> cases[] = {
        {"", lmx::end_of_message},
        {"<!-- nothing -->", lmx::end_of_message},
        {"CGATS.17", lmx::bad_xml},
        {"text " + root, lmx::bad_xml},
        {"<?xml version=\"2.0\"?>" + root, lmx::version_not_supported},
        {"<?xml encoding=\"UTF-8\"?>" + root, lmx::bad_declaration},
        {"<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>" + root, lmx::encoding_not_supported},
        {"<?xml version=\"1.0\" encoding=\"UTF-16\"?>" + root, lmx::encoding_mismatch},
        {root + " trailing <rubbish", lmx::no_error},
    };
    for (const auto& [text, error] : cases)
        EXPECT_EQ(cc::CxF().unmarshal(text.data(), text.size()), error) << text;
}

// Reading adds to what is there.
TEST(StrictReader, DoesNotEmptyTheObjectFirst) {
    const std::string xml = rooted("<cc:ColorValues>" LAB "<cc:L>1</cc:L><cc:A>2</cc:A><cc:B>3</cc:B></cc:ColorCIELab>"
                                   "</cc:ColorValues>");
    cc::ColorValues values;
    EXPECT_EQ(values.unmarshal(xml.data(), xml.size()), lmx::no_error);
    EXPECT_EQ(values.unmarshal(xml.data(), xml.size()), lmx::no_error);
    // The colours are a list, so the second reading appends another one.
    EXPECT_EQ(values.size_inner_ColorValues(), 2u);

    const std::string tag = rooted("<cc:Tag Name='a' Value='b'/>");
    cc::Tag object;
    EXPECT_EQ(object.unmarshal(tag.data(), tag.size()), lmx::no_error);
    // An attribute holds a single value. For an object that already has it, the second reading
    // looks like a repeated attribute.
    EXPECT_EQ(object.unmarshal(tag.data(), tag.size()), lmx::attribute_repeated);
}

TEST(StrictReader, GathersRunsOfOneKind) {
    const std::string html = "<cc:ColorHTML HTML='' ColorSpecification=''/>";
    const std::string notation = "<cc:ColorNotation Notation='' Name='' ColorSpecification=''/>";
    lmx::elmx_error error;
    // Neighbours of the same kind share an entry. Two HTML colours, a notation and another HTML
    // colour therefore make three entries, not two or four, and the order of the document is kept.
    const cc::DeviceColorValues values(
        rooted("<cc:DeviceColorValues>" + html + html + notation + html + "</cc:DeviceColorValues>"), &error);
    ASSERT_EQ(error, lmx::no_error);
    ASSERT_EQ(values.size_inner_DeviceColorValues(), 3u);
    EXPECT_EQ(values.get_inner_DeviceColorValues(0).size_ColorHTML(), 2u);
    EXPECT_EQ(values.get_inner_DeviceColorValues(1).size_ColorNotation(), 1u);
}

// --- Documents of other programs -------------------------------------------------------------------------------------

TEST(ForeignDocument, IsReadWhateverItsPrefixesAndHabits) {
    // Elements are recognised by their namespace, not their prefix: here it is the default one at
    // first and c further inside. The text also has a byte order mark, single quotes, Windows line
    // ends, an instruction, a comment and a document type whose entity contains angle brackets.
    // None of these may disturb the reading.
    const std::string text =
        "\xEF\xBB\xBF<?xml version='1.0' encoding='utf-8' standalone='yes'?>\r\n"
        "<!DOCTYPE CxF [ <!ENTITY own \"<never>\"> ]>\r\n"
        "<?xml-stylesheet href='x'?><!-- made elsewhere -->\r\n"
        "<CxF xmlns='http://colorexchangeformat.com/CxF3-core'\r\n"
        "     xmlns:i='http://www.w3.org/2001/XMLSchema-instance' i:schemaLocation='a b'>\r\n"
        "  <FileInformation><Creator><![CDATA[A & B]]> &#xE9;<!-- c -->&#8364;</Creator></FileInformation>\r\n"
        "  <Resources><c:ObjectCollection xmlns:c='http://colorexchangeformat.com/CxF3-core'>\r\n"
        "    <c:Object Id='1' Name='n' ObjectType='Standard'>\r\n"
        "      <c:CreationDate>2012-03-04T05:06:07</c:CreationDate>\r\n"
        "    </c:Object></c:ObjectCollection></Resources>\r\n"
        "  <CustomResources><other xmlns='urn:other'/></CustomResources>\r\n"
        "</CxF>";
    lmx::c_xml_reader reader(text.data(), text.size());
    cc::CxF document;
    ASSERT_EQ(document.unmarshal(reader), lmx::no_error) << reader.get_error_message();
    // The value is put together from a CDATA section, a space and two numeric references, one
    // hexadecimal and one decimal. The comment between them leaves no trace.
    EXPECT_EQ(document.get_FileInformation().get_Creator(), L"A & B é€");
    EXPECT_EQ(document.get_Resources().get_ObjectCollection().get_Object(0).get_ObjectType(), L"Standard");
    EXPECT_EQ(document.get_CustomResources().size_inner_CustomResources(), 1u);
}

TEST(ForeignDocument, MayHaveOtherEncodings) {
    // FC and F6 are ü and ö in Latin-1 but invalid in UTF-8, so the names come out right only if
    // the declared encoding is followed.
    const std::string content = rooted("<cc:Substrate>M\xFCller &amp; S\xF6hne</cc:Substrate>");
    lmx::elmx_error error;
    const cc::Substrate latin1("<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?>" + content, &error);
    EXPECT_EQ(error, lmx::no_error);
    EXPECT_EQ(latin1.get_Substrate(), L"Müller & Söhne");

    // Starts with the byte order mark for little endian. Latin-1 codes equal the first 256 of
    // Unicode, so a zero byte after each character is all it takes to make UTF-16.
    std::string utf16 = "\xFF\xFE";
    for (char c : "<?xml version=\"1.0\" encoding=\"utf-16\"?>" + content)
        utf16 += {c, 0};
    EXPECT_EQ(cc::Substrate(utf16, &error).get_Substrate(), L"Müller & Söhne");
    EXPECT_EQ(error, lmx::no_error);
}

// A text cut at its first wrong byte would lose what follows; the default is to say so.
TEST(ForeignDocument, WithBytesThatAreNoUtf8IsRefused) {
    const std::string creator = "<cc:CxF><cc:FileInformation><cc:Creator>";
    const std::string end = "</cc:Creator></cc:FileInformation></cc:CxF>";
    // In turn: a Latin-1 letter, sequences cut short after one and two bytes, a zero in a longer
    // form than needed, half a surrogate pair, a code above 10FFFF and a continuation byte without
    // a start.
    for (const char* bytes : {"M\xFCl", "\xC3", "\xE2\x82", "\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\x80"})
        EXPECT_EQ(read<cc::CxF>(rooted(creator + bytes + end)),
                  "line:1-'cc:Creator'-Mis-match between specified char encoding and read bytes");
    lmx::elmx_error error;
    // Both halves of a surrogate pair, each written as three bytes, are joined to one character:
    // D83D and DE00 give 1F600. Only a single half is refused.
    const cc::CxF pair(rooted(creator + "\xED\xA0\xBD\xED\xB8\x80" + end), &error);
    EXPECT_EQ(pair.get_FileInformation().get_Creator(), L"😀");
}

// --- A reader that forgives ------------------------------------------------------------------------------------------

namespace {

// As the colour engine reads: measured values may lie slightly outside, other programs may know more elements.
class ForgivingReader : public lmx::c_xml_reader {
public:
    explicit ForgivingReader(const std::string& text)
        : c_xml_reader(text.data(), text.size()) {
        skip_unknown_elements();
    }
    // Called with each error found; answering no_error lets the reading go on with the value as it
    // is.
    lmx::elmx_error user_handle_error(lmx::elmx_error error, const std::string&, const char*, int) override {
        // The second part is a range of the enumeration, so it depends on the order in which the
        // errors are declared. A repeated attribute, for one, lies outside and stays an error.
        const bool is_harmless =
            error == lmx::too_short || (error >= lmx::above_maximum && error <= lmx::unexpected_attribute);
        // Bytes that are no UTF-8 are forgiven too, so that a name written in Latin-1 does not
        // cost the whole document.
        return is_harmless || error == lmx::encoding_mismatch ? lmx::no_error : error;
    }
};

template<class T>
lmx::elmx_error forgive(const std::string& xml, T& object) {
    // The reader is given just the address and length of the text, so the text is kept in a
    // variable until reading is over.
    const std::string text = rooted(xml);
    ForgivingReader reader(text);
    return object.unmarshal(reader);
}

} // namespace

// On a faultless document, forgiving must make no difference.
TEST(ForgivingReader, ReadsWhatTheStrictOneReads) {
    ForgivingReader reader(everything());
    cc::CxF document;
    ASSERT_EQ(document.unmarshal(reader), lmx::no_error);
    EXPECT_EQ(written(document), everything());
}

TEST(ForgivingReader, KeepsValuesOutOfRange) {
    cc::ColorCIELab lab;
    ASSERT_EQ(forgive("<cc:ColorCIELab ColorSpecification='M0' New='1'><cc:L>-0.01</cc:L><cc:A>1</cc:A><cc:B>2</cc:B>"
                      "</cc:ColorCIELab>",
                      lab),
              lmx::no_error);
    // The value is kept as measured, not moved to the limit of 0, and the writer puts it out again
    // without objecting.
    EXPECT_EQ(lab.get_L(), -0.01);
    EXPECT_NE(body(lab).find("<cc:L>-0.01</cc:L>"), std::string::npos);

    cc::SpotColor spot;
    // Two faults are forgiven at once: the name is too short and the percentage is above its
    // maximum.
    ASSERT_EQ(forgive("<cc:SpotColor><cc:Name/><cc:Percentage>100.5</cc:Percentage></cc:SpotColor>", spot),
              lmx::no_error);
    EXPECT_EQ(spot.get_Percentage(), 100.5);

    cc::Method method;
    // This is neither one of the listed methods nor valid UTF-8. With both errors forgiven, the
    // byte FC is read as the Latin-1 letter ü.
    ASSERT_EQ(forgive("<cc:Method>M\xFCller</cc:Method>", method), lmx::no_error);
    EXPECT_EQ(method.get_Method(), L"Müller");
}

TEST(ForgivingReader, SkipsElementsItDoesNotKnow) {
    cc::Object object;
    // Unknown elements stand before, between and after the known ones, and one belongs to another
    // namespace. The first contains a cc:Comment, which is skipped along with it. The order of the
    // known elements is still checked around them.
    ASSERT_EQ(forgive("<cc:Object ObjectType='' Name='' Id=''><cc:New><cc:Comment/></cc:New>" DATE
                      "<x:Y xmlns:x='u'/><cc:ColorValues><cc:New/>" LAB
                      "<cc:L>1</cc:L><cc:New/><cc:A>2</cc:A><cc:B>3</cc:B></cc:ColorCIELab><cc:New/></cc:ColorValues>"
                      "<cc:New/></cc:Object>",
                      object),
              lmx::no_error);
    EXPECT_EQ(object.get_ColorValues().get_inner_ColorValues(0).get_ColorCIELab().get_A(), 2);
    // The object still has its attributes from the first reading, so they count as repeated. That
    // error is not forgiven, and it comes before the missing date is noticed.
    EXPECT_EQ(forgive("<cc:Object ObjectType='' Name='' Id=''><cc:New/></cc:Object>", object), lmx::attribute_repeated);
}
