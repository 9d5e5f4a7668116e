#include "Support.h"

#include "support/CountedMemory.h"
#include "support/Mutated.h"

#include <gtest/gtest.h>

#include <cstdlib>

// Documents come from anywhere. A damaged one must end in an error or a smaller document: no crash, no hang, and no
// more memory than its size explains. The environment variable CXF3_MUTATIONS asks for more than the usual number.

namespace {

using CountedMemory::inUse;
using CountedMemory::most;

class LenientReader : public lmx::c_xml_reader {
public:
    explicit LenientReader(const std::string& text)
        : c_xml_reader(text.data(), text.size()) {
        skip_unknown_elements();
    }
    lmx::elmx_error user_handle_error(lmx::elmx_error error, const std::string&, const char*, int) override {
        return error == lmx::too_short || error >= lmx::bad_format ? lmx::no_error : error;
    }
};

// Forgives everything, to walk through every branch there is.
class BlindReader : public LenientReader {
public:
    using LenientReader::LenientReader;
    lmx::elmx_error user_handle_error(lmx::elmx_error, const std::string&, const char*, int) override {
        return lmx::no_error;
    }
};

template<class Reader>
lmx::elmx_error readWithin(const std::string& text, cc::CxF& document, std::size_t limit) {
    most = inUse;
    const std::size_t before = inUse;
    Reader reader(text);
    const lmx::elmx_error error = document.unmarshal(reader);
    EXPECT_LE(most - before, limit);
    return error;
}

struct StrictReader : lmx::c_xml_reader {
    explicit StrictReader(const std::string& text)
        : c_xml_reader(text.data(), text.size()) {}
};

std::size_t limitFor(const std::string& text) {
    return (1 << 20) + 30 * text.size();
}

} // namespace

TEST(DamagedDocument, EndsInAnErrorOrIsReadableAgain) {
    const char* wanted = std::getenv("CXF3_MUTATIONS");
    const unsigned count = wanted ? unsigned(std::strtoul(wanted, nullptr, 10)) : 3000;
    unsigned accepted = 0;
    for (unsigned seed = 0; seed < count && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        const std::string text = mutated(everything(), random);
        cc::CxF strict, lenient, blind;
        if (readWithin<StrictReader>(text, strict, limitFor(text)) == lmx::no_error) {
            ++accepted;
            const std::string first = written(strict);
            cc::CxF again;
            EXPECT_EQ(again.unmarshal(first.data(), first.size()), lmx::no_error) << first;
            EXPECT_EQ(written(again), first);
        }
        readWithin<LenientReader>(text, lenient, limitFor(text));
        readWithin<BlindReader>(text, blind, limitFor(text));
        written(blind);
    }
    EXPECT_GT(accepted, count / 100); // else the mutations test nothing but the first lines
    EXPECT_LT(accepted, count);
}

// Neither a chain of entities that would unfold to gigabytes nor a file of the user's is ever looked at.
TEST(DamagedDocument, UnfoldsAndFetchesNoEntities) {
    std::string doctype = "<!DOCTYPE a [<!ENTITY e0 \"aaaaaaaaaa\"><!ENTITY file SYSTEM \"file:///etc/passwd\">";
    for (int i = 1; i < 12; ++i) {
        const std::string previous = "&e" + std::to_string(i - 1) + ";";
        doctype += "<!ENTITY e" + std::to_string(i) + " \"" + previous + previous + previous + previous + "\">";
    }
    for (const char* reference : {"&e11;", "&file;"}) {
        const std::string text = doctype + "]>" + rooted("<cc:Substrate>" + std::string(reference) + "</cc:Substrate>");
        const std::size_t before = most = inUse;
        cc::Substrate substrate;
        EXPECT_EQ(substrate.unmarshal(text.data(), text.size()), lmx::entity_not_found);
        EXPECT_LE(most - before, limitFor(text));
    }
}
