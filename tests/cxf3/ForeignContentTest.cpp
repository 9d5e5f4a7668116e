/*
 * Checks how foreign elements and attributes are kept inside custom resources. An element is
 * stored as text, with the namespace declarations it borrowed from its surroundings added to its
 * start tag, so that it can stand alone. Attributes take their declarations along in the same way,
 * under another prefix if theirs is the one the library writes. Damaged elements are refused when
 * read, since they would be written out unchanged.
 */
#include "Support.h"

#include <gtest/gtest.h>

// What other programs keep in "cc:CustomResources" must survive reading and writing, wherever its namespaces were
// declared.

namespace {

// Reads the element inside a document whose root has the given attributes, and returns the text
// kept for it. On the way it checks that the written document can be read again and contains this
// text unchanged.
std::string captured(const std::string& rootAttributes, const std::string& element) {
    std::string xml = rooted("<cc:CxF><cc:CustomResources>" + element + "</cc:CustomResources></cc:CxF>");
    // The first declaration stands in the root tag, so the attributes land there, outside the
    // element under test.
    xml.insert(xml.find(" xmlns"), rootAttributes);
    lmx::elmx_error error;
    cc::CxF document(xml, &error);
    EXPECT_EQ(error, lmx::no_error) << xml;
    std::string text;
    document.get_CustomResources().get_inner_CustomResources(0).get_any(nullptr, nullptr, &text);

    const std::string again = written(document);
    EXPECT_EQ(cc::CxF().unmarshal(again.data(), again.size()), lmx::no_error) << again;
    EXPECT_NE(again.find(text), again.npos);
    return text;
}

} // namespace

TEST(ForeignElements, StandAlone) {
    // Each case has the declarations of the root, the element and the text expected. Only what the
    // element uses without declaring it is added: in the third case f is declared by the element
    // itself, so just g is supplied. In the fourth, b has its own g but d needs the outer one. The
    // last needs nothing and must keep every byte, although a comment, a CDATA section and an
    // instruction contain its end tag.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {" xmlns:f='u'", "<f:a/>", "<f:a xmlns:f=\"u\"/>"},
        {" xmlns='u&amp;v'", "<a b='1'><c/></a>", "<a xmlns=\"u&amp;v\" b='1'><c/></a>"},
        {" xmlns:f='u' xmlns:g='v'", "<f:a xmlns:f='w' g:b='1'/>", "<f:a xmlns:g=\"v\" xmlns:f='w' g:b='1'/>"},
        {" xmlns:g='v'", "<a><g:b xmlns:g='w'/><c xsi:type='x'/><g:d/></a>",
         "<a xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" xmlns:g=\"v\">"
         "<g:b xmlns:g='w'/><c xsi:type='x'/><g:d/></a>"},
        {"", "<a  x = '1>2' ><!-- </a> --><![CDATA[</a>]]><?p </a>?>&amp;<a/></a >",
         "<a  x = '1>2' ><!-- </a> --><![CDATA[</a>]]><?p </a>?>&amp;<a/></a >"},
    };
    for (const auto& [declarations, element, expected] : cases)
        EXPECT_EQ(captured(declarations, element), expected);
}

// Kept as it is, a damaged element would damage the document it is written to.
TEST(ForeignElements, MustBeWellFormed) {
    // Crossed tags, a value without quotes and a missing end tag are errors of structure. The last
    // case is well formed, but its byte FC is not valid UTF-8.
    const std::pair<const char*, lmx::elmx_error> cases[] = {
        {"<a><b></a></b>", lmx::unreadable_value},
        {"<a><b c=1/></a>", lmx::unreadable_value},
        {"<a>", lmx::unreadable_value},
        {"<a>M\xFCller</a>", lmx::encoding_mismatch},
    };
    for (const auto& [element, error] : cases) {
        const std::string xml = rooted("<cc:CustomResources>" + std::string(element) + "</cc:CustomResources>");
        EXPECT_EQ(cc::CustomResources().unmarshal(xml.data(), xml.size()), error) << element;
    }
}

TEST(ForeignElements, TellTheirNamespaceAndName) {
    lmx::elmx_error error;
    const cc::CustomResources resources(
        rooted("<cc:CustomResources><f:Fandeck xmlns:f='http://host/CxF-Fandeck-1.0'/></cc:CustomResources>"), &error);
    std::string uri, name, xml;
    resources.get_inner_CustomResources(0).get_any(&uri, &name, &xml);
    EXPECT_EQ(uri, "http://host/CxF-Fandeck-1.0");
    // The name keeps the prefix used in the text; only the namespace identifies it reliably.
    EXPECT_EQ(name, "f:Fandeck");
}

TEST(ForeignAttributes, TakeTheirNamespaceAlong) {
    std::string xml = rooted("<cc:CxF><cc:CustomResources plain='1' f:a='&quot;' f:b='2' xsi:type='t'/></cc:CxF>");
    xml.insert(xml.find(" xmlns"), " xmlns:f='u'");
    lmx::elmx_error error;
    const cc::CxF document(xml, &error);
    ASSERT_EQ(error, lmx::no_error);
    const cc::CustomResources& resources = document.get_CustomResources();
    // The type attribute of the schema instance namespace is not counted, which leaves plain, f:a
    // and f:b.
    EXPECT_EQ(resources.sizeany_attribute(), 3u);
    // The copy is written on its own, without the root that declared f. The declaration therefore
    // appears here, once, in front of the first attribute that uses it.
    EXPECT_EQ(body(cc::CustomResources(resources)),
              "<cc:CustomResources plain=\"1\" xmlns:f=\"u\" f:a=\"&quot;\" f:b=\"2\">\n</cc:CustomResources>\n");
}

// A document may use our own prefix for something else.
TEST(ForeignAttributes, GiveWayToOurPrefix) {
    const std::string xml =
        "<c:CustomResources xmlns:c='http://colorexchangeformat.com/CxF3-core' xmlns:cc='u' cc:a='1'/>";
    lmx::elmx_error error;
    const std::string first = written(cc::CustomResources(xml, &error));
    ASSERT_EQ(error, lmx::no_error);
    // The writer needs cc for its own namespace, so the foreign prefix becomes cc_. Writing the
    // result again must not change it any further.
    EXPECT_NE(first.find(" xmlns:cc_=\"u\" cc_:a=\"1\""), first.npos) << first;
    EXPECT_EQ(written(cc::CustomResources(first, &error)), first);
}

TEST(ForeignAttributes, AreEditedByPosition) {
    cc::CustomResources resources;
    resources.appendany_attribute("b", "2");
    resources.insertany_attribute(0, "a", "1");
    // A position beyond the end appends. The list is then a, b, c, and deleting position 1 takes
    // out b.
    resources.insertany_attribute(9, "c", "3");
    resources.deleteany_attribute(1);
    EXPECT_EQ(body(resources), "<cc:CustomResources a=\"1\" c=\"3\">\n</cc:CustomResources>\n");
}
