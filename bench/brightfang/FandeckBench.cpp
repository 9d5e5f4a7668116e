/*
 * Times the conversion of a fandeck document to the device's format, for three sizes of fandeck.
 * The document is put together as one XML text in which a small pattern is repeated for every
 * colour in each section: objects, names, pages, harmonies, formulas and notes. The sections refer
 * to each other by ids made from the same numbers, so every reference finds its target. The text
 * is built once per size, outside the timing.
 */
#include "fandeck/Converter.h"

#include <benchmark/benchmark.h>

namespace {

// Every colour has four colour values, a short name, a harmony, a formula and a note; every tenth is excluded.
std::string fandeckOf(int colours) {
    // Repeats the pattern once for each step-th colour and puts a number in place of every '#'.
    // All marks within one repetition get the same number, so a page's c# and o# belong together.
    const auto each = [&](const std::string& pattern, int step = 1) {
        std::string all;
        // The multiplier shares no factor with the sizes used below, so the numbers run through 0
        // to colours - 1 without a repeat, but in scattered order. With 5000 colours the first
        // ones are 0, 2919 and 838. Another size must keep this property, or ids would occur
        // twice.
        for (int i = 0; i < colours; i += step)
            for (const char letter : pattern)
                all += letter == '#' ? std::to_string(i * 7919 % colours) : std::string(1, letter);
        return all;
    };
    // This is still a pattern: its marks are filled in later, when it is part of the object's
    // pattern, so the three colour values of an object share its number.
    std::string lab;
    for (const char* space : {"CS-BQ.A-10", "CS-BQ.D65-10", "CS-REF.D50-2"})
        lab += std::string("<ColorCIELab ColorSpecification='") + space +
               "'><L>50.#</L><A>-1.#</A><B>2.#</B></ColorCIELab>";
    return "<CxF xmlns='http://colorexchangeformat.com/CxF3-core'><Resources><ObjectCollection>" +
           each("<Object ObjectType='Standard' Name='#' "
                "Id='o#'><CreationDate>2012-01-01T12:00:00</CreationDate><ColorValues>" +
                lab +
                "<ColorSRGB "
                "ColorSpecification='CS-REF.D65-2'><R>1</R><G>2</G><B>3</B></ColorSRGB></ColorValues></Object>") +
           "</ObjectCollection></Resources><CustomResources><Fandeck xmlns='urn:x/CxF-Fandeck-1.0'>"
           "<Identification><Name>Large</Name></Identification><Colors>" +
           each("<Color Id='c#'>Colour #</Color>") +
           "</Colors><Pages><Relations><PageOrder>Numeric</PageOrder></Relations>" +
           each("<Page Name='#'><Sample ColorId='c#' ObjectId='o#' Row='1' Column='A'/></Page>") +
           "</Pages><ColorHarmonies><Methods><Method Id='m'>Opposite</Method></Methods>" +
           each("<Color ColorId='c#'><Harmony ColorId='c0' MethodId='m'/></Color>") +
           "</ColorHarmonies><ColorFormulas><Ingredients><Ingredient Id='i'>Base</Ingredient></Ingredients>" +
           each("<Formula ColorId='c#'><Amount IngredientId='i'>1.#</Amount></Formula>") +
           "</ColorFormulas><Supplements><ShortNames>" + each("<Color ColorId='c#'>C#</Color>") +
           "</ShortNames><SpecialColors><ExcludeFromMatching Device='TK560'>" + each("c# ", 10) +
           "</ExcludeFromMatching></SpecialColors><CustomColorNotes><Notes xml:lang='en'>" +
           each("<Color ColorId='c#'><Note Kind='k'>Note #</Note></Color>") +
           "</Notes></CustomColorNotes></Supplements></Fandeck></CustomResources></CxF>";
}

// The counter takes the size of the result, which also keeps the conversion from being dropped as
// unused.
void convertFandeck(benchmark::State& state) {
    const std::string document = fandeckOf(int(state.range()));
    for (auto _ : state)
        state.counters["bytes"] =
            double(OstwickPellam::DeviceDriver::Brightfang::ConvertFandeckToDeviceFormat(document, "SKU").size());
}
BENCHMARK(convertFandeck)->Arg(1250)->Arg(5000)->Arg(20000)->Unit(benchmark::kMillisecond);

} // namespace
