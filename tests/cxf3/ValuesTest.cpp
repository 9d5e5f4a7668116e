/*
 * Pins down how the cxf3 value types turn numbers, texts, dates and bytes into XML and back, and
 * what their copies, swaps and accessors keep. The Values tests pass one small element through the
 * writer or reader at a time: rooted() builds the input, and body() strips the output to the bare
 * element. The later tests change objects in memory and then look at a copy, a swapped partner or
 * the written XML, since these three do not agree about what counts as present. Each test builds
 * its own objects, so the order of the tests does not matter.
 */
#include "Support.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Values, NumbersHaveFourteenDigits) {
    // The digits counted are significant ones, not decimals. 123456789012345 has fifteen, so the
    // last is rounded away, and as its exponent 14 reaches the precision the number goes into
    // exponent form. At the small end 0.00001 does so too. Zero keeps its sign, and the three
    // values that are not finite get the names XML Schema has for them.
    const std::pair<double, const char*> cases[] = {
        {0.1, "0.1"},
        {50, "50"},
        {1e20, "1e+20"},
        {123456789012345.0, "1.2345678901234e+14"},
        {1.0 / 3, "0.33333333333333"},
        {0.00001, "1e-05"},
        {-0.0, "-0"},
        {std::numeric_limits<double>::quiet_NaN(), "NaN"},
        {std::numeric_limits<double>::infinity(), "INF"},
        {-std::numeric_limits<double>::infinity(), "-INF"},
    };
    for (const auto& [number, text] : cases) {
        cc::Quantity quantity;
        quantity.set_Quantity(number);
        EXPECT_EQ(body(quantity), "<cc:Quantity>" + std::string(text) + "</cc:Quantity>\n");
    }
}

TEST(Values, NumbersAreReadInTheirXmlForms) {
    // Overflow is no error: 1e999 reads as infinity and -1e-999 as zero. Only the exact spelling
    // INF is taken, without a plus sign. White space may surround a number but not divide it, and
    // a lone point or an exponent without digits is refused.
    const std::tuple<const char*, lmx::elmx_error, double> cases[] = {
        {"1.5e3", lmx::no_error, 1500},
        {" \n\t-.5E+1 ", lmx::no_error, -5},
        {"+7.", lmx::no_error, 7},
        {"INF", lmx::no_error, std::numeric_limits<double>::infinity()},
        {"1e999", lmx::no_error, std::numeric_limits<double>::infinity()},
        {"-1e-999", lmx::no_error, 0},
        {"1,5", lmx::bad_format, 1},
        {".", lmx::bad_format, 0},
        {"1e", lmx::bad_format, 1},
        {"+INF", lmx::bad_format, 0},
        {"inf", lmx::bad_format, 0},
        {"0x10", lmx::bad_format, 0},
        {"+-1", lmx::bad_format, 0},
        {"1 2", lmx::bad_format, 1},
        {"", lmx::bad_format, 0},
    };
    for (const auto& [text, error, number] : cases) {
        const std::string xml = rooted("<cc:Quantity>" + std::string(text) + "</cc:Quantity>");
        cc::Quantity quantity;
        EXPECT_EQ(quantity.unmarshal(xml.data(), xml.size()), error) << text;
        // After bad_format the value is not compared, so the third column means nothing in those
        // rows.
        if (!error) {
            EXPECT_EQ(quantity.get_Quantity(), number) << text;
        }
    }
}

TEST(Values, TextsAreEscapedAndCutAtWhatIsNoCharacter) {
    // A '>' is escaped only behind a ']' that itself has a character before it: "x]>" changes,
    // "]>" does not. Control characters and U+FFFF drop out while the text goes on, but half a
    // surrogate pair ends it, so the 'b' behind one is lost. The literal is split after \xFFFF
    // because the hex escape would swallow the 'b'.
    const std::pair<std::wstring, const char*> cases[] = {
        {L"<&'\">", "&lt;&amp;&apos;&quot;>"},
        {L"x]>", "x]&gt;"},
        {L"]>", "]>"},
        {L"é€😀", "é€😀"},
        {L"line\nand\ttab", "line\nand\ttab"},
        {L"a\x01\x1F\xFFFF"
         L"b",
         "ab"},
        {{L'a', wchar_t(0xD83D), wchar_t(0xDE00), L'b'}, "a😀b"},
        {{L'a', wchar_t(0xD83D), L'b'}, "a"},
        {{L'a', wchar_t(0xDE00), L'b'}, "a"},
    };
    for (const auto& [text, xml] : cases) {
        cc::Substrate substrate;
        substrate.set_Substrate(text);
        EXPECT_EQ(body(substrate), "<cc:Substrate>" + std::string(xml) + "</cc:Substrate>\n");
        // What the writer leaves out is lost on the first pass only: reading the result and
        // writing it again has to give the same document.
        const std::string document = written(substrate);
        cc::Substrate read;
        EXPECT_EQ(read.unmarshal(document.data(), document.size()), lmx::no_error) << xml;
        EXPECT_EQ(written(read), document);
    }
}

