#pragma once

#include "cxf3/lmx.h"

#include <string_view>
#include <vector>

namespace lmx {

enum class c_token { start_tag, end_tag, characters, cdata, damage };

// An attribute as it is written; references in its value aren't resolved.
struct c_raw_attribute {
    std::string_view name;
    std::string_view value;
};

// Cuts XML text into tokens, front to back, without keeping any. Comments and instructions are passed over. It knows
// syntax only: what belongs together, and what a reference or a prefix means, is the reader's business.
class c_scanner {
public:
    c_scanner() = default;
    explicit c_scanner(std::string_view text)
        : _text(text) {}

    // Passes over what may stand before the root. "declaration" receives the attributes of "<?xml ...?>".
    void skip_prolog(std::vector<c_raw_attribute>& declaration);

    c_token next();

    // The last token: where it begins and ends, and the name of a tag or the characters.
    std::size_t begin() const { return _begin; }
    std::size_t end() const { return _at; }
    std::string_view text() const { return _value; }
    const std::vector<c_raw_attribute>& attributes() const { return _attributes; }
    bool is_empty_tag() const { return _isEmptyTag; }
    elmx_error damage() const { return _damage; }

private:
    bool skip(std::string_view opening, std::string_view closing);
    void skip_doctype();
    void skip_blanks();
    bool take(char c);
    std::string_view take_name();
    void take_attributes(std::vector<c_raw_attribute>& attributes);
    c_token start_tag();
    c_token end_tag();
    c_token fail(elmx_error damage);

    std::string_view _text;
    std::size_t _at = 0;
    std::size_t _begin = 0;
    std::string_view _value;
    std::vector<c_raw_attribute> _attributes;
    bool _isEmptyTag = false;
    elmx_error _damage = no_error;
};

} // namespace lmx
