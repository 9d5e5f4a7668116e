/*
 * Checks that documents survive being read, written and copied, and that failed writing is
 * reported. A list of class names is expanded into one test case for each class, fed with an
 * element cut out of the document that has them all. Further tests cover missing mandatory parts,
 * files, full disks and streams with a foreign locale. Most comparisons are made on the written
 * text, so a loss in reading shows up as a difference in writing.
 */
#include "Support.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <locale>

namespace {

// Every class that can be a document of its own, without the prefix "cc::".
// clang-format off
#define FOR_ALL_CLASSES(X)                                                                                          \
    X(BRDFAngle) X(ColorAdobeRGB) X(ColorCIELCh) X(ColorCIELab) X(ColorCIELuv) X(ColorCIEXYZ) X(ColorCIExyY)        \
    X(ColorCMYK) X(ColorCMYKPlusN) X(ColorCustom) X(ColorDensity) X(ColorDifferenceValues) X(ColorEmissiveCIEXYZ)   \
    X(ColorEmissiveCIExyY) X(ColorHSL) X(ColorHTML) X(ColorNotation) X(ColorChromadexSexton) X(ColorRGB)            \
    X(ColorRecipe) X(ColorSRGB) X(ColorSpecification) X(ColorSpecificationCollection) X(ColorValues) X(Colorant)    \
    X(CreationDate) X(CustomAttributeString) X(CustomAttributeValue) X(CustomColorSpace) X(CustomIlluminant)        \
    X(CustomResources) X(CustomSpectrum) X(CxF) X(DeltaCIELab) X(DeltaCustom) X(Device) X(DeviceClass)              \
    X(DeviceColorValues) X(DeviceFilter) X(DeviceIllumination) X(EmissiveSpectrum) X(FileInformation) X(FinishType) \
    X(GeometryChoice) X(Gloss) X(Height) X(Illuminant) X(Image) X(Length) X(LuminanceUnitsType) X(MeasurementSpec)  \
    X(MeasurementType) X(Method) X(Object) X(ObjectCollection) X(Observer) X(Opacity) X(PhysicalAttributes)         \
    X(PrivateColorValues) X(PrivateSpectrum) X(Process) X(Profile) X(ProfileCollection) X(Quantity)                 \
    X(ReflectanceSpectrum) X(Resources) X(SerialNumber) X(SingleAngleConfiguration) X(SpectralPoint) X(SpotColor)   \
    X(Substrate) X(SubstrateType) X(Tag) X(TagCollection) X(TargetType) X(Thickness) X(TransmittanceSpectrum)       \
    X(TristimulusSpec) X(WavelengthRange) X(Width)
// clang-format on

// The first element of a name in the document that has them all.
std::string elementOf(const std::string& name) {
    if (name == "SerialNumber")
        return "<cc:SerialNumber/>"; // holds a text only as part of a device
    const std::string& text = everything();
    std::size_t begin = text.find("<cc:" + name);
    // Skips names that only begin like the wanted one: a search for Object may meet
    // "<cc:ObjectCollection", where a C follows instead of a space, slash or bracket. The 4 is the
    // length of "<cc:". The name has to occur in the document.
    while (std::string(" />").find(text[begin + 4 + name.size()]) == std::string::npos)
        begin = text.find("<cc:" + name, begin + 1);
    const std::size_t tagEnd = text.find('>', begin) + 1;
    // An element without content ends with its own tag, so there is no end tag to look for.
    if (text[tagEnd - 2] == '/')
        return text.substr(begin, tagEnd - begin);
    const std::string endTag = "</cc:" + name + ">";
    // Takes the first end tag of that name, so the element must not contain another one of the
    // same name.
    return text.substr(begin, text.find(endTag, begin) + endTag.size() - begin);
}

// The classes have no common type here, so each case carries a pointer to its own instance of the
// template below. That lets one parameterised test serve them all.
struct ClassCase {
    const char* name;
    void (*check)(const std::string& name);
};

// Reads one element, writes it, reads the result and writes again. The two written texts are
// compared, not the first with the source, because an element cut from the middle of a document
// has another indentation and lacks the declarations of the root.
template<class T>
void readWriteCopy(const std::string& name) {
    std::string xml = elementOf(name);
    // CxF is the root of the full document and brings its namespace declarations along; the other
    // elements need them added.
    if (name != "CxF")
        xml = rooted(xml);
    T object;
    ASSERT_EQ(object.unmarshal(xml.data(), xml.size()), lmx::no_error) << xml;
    const std::string first = written(object);
    EXPECT_TRUE(first.starts_with("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<cc:" + name + " xmlns:cc=")) << first;

    T again;
    ASSERT_EQ(again.unmarshal(first.data(), first.size()), lmx::no_error) << first;
    EXPECT_EQ(written(again), first);
    const T copy(object);
    EXPECT_EQ(written(copy), first);
    // A reset object must write the same as a new one, so nothing of the old content may stay
    // behind. Both sides may be empty where a class has mandatory parts.
    again.reset();
    EXPECT_EQ(written(again), written(T()));
}

class EveryClass : public testing::TestWithParam<ClassCase> {};

} // namespace

