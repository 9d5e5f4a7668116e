#pragma once

#include "cxf3/lmx.h"

#include <string>
#include <string_view>

// How values look in XML text.
namespace lmx {

void append_number(std::string& text, double number);
void append_datetime(std::string& text, const c_datetime& time);
void append_base64(std::string& text, const c_binary& bytes);
void append_utf8(std::string& text, char32_t code);
bool is_utf8(std::string_view text);

// Texts with the five characters replaced that XML needs for itself, and without those that it can't hold.
void append_escaped(std::string& xml, std::wstring_view text);
void append_escaped(std::string& xml, std::string_view utf8);

inline bool is_blank(char c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}

} // namespace lmx