TEST(Values, LineBreaksInAttributesAreReferences) {
    cc::Tag tag;
    // An XML parser turns a bare tab or line break in an attribute into a space, so these have to
    // be written as references to survive. In element text they stay as they are. The \x02 drops
    // out here too.
    tag.set_Name(L"two\r\nlines\x02");
    tag.set_Value(L"a\tb\n");
    EXPECT_EQ(body(tag), "<cc:Tag Name=\"two&#13;&#10;lines\" Value=\"a&#9;b&#10;\"/>\n");
}

TEST(Values, DatesKeepTheirSecondsAndTimeZone) {
    // A null third column means that the text is written as it was read. Offsets are held in
    // minutes: +01:30 is 90 and -11:00 is -660. An offset of zero needs the extra flag to differ
    // from no time zone at all, and -00:00 comes back as Z. Fields are not checked for range, so
    // month 13 and hour 25 pass through.
    const std::tuple<const char*, lmx::c_datetime, const char*> cases[] = {
        {"2012-03-04T05:06:07", {2012, 3, 4, 5, 6, 7}, nullptr},
        {"2012-03-04T05:06:07.250+01:30", {2012, 3, 4, 5, 6, 7.25f, 90}, "2012-03-04T05:06:07.25+01:30"},
        {"2012-03-04T05:06:59.5-11:00", {2012, 3, 4, 5, 6, 59.5f, -660}, nullptr},
        {" 2012-03-04T05:06:07Z ", {2012, 3, 4, 5, 6, 7, 0, true}, "2012-03-04T05:06:07Z"},
        {"2012-03-04T05:06:07-00:00", {2012, 3, 4, 5, 6, 7, 0, true}, "2012-03-04T05:06:07Z"},
        {"-0044-13-45T25:61:61", {-44, 13, 45, 25, 61, 61}, nullptr},
    };
    for (const auto& [text, time, rewritten] : cases) {
        const std::string xml = rooted("<cc:CreationDate>" + std::string(text) + "</cc:CreationDate>");
        lmx::elmx_error error;
        const cc::CreationDate date(xml, &error);
        EXPECT_EQ(error, lmx::no_error) << text;
        EXPECT_EQ(date.get_CreationDate(), time) << text;
        EXPECT_EQ(body(date), "<cc:CreationDate>" + std::string(rewritten ? rewritten : text) + "</cc:CreationDate>\n");
    }
    // The number of digits is fixed, the time is required, a zone has to be complete and nothing
    // may follow it.
    for (const char* text : {"", "2012-3-4T05:06:07", "2012-03-04", "2012-03-04T05:06:07+1", "2012-03-04T05:06:07Zx"}) {
        lmx::elmx_error error;
        cc::CreationDate(rooted("<cc:CreationDate>" + std::string(text) + "</cc:CreationDate>"), &error);
        EXPECT_EQ(error, lmx::bad_format) << text;
    }
}

TEST(Values, BytesAreBase64) {
    // QUI= stands for the sextets 16, 20 and 8, or 010000 010100 001000, which gives 0x41 and 0x42
    // with two bits left over. White space may stand anywhere, even inside a group of four.
    const std::pair<const char*, lmx::c_binary> valid[] = {
        {"", {}}, {"AAAA", {0, 0, 0}}, {"AA==", {0}}, {"QUI=", {0x41, 0x42}}, {" QU\n I= ", {0x41, 0x42}}};
    // The attributes are the same in each case, so a different result comes from the text alone.
    const auto read = [](const std::string& text, cc::PrivateColorValues& values) {
        const std::string xml =
            rooted("<cc:PrivateColorValues KeyID=\"\" ColorSpecification=\"\">" + text + "</cc:PrivateColorValues>");
        return values.unmarshal(xml.data(), xml.size());
    };
    for (const auto& [text, bytes] : valid) {
        cc::PrivateColorValues values;
        EXPECT_EQ(read(text, values), lmx::no_error) << text;
        EXPECT_EQ(values.get_PrivateColorValues(), bytes) << text;
    }
    // Padding has to fill the last group, may not make up a whole group, and ends the data: a
    // second group behind it is an error even if valid by itself.
    for (const char* text : {"A", "AA", "AAA", "=", "====", "AA=A", "A-==", "QUI= QUI=", "QUI==", "AAAA===="}) {
        cc::PrivateColorValues values;
        EXPECT_EQ(read(text, values), lmx::bad_format) << text;
    }
}