TEST_P(EveryClass, IsReadWrittenAndCopiedAsADocument) {
    GetParam().check(GetParam().name);
}

// Makes the name and the type from the same word, so a case cannot be listed under a wrong name.
// The comma at the end separates the entries when the list is expanded.
#define CLASS_CASE(Class) {#Class, readWriteCopy<cc::Class>},
constexpr ClassCase classes[] = {FOR_ALL_CLASSES(CLASS_CASE)};
// Names each case after its class, so that a failure tells which one it was and a single class can
// be selected with a filter.
INSTANTIATE_TEST_SUITE_P(Cxf3, EveryClass, testing::ValuesIn(classes),
                         [](const auto& info) { return std::string(info.param.name); });

TEST(Document, WithEveryElementComesBackByteForByte) {
    lmx::elmx_error error;
    const cc::CxF document(everything(), &error);
    ASSERT_EQ(error, lmx::no_error);
    EXPECT_EQ(written(document), everything());
    EXPECT_EQ(written(cc::CxF(document)), everything());

    // The free functions must do the same as the methods.
    std::string text;
    EXPECT_EQ(lmx::marshal(document, &text), lmx::no_error);
    cc::CxF again;
    EXPECT_EQ(lmx::unmarshal(&again, text.data(), text.size()), lmx::no_error);
    EXPECT_EQ(written(again), everything());
}

TEST(Document, IsThreeLinesWhenEmpty) {
    EXPECT_EQ(written(cc::CxF()), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                                  "<cc:CxF xmlns:cc=\"http://colorexchangeformat.com/CxF3-core\""
                                  " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">\n"
                                  "</cc:CxF>\n");
}

// An object that lacks something is refused where it stands, and so is everything around it.
TEST(Document, IsNotWrittenWithoutItsMandatoryParts) {
    cc::CxF document;
    // Asking for a part makes it present. The collection now exists without an object, which is
    // why the first attempt to write fails.
    cc::ObjectCollection& objects = document.get_Resources().get_ObjectCollection();
    std::string text = "before";
    EXPECT_EQ(document.marshal(&text), lmx::occurs_error); // no object
    cc::Object& object = objects.get_Object(0);
    object.set_ObjectType(L"Target");
    object.set_Name(L"P1");
    object.set_Id(L"c1");
    EXPECT_EQ(document.marshal(&text), lmx::occurs_error); // no creation date
    // Text is replaced only when writing succeeds; two failures have left it alone.
    EXPECT_EQ(text, "before");
    object.set_CreationDate({2012, 3, 4, 5, 6, 7});
    EXPECT_EQ(document.marshal(&text), lmx::no_error);

    object.get_ColorValues().append_inner_ColorValues(); // nothing chosen writes nothing
    EXPECT_EQ(document.marshal(&text), lmx::no_error);
    EXPECT_NE(text.find("<cc:ColorValues>\n\t\t\t\t</cc:ColorValues>"), text.npos) << text;
    // Choosing a colour makes its mandatory parts count: L alone is not enough, so the whole
    // document is refused again.
    object.get_ColorValues().get_inner_ColorValues(0).get_ColorCIELab().set_L(50);
    EXPECT_EQ(document.marshal(&text), lmx::occurs_error);
}

