#pragma once

#include "documents/Document.h"

#include <refrax/cxf3.h>

// What stands behind a stream handle: a document, and everything lent from it until the stream is closed.
class Stream {
public:
    // Status 27 for a handle that isn't open.
    static Stream& of(YKStreamHandle handle);
    static YKStreamHandle open();
    static void close(YKStreamHandle handle);

    _YKColor** lend(Colours colours); // null for none
    int* lend(std::vector<int> codes);

    Document document;
    std::string text; // as last written, or as a profile holds it

private:
    std::vector<std::pair<Colours, std::vector<_YKColor*>>> colours;
    std::vector<std::vector<int>> codes;
};

// The body of a call that can say more about its failure than a number.
template<class R, class Body>
R explained(_YKUniString** message, RFStatus* status, R neutral, Body&& body) {
    if (message)
        *message = nullptr;
    return guarded(status, neutral, [&] {
        try {
            return body();
        } catch (const DocumentError& error) {
            if (message)
                *message = newText(error.text);
            throw;
        }
    });
}

template<class Body>
void explained(_YKUniString** message, RFStatus* status, Body&& body) {
    explained(message, status, 0, [&] {
        body();
        return 0;
    });
}

// Outputs are neutral until a call has succeeded.
template<class... Outputs>
void clearOutputs(Outputs*... outputs) {
    require((outputs && ...));
    ((*outputs = Outputs()), ...);
}

inline std::string_view textOf(const _YKUniString* text) {
    require(text);
    return text->utf8;
}

inline std::vector<std::string> inkNames(const _YKProfileParams* params) {
    return params ? params->printer.extraInkNames : std::vector<std::string>();
}

// Colours handed over with the parameters of a display: XYZ values are light from its screen, though nobody says so.
Colours withLights(Colours colours, const _YKProfileParams* params);
