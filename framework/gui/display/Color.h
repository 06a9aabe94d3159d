/*
 * Keeps a colour in one 32-bit number with red in the highest byte, and converts it to and from
 * other layouts. Members read single components by shifting, while the static functions work on
 * plain numbers and leave the packing to Colors. The named colours are declared inside the struct
 * but defined after it, because a constexpr object needs its type to be complete.
 */
#pragma once

#include <cstdint>
#include <string>

#include "framework/core/util/Colors.h"

namespace Varnis::GUI::Display {

// A colour in one number, 0xRRGGBBAA. Components range from 0 to 255 or from 0.0 to 1.0; a value outside
// changes the other components as well.
struct Color {
    std::uint32_t RGBA = 0;

    constexpr Color() = default;
    // Implicit, like the conversion back, so a plain number passes as a colour without a check of
    // its layout. Opaque red as ARGB, 0xFFFF0000, would be taken for yellow with alpha 0; call
    // ToRGBA first.
    constexpr Color(std::uint32_t rgba) : RGBA(rgba) {}
    // The argument types choose the range: Color(1, 1, 1, 1) is almost black and transparent,
    // Color(1.0f, 1.0f, 1.0f, 1.0f) is opaque white. A mix of int and float is ambiguous and does
    // not compile.
    constexpr Color(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a)
        : RGBA(Colors::EncodeRGBA(r, g, b, a)) {}
    constexpr Color(float r, float g, float b, float a) : RGBA(Colors::EncodeRGBA(r, g, b, a)) {}
    constexpr operator std::uint32_t() const { return RGBA; }

    constexpr std::uint8_t R8() const { return static_cast<std::uint8_t>(RGBA >> 24); }
    // The cast keeps only the lowest byte, so no mask is needed: 0x11223344 >> 16 is 0x1122, which
    // gives 0x22.
    constexpr std::uint8_t G8() const { return static_cast<std::uint8_t>(RGBA >> 16); }
    constexpr std::uint8_t B8() const { return static_cast<std::uint8_t>(RGBA >> 8); }
    constexpr std::uint8_t A8() const { return static_cast<std::uint8_t>(RGBA); }
    constexpr float R() const { return static_cast<float>(R8()) / 255; }
    constexpr float G() const { return static_cast<float>(G8()) / 255; }
    constexpr float B() const { return static_cast<float>(B8()) / 255; }
    constexpr float A() const { return static_cast<float>(A8()) / 255; }

    constexpr bool Equals(Color other) const { return RGBA == other.RGBA; }
    // Negative when red is 128 or more: 0xFF0000FF gives -16776961.
    constexpr std::int32_t GetHashCode() const { return static_cast<std::int32_t>(RGBA); }

    // "[FF0000FF]"
    std::string ToString() const;
    // For red these are "FF0000", "FF0000FF" and "FFFF0000", after "0x" with `prefix`.
    std::string ToHexRGB(bool prefix) const;
    std::string ToHexRGBA(bool prefix) const;
    std::string ToHexARGB(bool prefix) const;

    // ---- Plain numbers, as 0xRRGGBBAA or 0xAARRGGBB