// --- What a value type promises --------------------------------------------------------------------------------------

TEST(Members, CopiesCarryWhatIsPresentAndSwapAll) {
    cc::ColorCIELab lab;
    lab.set_Name(L"old name");
    // Unsetting takes away the mark but leaves the text in place. The copy below therefore has no
    // name, while the swap hands over the hidden text together with its missing mark.
    lab.unset_Name();
    lab.set_L(50);
    const cc::ColorCIELab copy(lab);
    EXPECT_EQ(copy.get_Name(), L"");
    EXPECT_EQ(copy.get_L(), 50);

    cc::ColorCIELab other;
    other.swap(lab);
    EXPECT_FALSE(other.isset_Name());
    EXPECT_EQ(other.get_Name(), L"old name");
}

TEST(Members, TextsOutsideTheirTableAreWrittenButNotCopied) {
    cc::DeviceClass device;
    // The small 's' puts this text outside the table. It can be set and written, but a copy drops
    // it and is then incomplete.
    device.set_DeviceClass(L"DeviceClass_spot");
    EXPECT_EQ(device.getenum_DeviceClass(), cc::DeviceClasses::none);
    EXPECT_EQ(body(device), "<cc:DeviceClass>DeviceClass_spot</cc:DeviceClass>\n");
    EXPECT_FALSE(cc::DeviceClass(device).is_occurs_ok());
    EXPECT_TRUE(device.setenum_DeviceClass(cc::DeviceClasses::Spot));
    EXPECT_FALSE(device.setenum_DeviceClass(cc::DeviceClasses::none));
    // A refused enumerator changes nothing, so the Spot set before is still there for the copy
    // below.
    EXPECT_FALSE(device.setenum_DeviceClass(cc::DeviceClasses::number(4)));
    EXPECT_EQ(cc::DeviceClass(device).get_DeviceClass(), L"DeviceClass_Spot");

    cc::GeometryChoice geometry;
    // In a choice the copy loses more than the text: with no valid value, no alternative is chosen
    // at all.
    geometry.set_SphereGeometry(L"round");
    EXPECT_EQ(cc::GeometryChoice(geometry).get_chosen(), cc::GeometryChoice::Echoice_not_set);
}

TEST(Members, ListsGrowToTheIndexAndKeepTheirItemsInPlace) {
    cc::TagCollection tags;
    // Asking an empty list for index 3 creates the items 0 to 3. Inserting at 0 then moves this
    // one to 4, and index 99 is past the end and simply appends, which makes six. The reference
    // has to stay valid through inserting, deleting and swapping.
    cc::Tag& fourth = tags.get_Tag(3);
    fourth.set_Name(L"4");
    tags.insert_Tag(0);
    tags.insert_Tag(99);
    EXPECT_EQ(tags.size_Tag(), 6u);
    EXPECT_EQ(&tags.get_Tag(4), &fourth);
    tags.delete_Tag(0);
    EXPECT_EQ(&tags.get_Tag(3), &fourth);
    // Five items are left, so index 4 is the last one. It receives the content of the fourth,
    // while the fourth stays where it is.
    tags.assign_Tag(4, fourth);

    cc::TagCollection other;
    other.swap(tags);
    EXPECT_EQ(&other.get_Tag(3), &fourth);
    EXPECT_EQ(other.back_Tag().get_Name(), L"4");
    EXPECT_EQ(tags.size_Tag(), 0u);
    other.release();
    EXPECT_EQ(other.size_Tag(), 0u);
}

