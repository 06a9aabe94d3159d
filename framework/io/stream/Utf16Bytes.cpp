#include "framework/io/stream/Utf16Bytes.h"

#include "framework/core/util/Utf16.h"
#include "framework/io/stream/NumberBytes.h"

namespace Varnis::IO::Utf16Bytes {

namespace {

// Plain ASCII is converted four characters at a time.
constexpr std::size_t kGroup = 4;

bool IsAscii(char character) noexcept {
    return static_cast<std::uint8_t>(character) < 0x80;
}
bool IsAscii(std::uint32_t characters) noexcept {
    return (characters & 0x80808080) == 0;
}
bool IsAscii(std::uint64_t units) noexcept {
    return (units & 0xFF80FF80FF80FF80) == 0;
}

// Puts a zero byte behind each character.
std::uint64_t Widen(std::uint64_t characters) noexcept {
    characters = (characters | characters << 16) & 0x0000FFFF0000FFFF;
    return (characters | characters << 8) & 0x00FF00FF00FF00FF;
}
std::uint32_t Narrow(std::uint64_t units) noexcept {
    units = (units | units >> 8) & 0x0000FFFF0000FFFF;
    return static_cast<std::uint32_t>(units | units >> 16);
}

std::uint32_t LoadGroup(std::string_view text) noexcept {
    return LoadNumber<std::uint32_t>(reinterpret_cast<const std::uint8_t*>(text.data()));
}

std::size_t CountAscii(std::string_view text) noexcept {
    const std::size_t size = text.size();
    while (text.size() >= kGroup && IsAscii(LoadGroup(text))) text.remove_prefix(kGroup);
    while (!text.empty() && IsAscii(text.front())) text.remove_prefix(1);
    return size - text.size();
}

}  // namespace

std::size_t CountUnits(std::string_view text) noexcept {
    std::size_t count = 0;
    while (true) {
        const std::size_t ascii = CountAscii(text);
        count += ascii;
        text.remove_prefix(ascii);
        if (text.empty()) return count;
        const Utf8Character character = FirstCharacter(text);
        count += character.code > 0xFFFF ? 2 : 1;
        text.remove_prefix(character.size);
    }
}

std::size_t Encode(std::string_view text, std::uint8_t* place) noexcept {
    const std::uint8_t* const start = place;
    const auto put = [&place](char32_t unit) {
        StoreNumber(place, static_cast<std::uint16_t>(unit));
        place += 2;
    };
    while (true) {
        for (; text.size() >= kGroup && IsAscii(LoadGroup(text)); text.remove_prefix(kGroup)) {
            StoreNumber(place, Widen(LoadGroup(text)));
            place += 2 * kGroup;
        }
        for (; !text.empty() && IsAscii(text.front()); text.remove_prefix(1)) put(text.front());
        if (text.empty()) return static_cast<std::size_t>(place - start) / 2;
        const Utf8Character character = FirstCharacter(text);
        text.remove_prefix(character.size);
        if (character.code > 0xFFFF) {
            put(0xD7C0 + (character.code >> 10));
            put(0xDC00 + (character.code & 0x3FF));
        } else {
            put(character.code);
        }
    }
}

std::string Decode(std::span<const std::uint8_t> units) {
    const std::size_t count = units.size() / 2;
    const auto unitAt = [&units](std::size_t index) {
        return LoadNumber<char16_t>(units.data() + 2 * index);
    };

    std::string text(count, '\0');
    std::size_t at = 0;
    for (; count - at >= kGroup; at += kGroup) {
        const auto group = LoadNumber<std::uint64_t>(units.data() + 2 * at);
        if (!IsAscii(group)) break;
        StoreNumber(reinterpret_cast<std::uint8_t*>(text.data() + at), Narrow(group));
    }
    for (; at < count && unitAt(at) < 0x80; ++at) text[at] = static_cast<char>(unitAt(at));
    text.resize(at);
    if (at == count) return text;

    text.reserve(at + 3 * (count - at));
    for (; at < count; ++at) {
        char32_t code = unitAt(at);
        if (code >= 0xD800 && code < 0xDC00 && at + 1 < count && (unitAt(at + 1) & 0xFC00) == 0xDC00)
            code = 0x10000 + ((code - 0xD800) << 10) + (unitAt(++at) - 0xDC00);
        if (code < 0x80) {
            text += static_cast<char>(code);
        } else {
            AppendCharacter(text, code);
        }
    }
    return text;
}

}  // namespace Varnis::IO::Utf16Bytes