    static constexpr std::uint32_t ToARGB(std::uint32_t rgba) { return Colors::RGBA2ARGB(rgba); }
    static constexpr std::uint32_t ToRGBA(std::uint32_t argb) { return Colors::ARGB2RGBA(argb); }
    static constexpr std::uint32_t toARGB(std::uint32_t rgba) { return ToARGB(rgba); }
    static constexpr std::uint32_t toRGBA(std::uint32_t argb) { return ToRGBA(argb); }
    static constexpr std::uint32_t toRGBA(auto r, auto g, auto b, auto a) { return EncodeRGBA(r, g, b, a); }
    // The arguments stay in the order red, green, blue, alpha; only the layout of the result
    // differs from toRGBA.
    static constexpr std::uint32_t toARGB(auto r, auto g, auto b, auto a) { return EncodeARGB(r, g, b, a); }
    // From 0x00RRGGBB. Only the low byte of the alpha counts.
    static constexpr std::uint32_t toRGBA(std::uint32_t rgb, std::int32_t a) {
        // The shift pushes out the top byte, so an alpha already in `rgb` is lost: 0xFF112233 with
        // 0x80 gives 0x11223380. An alpha of -1 counts as 255.
        return rgb << 8 | static_cast<std::uint8_t>(a);
    }
    static constexpr void toRGBAF(std::uint32_t rgba, float& r, float& g, float& b, float& a) {
        DecodeRGBA(rgba, r, g, b, a);
    }
    static constexpr void toARGBF(std::uint32_t argb, float& r, float& g, float& b, float& a) {
        DecodeARGB(argb, r, g, b, a);
    }
    // Always in the order red, green, blue, alpha.
    static constexpr std::array<std::uint8_t, 4> fromRGBA(std::uint32_t rgba) {
        std::array<std::uint8_t, 4> parts{};
        DecodeRGBA(rgba, parts[0], parts[1], parts[2], parts[3]);
        return parts;
    }
    static constexpr std::array<std::uint8_t, 4> fromARGB(std::uint32_t argb) {
        // Rearranged first, so that red comes out in front: 0xFFFF0000 gives {255, 0, 0, 255}.
        return fromRGBA(ToRGBA(argb));
    }
    static constexpr std::uint32_t EncodeRGBA(auto r, auto g, auto b, auto a) {
        return Colors::EncodeRGBA(r, g, b, a);
    }
    static constexpr std::uint32_t EncodeARGB(auto r, auto g, auto b, auto a) {
        return Colors::EncodeARGB(r, g, b, a);
    }
    static constexpr void DecodeRGBA(std::uint32_t rgba, auto& r, auto& g, auto& b, auto& a) {
        Colors::DecodeRGBA(rgba, r, g, b, a);
    }
    static constexpr void DecodeARGB(std::uint32_t argb, auto& r, auto& g, auto& b, auto& a) {
        Colors::DecodeARGB(argb, r, g, b, a);
    }

    // ---- Colours with names. Those of the web (Colors.h) differ from the first ones: Green is darker than
    // COLOR_GREEN.

    static const Color COLOR_NULL, COLOR_WHITE, COLOR_LIGHT_GRAY, COLOR_GRAY, COLOR_DARK_GRAY, COLOR_BLACK,
        COLOR_RED, COLOR_PINK, COLOR_ORANGE, COLOR_YELLOW, COLOR_GREEN, COLOR_MAGENTA, COLOR_CYAN, COLOR_BLUE;
// The list calls this macro once for each colour. This pass only declares the members and has no
// use for RGB.
#define NAMED_COLOR(NAME, RGB) static const Color NAME;
    VARNIS_NAMED_COLORS(NAMED_COLOR)
#undef NAMED_COLOR
    static const Color Seashell;  // the spelling that callers use
};

// Equal to a default Color. It differs from COLOR_BLACK only in its alpha of 0.
inline constexpr Color Color::COLOR_NULL{0x00000000u};
inline constexpr Color Color::COLOR_WHITE{0xFFFFFFFFu};
inline constexpr Color Color::COLOR_LIGHT_GRAY{0xA0A0A0FFu};
inline constexpr Color Color::COLOR_GRAY{0x808080FFu};
inline constexpr Color Color::COLOR_DARK_GRAY{0x404040FFu};
inline constexpr Color Color::COLOR_BLACK{0x000000FFu};
inline constexpr Color Color::COLOR_RED{0xFF0000FFu};
inline constexpr Color Color::COLOR_PINK{0xFFADADFFu};
inline constexpr Color Color::COLOR_ORANGE{0xFFC700FFu};
inline constexpr Color Color::COLOR_YELLOW{0xFFFF00FFu};
inline constexpr Color Color::COLOR_GREEN{0x00FF00FFu};
inline constexpr Color Color::COLOR_MAGENTA{0xFF00FFFFu};
inline constexpr Color Color::COLOR_CYAN{0x00FFFFFFu};
inline constexpr Color Color::COLOR_BLUE{0x0000FFFFu};
// The second pass over the same list defines what the first one declared, with values from
// Colors::RGBA.
#define NAMED_COLOR(NAME, RGB) inline constexpr Color Color::NAME{Colors::RGBA::NAME};
VARNIS_NAMED_COLORS(NAMED_COLOR)
#undef NAMED_COLOR
inline constexpr Color Color::Seashell = Color::SeaShell;

}  // namespace Varnis::GUI::Display