class Files : public testing::Test {
protected:
    Files() { std::filesystem::create_directories(folder); }
    ~Files() override { std::filesystem::remove_all(folder); }

    // The process number keeps test runs that happen at the same time apart. The folder must be
    // declared before the path, which is made from it.
    const std::filesystem::path folder = testing::TempDir() + "cxf3-test-" + std::to_string(getpid());
    const std::string path = folder / "document.cxf";
};

TEST_F(Files, HoldTheWholeDocumentOrNothing) {
    lmx::elmx_error error;
    cc::CxF document(everything(), &error);
    ASSERT_EQ(document.marshal(path.c_str()), lmx::no_error);
    EXPECT_EQ(contentOf(path), everything());
    const cc::CxF read(path.c_str(), &error);
    EXPECT_EQ(error, lmx::no_error);
    EXPECT_EQ(written(read), everything());

    // The new object lacks everything mandatory. The failed attempt must also remove the good file
    // written above, so that nobody takes it for the result.
    document.get_Resources().get_ObjectCollection().append_Object();
    EXPECT_EQ(document.marshal(path.c_str()), lmx::occurs_error);
    EXPECT_FALSE(std::filesystem::exists(path));

    // An empty file can be opened but has no root element, so its error differs from that of a
    // missing file or a folder.
    std::ofstream(path).close();
    EXPECT_EQ(document.unmarshal(path.c_str()), lmx::end_of_message);
    const std::string nowhere = folder / "missing" / "document.cxf";
    EXPECT_EQ(document.marshal(nowhere.c_str()), lmx::file_not_opened);
    EXPECT_EQ(document.unmarshal(nowhere.c_str()), lmx::file_not_opened);
    EXPECT_EQ(document.unmarshal(folder.c_str()), lmx::file_not_opened);
}

TEST_F(Files, OnAFullDiskAreNotASuccess) {
    // This device can be opened, but each write to it fails for lack of space.
    std::filesystem::create_symlink("/dev/full", path);
    EXPECT_EQ(cc::CxF().marshal(path.c_str()), lmx::undefined_error);
    EXPECT_EQ(cc::CxF().writeFile(lmx::to_wide(path)), lmx::undefined_error);
    // Cleaning up after the failure may remove the link but not the device behind it.
    EXPECT_TRUE(std::filesystem::exists("/dev/full"));
}

namespace {

// Takes a hundred bytes, like the last free block of a disk.
class FullDisk : public std::streambuf {
    // No buffer is set, so each character arrives here. The counter drops before it is tested: 99
    // characters pass and the next is refused.
    int overflow(int c) override { return --m_room > 0 ? c : traits_type::eof(); }
    int m_room = 100;
};

} // namespace

TEST(Streams, ThatFailAreNotASuccess) {
    lmx::elmx_error error;
    const cc::CxF document(everything(), &error);
    FullDisk disk;
    std::ostream stream(&disk);
    EXPECT_EQ(document.marshal(stream), lmx::undefined_error);
}

TEST(Streams, GetNumbersWithAPointWhateverTheirLocale) {
    struct comma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    std::ostringstream stream;
    // The locale owns the facet and deletes it. With this punctuation the stream would print
    // 1234567.5 as 1.234.567,5, which is no number in XML.
    stream.imbue(std::locale(std::locale::classic(), new comma));
    cc::SpectralPoint point;
    point.set_WL(1234567.5);
    point.set_SpectralPoint(0.5);
    EXPECT_EQ(point.marshal(stream), lmx::no_error);
    EXPECT_NE(stream.str().find("WL=\"1234567.5\">0.5<"), std::string::npos) << stream.str();
    stream.str("");
    stream << 1234.5;
    // The stream keeps the plain punctuation after writing; with the locale it was given it would
    // print 1.234,5.
    EXPECT_EQ(stream.str(), "1234.5");
}
