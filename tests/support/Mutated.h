/*
 * The text comes in by value, is changed in place by a short loop and goes back to the caller,
 * whose own document stays as it was. Each choice is drawn from the caller's generator, so with
 * the same library the same seed and text bring the same damage again.
 */
#pragma once

#include <iterator>
#include <random>
#include <string>

// Damages a CxF3 document in one to three places. More than half of the changes touch a number, so that some documents
// can still be read.
inline std::string mutated(std::string text, std::mt19937& random) {
    // The zero byte is built with a count, because the literal "\0" would become an empty string.
    static const std::string pieces[] = {"<",
                                         ">",
                                         "</",
                                         "/>",
                                         "&",
                                         "&#0;",
                                         "&#x110000;",
                                         "&lt;",
                                         "\"",
                                         "'",
                                         "<!--",
                                         "-->",
                                         "<![CDATA[",
                                         "]]>",
                                         "<?",
                                         "?>",
                                         "<!DOCTYPE a [<!ENTITY b \"c\">]>",
                                         " xmlns=\"\"",
                                         " xmlns:cc=\"u\"",
                                         "xsi:nil=\"true\"",
                                         "\xFF",
                                         "\xC3",
                                         std::string(1, '\0'),
                                         "1e999",
                                         "99999999999999999999",
                                         "NaN",
                                         "=",
                                         " ",
                                         "\n",
                                         "<cc:Object>",
                                         "</cc:Object>",
                                         "-1e-400",
                                         "</cc:Resources>",
                                         "Unknown"};
    // Gives 0 to count - 1. The count has to be at least 1, as 0 - 1 wraps round to the largest
    // std::size_t.
    const auto any = [&](std::size_t count) {
        return std::uniform_int_distribution<std::size_t>(0, count - 1)(random);
    };
    for (std::size_t changes = 1 + any(3); changes > 0; --changes) {
        const std::size_t place = any(text.size());
        switch (any(10)) {
        case 0:
            text[place] = static_cast<char>(any(256));
            break;
        case 1:
            // In seven of eight cases 1 to 20 characters go, otherwise up to 2000. erase() stops
            // at the end of the text.
            text.erase(place, 1 + any(any(8) ? 20 : 2000));
            break;
        case 2:
            text.insert(place, text.substr(any(text.size()), 1 + any(500)));
            break;
        case 3:
            // Cuts off the rest but keeps at least one character, so that the next change still
            // has a place to choose.
            text.resize(place + 1);
            break;
        case 4:
            text.insert(place, pieces[any(std::size(pieces))]);
            break;
        default:
            // Draws 5 to 9 come here. The first digit from the place on is replaced; when none
            // follows, npos modulo the size still gives an index within the text, and some other
            // character is hit.
            text[text.find_first_of("0123456789", place) % text.size()] = "0123456789.- eE"[any(15)];
        }
    }
    return text;
}
