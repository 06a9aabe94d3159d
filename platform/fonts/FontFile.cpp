#include "platform/fonts/FontFile.h"

#include <bit>
#include <stdexcept>

namespace Fonts {
namespace {

// The format: a mark, the number of faces, then for each face its growth and its bytes, then the licence. All
// numbers have 32 bits, the lowest byte first. Bytes stand behind their count.
constexpr std::uint32_t Mark = 0x31544E46;  // "FNT1"

class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes) : rest_(bytes) {}

    std::span<const std::uint8_t> Take(std::size_t count) {
        if (count > rest_.size()) throw std::invalid_argument("The font ends too early");
        const auto taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    std::uint32_t Number() {
        const auto bytes = Take(4);
        return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<std::uint32_t>(bytes[3]) << 24;
    }
    std::span<const std::uint8_t> Bytes() { return Take(Number()); }
    bool IsAtEnd() const { return rest_.empty(); }

private:
    std::span<const std::uint8_t> rest_;
};

void AppendNumber(std::vector<std::uint8_t>& bytes, std::uint32_t number) {
    for (int shift = 0; shift < 32; shift += 8) bytes.push_back(static_cast<std::uint8_t>(number >> shift));
}

template <class Bytes>
void AppendBytes(std::vector<std::uint8_t>& bytes, const Bytes& added) {
    AppendNumber(bytes, static_cast<std::uint32_t>(added.size()));
    bytes.insert(bytes.end(), added.begin(), added.end());
}

}  // namespace

FontFile ReadFont(std::span<const std::uint8_t> bytes) {
    Reader reader(bytes);
    if (reader.Number() != Mark) throw std::invalid_argument("This is no font");
    FontFile font;
    // Each face needs some bytes, so a wrong number of faces soon ends in an error.
    for (std::uint32_t left = reader.Number(); left > 0; --left) {
        const auto growth = std::bit_cast<float>(reader.Number());
        const auto face = reader.Bytes();
        font.Faces.push_back({{face.begin(), face.end()}, growth});
    }
    const auto licence = reader.Bytes();
    font.Licence.assign(licence.begin(), licence.end());
    if (!reader.IsAtEnd()) throw std::invalid_argument("The font goes on behind its end");
    return font;
}

std::vector<std::uint8_t> WriteFont(const FontFile& font) {
    std::vector<std::uint8_t> bytes;
    AppendNumber(bytes, Mark);
    AppendNumber(bytes, static_cast<std::uint32_t>(font.Faces.size()));
    for (const FaceFile& face : font.Faces) {
        AppendNumber(bytes, std::bit_cast<std::uint32_t>(face.Growth));
        AppendBytes(bytes, face.Bytes);
    }
    AppendBytes(bytes, font.Licence);
    return bytes;
}

}  // namespace Fonts
