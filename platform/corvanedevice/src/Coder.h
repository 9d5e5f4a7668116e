#pragma once

#include "Values.h"

namespace corvane {

// Object graphs as bytes: a version byte, then one object as a tag with its big-endian fields.
std::vector<std::uint8_t> encode(const Object* root);
Ref<const Object> decode(const std::uint8_t* bytes, std::size_t length); // null for damaged bytes

} // namespace corvane
