/*
 * Gives the document tests short ways to build the engine's strings, maps and colours, to drive a
 * document through its handle, and to compare what comes back. Colors owns its colours and shows
 * them as the bare pointer array that the C calls take. OpenDocument opens a handle, reads or
 * fills it and closes it at the end of its scope. Its calls share one status field, so read it
 * before the next call overwrites it.
 */
#pragma once

#include "params/ProfileParams.h"

#include <refrax/refrax.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

// The engine's objects, released by themselves, so that a test reads like its story.

using Text = Ref<_YKUniString>;
using Map = Ref<_YKNameValueMap>;
using Params = Ref<_YKProfileParams>;

inline Text text(const char* utf8) {
    return Text::adopt(YKUniStringCreate(utf8));
}

// Takes over the caller's reference, so hand in only strings that are yours to release. Null turns
// into "(null)", which can be printed and compared like any other text.
inline std::string taken(_YKUniString* text) {
    const auto owned = Text::adopt(text);
    return owned ? YKUniStringToUtf8(owned.get()) : "(null)";
}

inline Map map(std::initializer_list<std::pair<const char*, const char*>> entries = {}) {
    auto map = Map::adopt(YKNameValueMapCreate());
    for (const auto& [name, value] : entries)
        YKNameValueMapAddValue(map.get(), text(name).get(), text(value).get());
    return map;
}

// "name=value" in order
inline std::vector<std::string> entries(const _YKNameValueMap* map) {
    std::vector<std::string> all;
    if (map)
        for (const auto& entry : map->entries())
            all.push_back(entry.name + "=" + entry.value);
    return all;
}

class Colors {
public:
    Colors() = default;
    Colors(std::initializer_list<std::pair<int, std::vector<double>>> colors) {
        for (const auto& [space, coordinates] : colors)
            add(space, coordinates);
    }
    _YKColor& add(int space, const std::vector<double>& coordinates) {
        // When the vector grows it moves the references, not the colours, so the bare pointers
        // stored next to them stay valid.
        owned.push_back(Ref<_YKColor>::adopt(newColour(space, coordinates)));
        pointers.push_back(owned.back().get());
        return *pointers.back();
    }
    _YKColor* const* data() const { return pointers.data(); }
    int size() const { return int(pointers.size()); }
    const _YKColor& operator[](int index) const { return *pointers[index]; }

private:
    std::vector<Ref<_YKColor>> owned;
    std::vector<_YKColor*> pointers;
};

inline std::vector<double> coordinates(const _YKColor& color) {
    return {color.coordinates().begin(), color.coordinates().end()};
}

// A smooth spectrum of the instruments' form, another one for each seed.
inline std::vector<double> spectrum(int seed, int samples = 36) {
    std::vector<double> values(samples);
    // Seed 1 starts at 0.05 + 0.02 * 7 = 0.19. Values stay between 0.05 and 0.83, and seeds that
    // differ by 40 give the same spectrum.
    for (int i = 0; i < samples; ++i)
        values[i] = 0.05 + 0.02 * ((seed * 7 + i) % 40);
    return values;
}

// The same colours, value by value.
inline void expectEqual(_YKColor* const* found, unsigned long count, const Colors& expected) {
    // A wrong count leaves this function before the loop can read past the shorter array, but the
    // calling test goes on.
    ASSERT_EQ(int(count), expected.size());
    for (int i = 0; i < expected.size(); ++i) {
        EXPECT_EQ(found[i]->space, expected[i].space) << i;
        EXPECT_THAT(coordinates(*found[i]), testing::Pointwise(testing::DoubleNear(1e-12), coordinates(expected[i])))
            << i;
    }
}

// A document behind its handle.
class OpenDocument {
public:
    OpenDocument() = default;
    explicit OpenDocument(const std::string& document) {
        EXPECT_TRUE(YKCxf3ReadStream(handle, document.c_str(), &status)) << status;
    }
    // A copy would close the same handle a second time.
    OpenDocument(const OpenDocument&) = delete;
    ~OpenDocument() { YKCxf3CloseStream(handle); }
    operator YKStreamHandle() const { return handle; }

    std::string written() {
        char* bytes = nullptr;
        int length = 0;
        EXPECT_TRUE(YKCxf3WriteStream(handle, &bytes, &length, &status)) << status;
        return bytes ? std::string(bytes, length) : std::string();
    }

    RFStatus add(const char* group, const Colors& colors, const Params& params = {}) {
        _YKUniString* message = nullptr;
        YKCxf3AddColors(handle, text(group).get(), colors.data(), colors.size(), params.get(), &message, &status);
        // A message must come with a failure and only with a failure.
        EXPECT_EQ(message == nullptr, status == YK_OK);
        YKUniStringRelease(message);
        return status;
    }
    // Null when the group can't be had.
    std::pair<_YKColor**, unsigned long> colors(const char* group) {
        _YKColor** colors = nullptr;
        unsigned long count = 0;
        YKCxf3GetColors(handle, text(group).get(), &colors, &count, &status);
        EXPECT_EQ(colors != nullptr, status == YK_OK);
        return {colors, count};
    }
    std::vector<std::string> attributes() {
        const Map all = map();
        YKCxf3GetCustomAttributes(handle, all.get(), &status);
        return entries(all.get());
    }

    RFStatus status = YK_OK;

private:
    // Opened by the initializer, so the handle is ready before the reading constructor's body
    // runs.
    const YKStreamHandle handle = YKCxf3OpenStream();
};
