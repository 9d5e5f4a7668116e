/*
 * Feeds damaged and oversized documents to the CxF reader and holds its peak memory against the
 * size of the text. everything() has the engine write one rich document, which the first test
 * damages anew for each seed, reads, questions with askAll and writes again; the other two tests
 * assemble large texts by hand. Memory is measured by setting most to inUse just before a read, so
 * that most - before is the highest growth since then. These counters are shared, so each
 * measurement has to reset them itself.
 */
#include "Support.h"

#include "support/CountedMemory.h"
#include "support/Mutated.h"

#include <cstdlib>

// Documents come from anywhere. A damaged one must end in a status or a smaller document: no crash, no hang, and no
// more memory than its size explains. The environment variable REFRAX_MUTATIONS asks for more than the usual number.

namespace {

using CountedMemory::inUse;
using CountedMemory::most;

// Something of everything that the engine keeps in documents.
std::string everything() {
    const Colors inks{{YK_6COLOR, {0, 10, 20, 30, 40, 50}}, {YK_CMYK, {1, 2, 3, 4}}, {YK_RGB, {1, 2.5, 3}}};
    const Colors measured{{YK_SPECTRAL, spectrum(1)}, {YK_SPECTRAL, spectrum(2)}, {YK_LAB, {50, 1, -1}}};
    YKColorAddUserMap(inks.data()[0], text("Location").get(), map({{"Row", "1"}, {"Column", "2"}}).copy());
    Colors odd;
    // From 410.5 to 505.5 in steps of 5 makes the 20 values of the spectrum: 95 / 5 + 1 = 20.
    odd.add(YK_SPECTRAL, spectrum(3, 20)).sampling = {410.5, 505.5, 5};

    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    const auto black =
        Ref<_YKBlackGeneration>::adopt(YKBlackGenerationCreate(false, true, 60, nullptr, nullptr, -1, 5));
    YKProfilePrinterParamsSetBlackGeneration(params.get(), black.get());
    const auto lamp = Ref<_YKIlluminant>::adopt(YKIlluminantCreateForCustom(measured.data()[0]));
    const auto environment = Ref<_YKViewingEnvironment>::adopt(YKViewingEnvironmentCreateWithIlluminant(lamp.get()));
    YKProfilePrinterParamsSetViewIlluminant(params.get(), environment.get());
    const auto obc = Ref<_YKProfileOBCParams>::adopt(YKProfileOBCParamsCreate());
    // Takes the first two of the measured colours, since the third is Lab and not a spectrum.
    YKProfileOBCParamsSetMeasuredUVSpectrals(obc.get(), measured.data(), measured.data(), 2);
    YKProfilePrinterParamsSetOBCParams(params.get(), obc.get());

    OpenDocument document;
    _YKUniString* message = nullptr;
    YKCxf3AddUvInclUvExclData(document, 3, inks.data(), measured.data(), measured.data(), params.get(),
                              map({{"TitleString", "Prüfung"}}).get(), &message);
    document.add("Odd", odd);
    return document.written();
}

// Everything that can be asked of a document.
void askAll(OpenDocument& document) {
    // Many results are ignored on purpose: a damaged document may lack a standard or an
    // illumination, and asking must merely end well. What is checked has to hold for any document
    // that was accepted: the names can be listed, each group has colours, and its measurement
    // leads back to a group.
    _YKUniString** names = nullptr;
    int count = 0;
    ASSERT_TRUE(YKCxf3GetRefraxColorGroupNames(document, &names, &count));
    for (int i = 0; i < count; ++i) {
        // Each name is released at the end of its round; the array that held them is freed after
        // the loop.
        const Text name = Text::adopt(names[i]);
        _YKColor** colors = nullptr;
        unsigned long colorCount = 0;
        YKCxf3GetColors(document, name.get(), &colors, &colorCount);
        EXPECT_GT(colorCount, 0u);
        _YKUniString *id = nullptr, *standard = nullptr, *group = nullptr;
        YKCxf3GetMeasurementID(document, name.get(), &id);
        YKCxf3GetCalibrationStandard(document, name.get(), &standard);
        EXPECT_TRUE(YKCxf3GetColorGroupForMeasurement(document, id, &group));
        int value = 0;
        YKCxf3GetMeasurementIllumination(document, id, &value);
        YKCxf3GetColorsByMeasurementID(document, id, &colors, &colorCount);
        for (_YKUniString* text : {id, standard, group})
            YKUniStringRelease(text);
    }
    std::free(names);
    const Params params = Params::adopt(YKProfileDisplayParamsCreate());
    YKCxf3GetDisplayProfileParams(document, params.get());
}

} // namespace

