/*
 * Checks the shortcuts that look up objects, specifications, profiles and colours directly from
 * the document. Searches that find nothing answer with -1, an empty list or an empty object
 * instead of an error. Some of the counting calls create the parts they pass through, which has a
 * test of its own. The last test sends the document through wide strings.
 */
#include "Support.h"

#include <gtest/gtest.h>

namespace {

class Queries : public testing::Test {
protected:
    // Each test gets a freshly read document. An ASSERT cannot be used in a constructor, because
    // it returns from the function.
    Queries() { EXPECT_EQ(document.unmarshal(everything().data(), everything().size()), lmx::no_error); }

    cc::CxF document;
};

} // namespace

TEST_F(Queries, CountAndFind) {
    EXPECT_EQ(document.get_SizeOfObject(), 2u);
    EXPECT_EQ(document.get_SizeOfColorSpecification(), 5u);
    EXPECT_EQ(document.get_SizeOfProfile(), 2u);
    EXPECT_EQ(document.indexOfObject(L"c2"), 1);
    // Names are compared exactly: a space at the end or a capital letter makes another name. An
    // unknown one gives an empty object, which is_occurs_ok tells from a real one.
    EXPECT_EQ(document.indexOfObject(L"c2 "), -1);
    EXPECT_EQ(document.get_ObjectByID(L"c2").get_Name(), L"P2");
    EXPECT_EQ(document.get_ObjectByID(L"C2").get_Name(), L"");
    EXPECT_TRUE(document.get_ColorSpecificationByID(L"sphere").is_occurs_ok());
    EXPECT_FALSE(document.get_ColorSpecificationByID(L"").is_occurs_ok());
    EXPECT_EQ(document.get_ProfileByID(L"p2").getenum_Direction(), cc::Directions::Both);
    EXPECT_FALSE(document.get_ProfileByID(L"p3").is_occurs_ok());
}

TEST_F(Queries, GiveEveryColourItsNumbers) {
    // The order of the rows matters: the position serves both as the index of the colour in the
    // first object and as the expected number of its kind. The last row lies one past the end and
    // must report that nothing is chosen.
    const std::pair<const char*, std::vector<double>> expected[] = {
        {"ReflectanceSpectrum", {0.5, 0.25, 1, -0.001, 1e-05}},
        {"TransmittanceSpectrum", {1, 0.33333333333333}},
        {"EmissiveSpectrum", {}},
        {"CustomSpectrum", {0.1, 0.2}},
        {"EColorSRGB", {255, 0, -1}},
        {"EColorAdobeRGB", {1, 2, 3, 0.5}},
        {"EColorCIELab", {50, -2.5, 3}},
        {"EColorCIELCh", {50, 10, 360}},
        {"EColorCIEXYZ", {96.42, 100, 82.49}},
        {"EColorEmissiveCIEXYZ", {1, 2, 3}},
        {"EColorCIExyY", {0.3457, 0.3585, 100}},
        {"EColorEmissiveCIExyY", {0.31, 0.33, 120.5}},
        {"EColorCIELuv", {50, -1, 1}},
        {"EColorDensity", {1.75}},
        {"EPrivateSpectrum", {}},
        {"EPrivateColorValues", {}},
        {"EIHaveNoIdea!!", {}},
        {"Echoice_not_set", {}}, // there is no such entry
    };
    for (std::size_t i = 0; i < std::size(expected); ++i) {
        cc::inner_ColorValues::elmx_chosen kind;
        EXPECT_EQ(document.colorValuesToVector(0, i, kind), expected[i].second);
        EXPECT_EQ(kind, i);
        EXPECT_EQ(document.get_ColorSpaceName(kind), expected[i].first);
        // Searching for the kind leads back to the same position, except for 17, where there is no
        // colour to find.
        EXPECT_EQ(document.indexOfColorSpace(0, kind), i < 17 ? int(i) : -1);
    }
    // A number outside the enumeration gets the same name as an unknown kind.
    EXPECT_EQ(document.get_ColorSpaceName(cc::inner_ColorValues::elmx_chosen(99)), "EIHaveNoIdea!!");

    EXPECT_EQ(document.get_ColorCIELab(L"c1").get_A(), -2.5);
    EXPECT_EQ(document.get_ColorCIELab(1).get_ColorSpecification(), L"");
    EXPECT_EQ(document.get_ColorCIELab(L"c9").get_ColorSpecification(), L"");
    EXPECT_EQ(document.get_ColorSpaceSpecification(L"c1", 0), L"M0");
    EXPECT_EQ(document.get_ColorSpaceSpecification(L"c1", 1), L"");
}

TEST_F(Queries, ListDeviceColoursOfOneKind) {
    EXPECT_EQ(document.get_DeviceColorHTML(0).size(), 2u);
    EXPECT_EQ(document.get_DeviceColorNotation(0).front().get_Notation(), L"Munsell");
    EXPECT_EQ(document.get_DeviceColorRgb(0).front().get_R(), 1250);
    EXPECT_EQ(document.get_DeviceColorHSL(0).front().get_Hue(), 120);
    EXPECT_EQ(document.get_DeviceColorCMYK(0).front().get_Yellow(), 12.5);
    EXPECT_EQ(document.get_DeviceColorCMYKPlusN(0).front().size_SpotColor(), 2u);
    EXPECT_EQ(document.get_DeviceColorColorChromadexSexton(0).front().get_Green(), 6);
    EXPECT_EQ(document.get_DeviceColorColorColorRecipe(0).front().size_Colorant(), 2u);
    EXPECT_EQ(document.get_DeviceColorPrivateColorValues(0).size(), 1u);
    EXPECT_EQ(document.get_DeviceColorValuesForType(0, cc::inner_DeviceColorValues::EColorRGB).size(), 1u);
    // There are only two objects, so index 7 gives an empty list.
    EXPECT_TRUE(document.get_DeviceColorRgb(7).empty());
}

TEST(CountingQueries, MakeWhatTheyLookAtPresent) {
    cc::CxF document;
    // Counting profiles leaves the document alone, while counting objects makes the resources
    // present.
    EXPECT_EQ(document.get_SizeOfProfile(), 0u);
    EXPECT_FALSE(document.isset_Resources());
    EXPECT_EQ(document.get_SizeOfObject(), 0u);
    EXPECT_TRUE(document.isset_Resources());
    // Asking for the colours of object 3 creates objects 0 to 3, hence the count of 4 afterwards.
    EXPECT_EQ(document.get_SizeOfColorValues(3), 0u);
    EXPECT_EQ(document.get_SizeOfObject(), 4u);
    // The largest index there is cannot be filled up to, so it must leave the list as it was.
    EXPECT_EQ(document.get_SizeOfColorValues(std::size_t(-1)), 0u);
    EXPECT_EQ(document.get_SizeOfObject(), 4u);
    // The four new objects lack their mandatory parts, so the document cannot be written and the
    // text is empty.
    EXPECT_EQ(document.writeString(), L"");
}

TEST_F(Queries, TextsKeepEveryCharacter) {
    cc::CxF again;
    EXPECT_EQ(again.loadString(document.writeString()), lmx::no_error);
    EXPECT_EQ(written(again), everything());

    // A decoded text is read as it is, whatever encoding it says it had.
    for (const wchar_t* encoding : {L"utf-16", L"ISO-8859-1"}) {
        std::wstring text = document.writeString();
        text.replace(text.find(L"UTF-8"), 5, encoding);
        // Reading adds to what an object holds, so it has to be emptied before each round.
        again.reset();
        EXPECT_EQ(again.loadString(text), lmx::no_error);
        EXPECT_EQ(written(again), everything());
    }
}
