#pragma once

#include <cxf3/cxf.h>

#include <fstream>
#include <sstream>
#include <string>

inline std::string contentOf(const std::string& path) {
    std::ostringstream content;
    content << std::ifstream(path, std::ios::binary).rdbuf();
    return content.str();
}

// A document that holds every element and attribute of the schema, as the writer writes it.
inline const std::string& everything() {
    static const std::string text = contentOf(TEST_DATA_DIR "/everything.cxf");
    return text;
}

// XML with the core namespace on its outermost element: "<cc:Tag .../>" becomes a document.
inline std::string rooted(std::string xml) {
    const std::size_t nameEnd = xml.find_first_of(" />", 1);
    xml.insert(nameEnd, " xmlns:cc=\"http://colorexchangeformat.com/CxF3-core\""
                        " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\"");
    return xml;
}

template<class T>
std::string written(const T& object) {
    std::string xml;
    const lmx::elmx_error error = object.marshal(&xml);
    return error ? lmx::get_error_text(error) : xml;
}

// What the object writes below the declaration and without the namespaces of the root.
template<class T>
std::string body(const T& object) {
    std::string xml = written(object);
    xml.erase(0, xml.find('\n') + 1);
    const std::size_t namespaces = xml.find(" xmlns:cc");
    if (namespaces != xml.npos)
        xml.erase(namespaces, xml.find("instance\"") + 9 - namespaces);
    return xml;
}
