/*
 * Handles the colour matcher's fandecks, its files and its boot loader's images. A file is opened,
 * then read or written in blocks, then closed; closing is what stores a written file and turns a
 * fandeck file into an entry of the list that measurements search. Images are gathered separately
 * and take effect when committed. Bad content or a wrong order of calls is refused by throwing a
 * status.
 */
#include "ColourMatcherMessage.h"

#include <algorithm>
#include <cmath>

namespace simulation {
namespace {

constexpr std::size_t longestBlock = 4096;

// Reads a length in bytes and returns a cursor confined to that many, while the outer one moves
// past them. Whatever the caller leaves unread in the block is thereby skipped.
Cursor blockOf(Cursor& file, std::size_t lengthSize) {
    return Cursor(file.take(file.number(lengthSize)), std::endian::little);
}

std::u16string textOf(Cursor& file) {
    std::u16string text;
    // The length counts bytes, not characters: 04 00 41 00 42 00 is "AB". An odd length throws at
    // the last byte.
    for (Cursor units = blockOf(file, 2); !units.atEnd();)
        text += char16_t(units.number(2));
    return text;
}

// Throws for a file that isn't a whole fandeck.
ColourMatcher::Fandeck readFandeck(const std::string& name, const ColourMatcher::Bytes& content) {
    Cursor file(content, std::endian::little);
    if (!std::ranges::equal(file.take(4), std::string_view("fndk")) || file.number(4) != 0x20000)
        throw BadParameter;
    ColourMatcher::Fandeck fandeck{name, {}, {}, {}, {}, std::uint32_t(content.size())};
    Cursor identification = blockOf(file, 4);
    for (int skipped = 0; skipped < 3; ++skipped)
        textOf(identification);
    for (std::u16string* text : {&fandeck.guid, &fandeck.version, &fandeck.sku})
        *text = textOf(identification);

    blockOf(file, 4);
    Cursor table = blockOf(file, 4);
    table.take(5 * 4);
    // Widened before multiplying: in 32 bits a count of 0x40000000 would wrap to 0 bytes.
    table.take(4 * std::size_t(table.number(4)));
    while (!table.atEnd()) {
        Cursor row = blockOf(table, 4);
        row.take(3 * 4);
        Triple lab;
        for (double& value : lab)
            value = std::bit_cast<float>(row.number(4));
        // The sum is finite only if the three values are, so one test covers them. The byte read
        // here also moves the row on to its name.
        if (row.number(1) == 0 && lab[0] >= 0 && std::isfinite(lab[0] + lab[1] + lab[2]))
            fandeck.colours.push_back({textOf(row), lab});
    }
    return fandeck;
}

} // namespace

// --- Fandecks --------------------------------------------------------------------------------------------------------

void ColourMatcher::tellFandecks(Message& message) const {
    message.putZeros(2);
    message.put(_fandecks.size(), 2);
    for (const Fandeck& fandeck : _fandecks) {
        message.putWide(fandeck.file);
        message.put(fandeck.state, 1);
        message.putWide(fandeck.version);
        message.putZeros(3 * 2);
        message.putWide(fandeck.guid);
        message.putWide(fandeck.sku);
        message.putWide(fandeck.file);
        message.put(fandeck.length, 4);
    }
}

auto ColourMatcher::namedFandeck(Message& message) -> std::vector<Fandeck>::iterator {
    const auto found = std::ranges::find(_fandecks, message.name(2), &Fandeck::file);
    if (found == _fandecks.end())
        throw NoSuchFile;
    return found;
}

void ColourMatcher::setFandeckState(Message& message) {
    const auto named = namedFandeck(message);
    const auto state = std::uint8_t(message.number(1));
    // At most one fandeck has state 2. With Solids at 2 and Tints at 1, setting Tints to 2 puts
    // Solids back to 1.
    for (Fandeck& other : _fandecks)
        if (state == 2 && other.state == 2)
            other.state = 1;
    named->state = state;
}

// --- Files -----------------------------------------------------------------------------------------------------------

void ColourMatcher::openFile(Message& message) {
    const bool isWritten = message.number(1) == 2;
    const std::string name = message.name(1);
    if (!isWritten && !_files.contains(name))
        throw NoSuchFile;
    // Reading works on a copy, which readFile uses up without touching the stored file. Opening
    // another file drops the one still open.
    _open = {name, isWritten, isWritten ? Bytes() : _files[name]};
}

void ColourMatcher::readFile(Message& message) {
    if (!_open || _open->isWritten)
        throw WrongState;
    // The end of a file shows as an empty block: 10000 bytes come as 4096, 4096, 1808 and then 0.
    const auto block = std::span(_open->content).first(std::min(_open->content.size(), longestBlock));
    message.put(block.size(), 4);
    message.putBytes(block);
    _open->content.erase(_open->content.begin(), _open->content.begin() + block.size());
}

void ColourMatcher::writeFile(Message& message) {
    if (!_open || !_open->isWritten)
        throw WrongState;
    std::ranges::copy(message.take(message.number(4)), std::back_inserter(_open->content));
}

// A written file takes the place of the old one only now, and a fandeck only when it is whole.
void ColourMatcher::closeFile(Message&) {
    if (!_open)
        throw WrongState;
    // The file counts as closed even if its content is refused below.
    const OpenFile file = *std::exchange(_open, std::nullopt);
    if (!file.isWritten)
        return;
    if (file.name.ends_with(".fdk")) {
        // Parsed before the list changes, so a broken file leaves the former fandeck in use. A
        // replacement doesn't inherit the former one's state.
        Fandeck fandeck = readFandeck(file.name, file.content);
        const auto former = std::ranges::find(_fandecks, file.name, &Fandeck::file);
        (former == _fandecks.end() ? _fandecks.emplace_back() : *former) = std::move(fandeck);
    }
    _files[file.name] = file.content;
}

// --- The boot loader -------------------------------------------------------------------------------------------------

void ColourMatcher::writeImage(Message& message) {
    const std::size_t offset = message.number(4);
    const auto block = message.take(message.number(4));
    if (offset > _image.size())
        throw BadParameter;
    // Cuts off what lay beyond the offset, so a block can be sent again and offset 0 starts
    // afresh. An offset past the end was refused, as it would leave a gap.
    _image.resize(offset);
    std::ranges::copy(block, std::back_inserter(_image));
}

// The first word of a firmware or a boot loader is its version.
void ColourMatcher::commitImage(Message& message) {
    const std::uint32_t type = message.number(1);
    if (_image.empty() || message.number(4) != _image.size())
        throw BadParameter;
    // A size that doesn't match is refused before this, with the image kept. Types other than 1
    // and 2 are accepted, but their image is dropped.
    const Bytes image = std::exchange(_image, {});
    if (type == 1 || type == 2)
        (type == 1 ? _bootLoader : _firmware).assign(image.begin(), std::ranges::find(image, ' '));
}

} // namespace simulation
