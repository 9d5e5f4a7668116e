// Defines two record classes from lists of rows and sends an order through a colour document and
// back. The order is written as a single element, stored as foreign content, read with the
// document and parsed again from the text kept there. The prefix is defined ahead of the headers
// included below.
#define LMX_PREFIX "s"
#include "Support.h"

#include <cxf3/define.h>
#include <gtest/gtest.h>

// A program can keep records of its own in a document: classes made of the same rows, in a namespace of their own.
namespace shop {

inline constexpr lmx::c_namespace xml_namespace{"s", "urn:example:shop"};

// Each row gives the kind, type and name of a member. The class and its definitions are both made
// from this list, so they cannot drift apart.
#define SHOP_Price(M) M(attribute, text, Currency) M(content, real, Price)
class Price {
    LMX_CLASS(Price, SHOP_Price)
};

#define SHOP_Order(M) M(attribute, text, Customer) M(optional_element, text, Note) M(filled_list, Price, Price)
class Order {
    LMX_DOCUMENT(Order, SHOP_Order)
};

} // namespace shop

LMX_DEFINE(shop, Price, SHOP_Price)
LMX_DEFINE_DOCUMENT(shop, Order, SHOP_Order)

TEST(OwnClasses, LiveInTheCustomResourcesOfADocument) {
    shop::Order order;
    order.set_Customer(L"Müller");
    // Asking for position 1 of an empty list makes entries 0 and 1. Both need a currency and a
    // price before the order can be written.
    order.get_Price(1).set_Price(12.5);
    for (std::size_t i = 0; i < 2; ++i)
        order.get_Price(i).set_Currency(L"EUR");
    order.get_Price(0).set_Price(1);

    std::string xml;
    lmx::c_xml_writer writer(xml, lmx::c_xml_writer::no_options, "", "");
    ASSERT_EQ(order.marshal(writer, "s:Order"), lmx::no_error);
    cc::CxF document;
    document.get_CustomResources().get_inner_CustomResources(0).set_any(xml);

    lmx::elmx_error error;
    cc::CxF read(written(document), &error);
    ASSERT_EQ(error, lmx::no_error);
    read.get_CustomResources().get_inner_CustomResources(0).get_any(nullptr, nullptr, &xml);
    const shop::Order again(xml, &error);
    ASSERT_EQ(error, lmx::no_error);
    EXPECT_EQ(again.get_Customer(), L"Müller");
    ASSERT_EQ(again.size_Price(), 2u);
    EXPECT_EQ(again.get_Price(1).get_Price(), 12.5);
}