TEST(Members, NumberListsStayPresentOnceFilled) {
    cc::ReflectanceSpectrum spectrum;
    spectrum.set_ColorSpecification(L"M0");
    EXPECT_FALSE(spectrum.is_occurs_ok());
    EXPECT_TRUE(cc::ReflectanceSpectrum(spectrum).is_occurs_ok());
    // Index 5 of an empty list appends, giving {0.5}. Inserting at 0 makes {0.25, 0.5}, and
    // setting index 1 replaces the 0.5 with 1.
    spectrum.set_ReflectanceSpectrum(5, 0.5);
    spectrum.insert_ReflectanceSpectrum(0, 0.25);
    spectrum.set_ReflectanceSpectrum(1, 1);
    EXPECT_EQ(spectrum.get_ReflectanceSpectrum(), (std::vector<double>{0.25, 1}));
    spectrum.clear_ReflectanceSpectrum();
    // Clearing removes the numbers but not the presence, unlike at the start, when nothing had
    // been filled in yet.
    EXPECT_TRUE(spectrum.is_occurs_ok());

    // The numbers of an illuminant are written while there are any, and copied while they are marked.
    cc::CustomIlluminant illuminant;
    illuminant.append_SPDList(2);
    illuminant.unset_SPDList();
    EXPECT_NE(body(illuminant).find("<cc:SPDList>2</cc:SPDList>"), std::string::npos);
    EXPECT_EQ(cc::CustomIlluminant(illuminant).size_SPDList(), 0u);
}

TEST(Members, AChildComesBackWithItsOldContent) {
    cc::DeltaCIELab difference;
    difference.get_dE94().set_LRatio(2);
    // The child is only hidden. A copy made now gets none and answers with a fresh one, whereas
    // the next access to the original shows the old LRatio and marks the child as present again.
    difference.unset_dE94();
    EXPECT_EQ(cc::DeltaCIELab(difference).get_dE94().get_LRatio(), 0);
    EXPECT_EQ(difference.get_dE94().get_LRatio(), 2);
    EXPECT_TRUE(difference.isset_dE94());
}

TEST(Choices, HoldOneAlternative) {
    cc::inner_ColorValues colour;
    colour.get_ColorCIELab().set_L(50);
    EXPECT_EQ(colour.get_ColorCIELab().get_L(), 50);
    // The index lies past the end of an empty list, so one item is appended. Doing so discards the
    // CIELab alternative.
    colour.insert_PrivateSpectrum(3);
    EXPECT_EQ(colour.get_chosen(), cc::inner_ColorValues::EPrivateSpectrum);
    EXPECT_EQ(colour.size_PrivateSpectrum(), 1u);
    EXPECT_EQ(colour.size_CustomColorSpace(), 0u);
    // With its last item gone the list no longer counts as chosen. The CIELab colour asked for
    // next is a new one, so its L is 0 and not the earlier 50.
    colour.delete_PrivateSpectrum(0);
    EXPECT_EQ(colour.get_chosen(), cc::inner_ColorValues::Echoice_not_set);
    EXPECT_EQ(colour.get_ColorCIELab().get_L(), 0);

    cc::ValueChoice value;
    value.set_StringValue(L"text");
    value.set_IntegerValue(7);
    EXPECT_EQ(cc::ValueChoice(value).get_IntegerValue(), 7);
}

// The text given may belong to the very alternative that has to go.
TEST(Choices, TakeATextFromTheAlternativeTheyReplace) {
    cc::GeometryChoice geometry;
    EXPECT_TRUE(geometry.setenum_SphereGeometry(cc::SphereGeometries::Diffuse));
    geometry.set_UnknownGeometry(geometry.get_SphereGeometry());
    EXPECT_EQ(geometry.get_chosen(), cc::GeometryChoice::EUnknownGeometry);
    EXPECT_EQ(geometry.get_UnknownGeometry(), L"Diffuse");
    // A refused enumerator must not switch the alternative either.
    EXPECT_FALSE(geometry.setenum_EmissiveMode(cc::EmissiveModes::number(4)));
    EXPECT_EQ(geometry.get_UnknownGeometry(), L"Diffuse");
}

TEST(Density, CanSayThatItHasNoValue) {
    cc::Colorant colorant;
    colorant.set_Name(L"Red");
    colorant.set_Value(1);
    colorant.get_Density().set_Density(0.5);
    // Nil wins over the 0.5 set before: the element is written empty with xsi:nil, and a copy has
    // no value. Setting a number afterwards ends the nil state.
    colorant.get_Density().setnil_Density();
    EXPECT_NE(body(colorant).find("<cc:Density xsi:nil=\"true\"/>"), std::string::npos);
    EXPECT_FALSE(cc::Density(colorant.get_Density()).isset_Density());
    colorant.get_Density().set_Density(0.75);
    EXPECT_NE(body(colorant).find("<cc:Density>0.75</cc:Density>"), std::string::npos);
}
