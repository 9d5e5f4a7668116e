#include <corvanedevice/networking.h>

#include <utility>

namespace Networking {

void SocketData::append(const void* bytes, std::size_t length) {
    _bytes.erase(_bytes.begin(), _bytes.begin() + std::exchange(_first, 0));
    const auto* first = static_cast<const std::uint8_t*>(bytes);
    _bytes.insert(_bytes.end(), first, first + length);
}

// The room that a large packet needed is given back with it.
void SocketData::removeFirstBytes(std::size_t count) {
    constexpr std::size_t keptRoom = 256 << 10;
    _first += std::min(count, length());
    if (_bytes.capacity() > keptRoom && length() < _bytes.capacity() / 4) {
        _bytes = Bytes(_bytes.begin() + _first, _bytes.end());
        _first = 0;
    }
}

void SocketData::clear() {
    removeFirstBytes(length());
}

Piece Piece::of(Bytes bytes) {
    const auto owner = std::make_shared<const Bytes>(std::move(bytes));
    return {owner, *owner};
}

} // namespace Networking