TEST(DamagedDocument, EndsInAStatusOrStaysUsable) {
    // Without the variable 2000 seeds are tried. The number must be above 0, as the last two
    // checks need both an accepted and a refused document.
    const char* wanted = std::getenv("REFRAX_MUTATIONS");
    const unsigned count = wanted ? unsigned(std::strtoul(wanted, nullptr, 10)) : 2000;
    const std::string original = everything();
    unsigned accepted = 0;
    // Stops at the first failure, so the trace names the seed. The damage depends on that seed
    // alone and can be repeated with it.
    for (unsigned seed = 0; seed < count && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        const std::string text = mutated(original, random);

        OpenDocument document;
        // Set after the text and the document exist, so these do not count as growth.
        most = inUse;
        const std::size_t before = inUse;
        if (YKCxf3ReadStream(document, text.c_str(), &document.status)) {
            ++accepted;
            askAll(document);
            // Covers reading and asking: a text of 100,000 bytes may take 1,048,576 + 3,000,000
            // bytes. The wider limit below also covers writing and reading again, and holds for
            // refused documents too.
            EXPECT_LE(most - before, (1u << 20) + 30 * text.size());
            char* written = nullptr;
            int length = 0;
            if (YKCxf3WriteStream(document, &written, &length)) // and what is written can be read again
                OpenDocument again{std::string(written, length)};
        }
        EXPECT_LE(most - before, (2u << 20) + 60 * text.size());
    }
    EXPECT_GT(accepted, count / 20); // else the mutations test nothing but the first lines
    // At least one document must be refused, or the mutations would do no damage.
    EXPECT_LT(accepted, count);
}

// Large documents made of small lies: many groups, many maps, many names, long lists.
TEST(DamagedDocument, TakesNoLongerThanItsSizeExplains) {
    // Passes the running number to each piece, so names can differ and a lookup by name cannot end
    // early at a first match.
    const auto repeated = [](int count, auto&& piece) {
        std::string text;
        for (int i = 0; i < count; ++i)
            text += piece(std::to_string(i));
        return text;
    };
    const auto object = [](const std::string& type, const std::string& content) {
        return "<cc:Object ObjectType='" + type +
               "' Name='' Id=''><cc:CreationDate>2020-01-01T00:00:00</cc:CreationDate>" + content + "</cc:Object>";
    };
    const std::string value =
        "<cc:ColorCIELab ColorSpecification=''><cc:L>1</cc:L><cc:A>1</cc:A><cc:B>1</cc:B></cc:ColorCIELab>";
    const std::string lab = "<cc:ColorValues>" + value + "</cc:ColorValues>";
    const auto collection = [](const std::string& n) { return "<cc:TagCollection Name='" + n + "'/>"; };
    // Each case has a great number of one thing, such as groups, tags or values. Time is not
    // measured: comparing each of 100,000 names with all before it would take about five billion
    // steps and show as a very long run. The last case, a spectrum of a million values, must be
    // refused.
    const std::pair<std::string, bool> cases[] = {
        // objects, and whether they make sense
        {repeated(30000, [&](const std::string& number) { return object("g" + number, lab); }), true},
        {object("Target",
                lab + "<cc:TagCollection Name='Location'>" +
                    repeated(100000, [](const std::string& n) { return "<cc:Tag Name='" + n + "' Value=''/>"; }) +
                    "</cc:TagCollection>"),
         true},
        {object("Target", lab + repeated(100000, collection)), true},
        {object("Target", "<cc:ColorValues>" + repeated(3000, [&](const std::string&) { return value; }) +
                              "</cc:ColorValues>" + repeated(3000, collection)),
         true},
        {object("Target", "<cc:ColorValues><cc:ReflectanceSpectrum ColorSpecification=''>" +
                              repeated(1000000, [](const std::string&) { return "1 "; }) +
                              "</cc:ReflectanceSpectrum></cc:ColorValues>"),
         false},
    };
    const std::string attributes =
        repeated(60000, [](const std::string& n) { return "<r:Attribute Name='" + n + "' Value=''/>"; });
    for (const auto& [content, isReadable] : cases) {
        const std::string text = "<cc:CxF xmlns:cc='http://colorexchangeformat.com/CxF3-core'><cc:Resources>"
                                 "<cc:ObjectCollection>" +
                                 content +
                                 "</cc:ObjectCollection></cc:Resources><cc:CustomResources>"
                                 "<r:Refrax xmlns:r='urn:corvane:refrax'>" +
                                 attributes + "</r:Refrax></cc:CustomResources></cc:CxF>";
        OpenDocument document;
        most = inUse;
        const std::size_t before = inUse;
        EXPECT_EQ(YKCxf3ReadStream(document, text.c_str(), &document.status), isReadable);
        EXPECT_LE(most - before, (1u << 20) + 30 * text.size());
        // The attributes stand behind the objects in the text, and a refused document must not
        // keep any of them.
        EXPECT_EQ(document.attributes().size(), isReadable ? 60000u : 0u);
    }
}

// Whatever is kept apart from its document takes the name of its namespace along.
TEST(DamagedDocument, CannotMultiplyALongNamespaceName) {
    // Both variants follow directly on the name of the CustomResources tag: the elements begin
    // with the ">" that closes it, while the attributes get theirs in the loop below.
    std::string elements = ">", attributes;
    for (int i = 0; i < 3000; ++i) {
        elements += "<n:a/>";
        attributes += " n:a" + std::to_string(i) + "=''";
    }
    for (const std::string& uses : {elements, attributes + ">"}) {
        const std::string text = "<cc:CxF xmlns:cc='http://colorexchangeformat.com/CxF3-core' xmlns:n='" +
                                 std::string(200'000, 'n') + "'><cc:CustomResources" + uses +
                                 "</cc:CustomResources></cc:CxF>";
        OpenDocument document;
        most = inUse;
        const std::size_t before = inUse;
        EXPECT_FALSE(YKCxf3ReadStream(document, text.c_str(), &document.status));
        // The name has 200,000 bytes, and a copy for each of the 3000 uses would take 600 MB. The
        // limit is about 11 MB, whether the document is refused early or late.
        EXPECT_LE(most - before, 50 * text.size());
    }
}
