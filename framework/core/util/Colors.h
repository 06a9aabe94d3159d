/*
 * Packs four colour components into one 32-bit number, takes them apart again and changes their
 * order. The integer EncodeRGBA and the byte DecodeRGBA hold the real bit layout; the other
 * encoders and decoders reach it by reordering arguments, scaling or rotating. At the end one list
 * of names is expanded twice, into RGBA and into ARGB constants. Nothing in a number tells its
 * order, so callers must keep track of it.
 */
#pragma once

#include <bit>
#include <cstdint>

#include "base/geometry/numbers/Numbers.h"

// Colours in one 32-bit number, in three orders of their components: 0xRRGGBBAA (RGBA), 0xAARRGGBB (ARGB) and
// 0xAABBGGRR (ABGR).
namespace Varnis::Colors {

// Components are 0 to 255, or 0.0 to 1.0. Others are not checked: they change the neighbouring components.
constexpr std::uint32_t EncodeRGBA(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a) {
    // Each component moves to its own byte: 255, 128, 0, 255 gives 0xFF8000FF. A red of 128 or
    // more reaches the sign bit, and the cast keeps that bit pattern. A blue of 256 would set the
    // lowest bit of green.
    return static_cast<std::uint32_t>(r << 24 | g << 16 | b << 8 | a);
}
constexpr std::uint32_t EncodeARGB(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a) {
    // The first parameter lands in the top byte, so alpha goes there and the others move down one
    // place: 255, 128, 0, 255 becomes 0xFFFF8000.
    return EncodeRGBA(a, r, g, b);
}
// Four floats choose this overload, four integers the one above. Mixing int and float, or passing
// double literals, is ambiguous and does not compile.
constexpr std::uint32_t EncodeRGBA(float r, float g, float b, float a) {
    // The fraction is dropped, not rounded: 0.5 * 255 is 127.5 and becomes 127.
    const auto toByte = [](float component) { return TruncateTo<std::int32_t>(component * 255); };
    return EncodeRGBA(toByte(r), toByte(g), toByte(b), toByte(a));
}
constexpr std::uint32_t EncodeARGB(float r, float g, float b, float a) {
    // The arguments stay floats, so the float EncodeRGBA scales them, alpha included.
    return EncodeRGBA(a, r, g, b);
}
// Writes into a variable instead of returning. The component types choose the integer or the float
// overload, so all four must suit the same one; bytes are promoted and take the integer one.
constexpr void EncodeRGBA(std::uint32_t& rgba, auto r, auto g, auto b, auto a) {
    rgba = EncodeRGBA(r, g, b, a);
}
constexpr void EncodeARGB(std::uint32_t& argb, auto r, auto g, auto b, auto a) {
    argb = EncodeARGB(r, g, b, a);
}

constexpr std::uint32_t RGBA2ARGB(std::uint32_t rgba) {
    // Alpha wraps round from the lowest byte to the top: 0x11223344 becomes 0x44112233. A plain
    // shift would lose it.
    return std::rotr(rgba, 8);
}
constexpr std::uint32_t ARGB2RGBA(std::uint32_t argb) {
    // Undoes RGBA2ARGB: 0x44112233 is 0x11223344 again.
    return std::rotl(argb, 8);
}

constexpr void DecodeRGBA(std::uint32_t rgba, std::uint8_t& r, std::uint8_t& g, std::uint8_t& b,
                          std::uint8_t& a) {
    // The casts keep the low 8 bits, so no masks are needed: 0xFF8000FF shifted by 16 is 0xFF80,
    // and g becomes 128.
    r = static_cast<std::uint8_t>(rgba >> 24);
    g = static_cast<std::uint8_t>(rgba >> 16);
    b = static_cast<std::uint8_t>(rgba >> 8);
    a = static_cast<std::uint8_t>(rgba);
}
constexpr void DecodeRGBA(std::uint32_t rgba, float& r, float& g, float& b, float& a) {
    std::uint8_t red = 0, green = 0, blue = 0, alpha = 0;
    // The byte locals choose the byte overload; handing on the float references would call this
    // method again.
    DecodeRGBA(rgba, red, green, blue, alpha);
    // The cast must come before the division: in integers, every component below 255 would become
    // 0. 255 gives exactly 1.0.
    r = static_cast<float>(red) / 255;
    g = static_cast<float>(green) / 255;
    b = static_cast<float>(blue) / 255;
    a = static_cast<float>(alpha) / 255;
}
// The outputs must be all std::uint8_t or all float, because they are handed on by reference and
// cannot be converted.
constexpr void DecodeARGB(std::uint32_t argb, auto& r, auto& g, auto& b, auto& a) {
    DecodeRGBA(ARGB2RGBA(argb), r, g, b, a);
}
constexpr void DecodeABGR(std::uint32_t abgr, std::uint8_t& r, std::uint8_t& g, std::uint8_t& b,
                          std::uint8_t& a) {
    // ABGR is RGBA with its bytes reversed, so the outputs are passed in reverse: 0xFF0080FF gives
    // a 255, b 0, g 128 and r 255.
    DecodeRGBA(abgr, a, b, g, r);
}

// The named colours, all of them opaque: Colors::RGBA::AliceBlue, Colors::ARGB::AliceBlue. Some names are
// misspelled; they come from outside and stay as they are. Other types of colours use this list, too.
#define VARNIS_NAMED_COLORS(COLOR)       \
    COLOR(AliceBlue, 0xF0F8FF)           \
    COLOR(AntiqueWhite, 0xFAEBD7)        \
    COLOR(Aqua, 0x00FFFF)                \
    COLOR(Aquamarine, 0x7FFFD4)          \
    COLOR(Azure, 0xF0FFFF)               \
    COLOR(Beige, 0xF5F5DC)               \
    COLOR(Bisque, 0xFFE4C4)              \
    COLOR(Black, 0x000000)               \
    COLOR(BlanchedAlmond, 0xFFEBCD)      \
    COLOR(Blue, 0x0000FF)                \
    COLOR(BlueViolet, 0x8A2BE2)          \
    COLOR(Brown, 0xA52A2A)               \
    COLOR(BurlyWood, 0xDEB887)           \
    COLOR(CadetBlue, 0x5F9EA0)           \
    COLOR(Chartreuse, 0x7FFF00)          \
    COLOR(Chocolate, 0xD2691E)           \
    COLOR(Coral, 0xFF7F50)               \
    COLOR(CornflowerBlue, 0x6495ED)      \
    COLOR(Cornsilk, 0xFFF8DC)            \
    COLOR(Crimson, 0xDC143C)             \
    COLOR(Cyan, 0x00FFFF)                \
    COLOR(DarkBlue, 0x00008B)            \
    COLOR(DarkCyan, 0x008B8B)            \
    COLOR(DarkGoldenrod, 0xB8860B)       \
    COLOR(DarkGray, 0xA9A9A9)            \
    COLOR(DarkGreen, 0x006400)           \
    COLOR(DarkKhaki, 0xBDB76B)           \
    COLOR(DarkMagena, 0x8B008B)          \
    COLOR(DarkOliveGreen, 0x556B2F)      \
    COLOR(DarkOrange, 0xFF8C00)          \
    COLOR(DarkOrchid, 0x9932CC)          \
    COLOR(DarkRed, 0x8B0000)             \
    COLOR(DarkSalmon, 0xE9967A)          \
    COLOR(DarkSeaGreen, 0x8FBC8F)        \
    COLOR(DarkSlateBlue, 0x483D8B)       \
    COLOR(DarkSlateGray, 0x2F4F4F)       \
    COLOR(DarkTurquoise, 0x00CED1)       \
    COLOR(DarkViolet, 0x9400D3)          \
    COLOR(DeepPink, 0xFF1493)            \
    COLOR(DeepSkyBlue, 0x00BFFF)         \
    COLOR(DimGray, 0x696969)             \
    COLOR(DodgerBlue, 0x1E90FF)          \
    COLOR(Firebrick, 0xB22222)           \
    COLOR(FloralWhite, 0xFFFAF0)         \
    COLOR(ForestGreen, 0x228B22)         \
    COLOR(Fuschia, 0xFF00FF)             \
    COLOR(Gainsboro, 0xDCDCDC)           \
    COLOR(GhostWhite, 0xF8F8FF)          \
    COLOR(Gold, 0xFFD700)                \
    COLOR(Goldenrod, 0xDAA520)           \
    COLOR(Gray, 0x808080)                \
    COLOR(Green, 0x008000)               \
    COLOR(GreenYellow, 0xADFF2F)         \
    COLOR(Honeydew, 0xF0FFF0)            \
    COLOR(HotPink, 0xFF69B4)             \
    COLOR(IndianRed, 0xCD5C5C)           \
    COLOR(Indigo, 0x4B0082)              \
    COLOR(Ivory, 0xFFFFF0)               \
    COLOR(Khaki, 0xF0E68C)               \
    COLOR(Lavender, 0xE6E6FA)            \
    COLOR(LavenderBlush, 0xFFF0F5)       \
    COLOR(LawnGreen, 0x7CFC00)           \
    COLOR(LemonChiffon, 0xFFFACD)        \
    COLOR(LightBlue, 0xADD8E6)           \
    COLOR(LightCoral, 0xF08080)          \
    COLOR(LightCyan, 0xE0FFFF)           \
    COLOR(LightGoldenrodYello, 0xFAFAD2) \
    COLOR(LightGray, 0xD3D3D3)           \
    COLOR(LightGreen, 0x90EE90)          \
    COLOR(LightPink, 0xFFB6C1)           \
    COLOR(LightSalmon, 0xFFA07A)         \
    COLOR(LightSeaGreen, 0x20B2AA)       \
    COLOR(LightSkyBlue, 0x87CEFA)        \
    COLOR(LightSlateGray, 0x778899)      \
    COLOR(LightSteelBlue, 0xB0C4DE)      \
    COLOR(LightYellow, 0xFFFFE0)         \
    COLOR(Lime, 0x00FF00)                \
    COLOR(LimeGreen, 0x32CD32)           \
    COLOR(Linen, 0xFAF0E6)               \
    COLOR(Magenta, 0xFF00FF)             \
    COLOR(Maroon, 0x800000)              \
    COLOR(MediumAquamarine, 0x66CDAA)    \
    COLOR(MediumBlue, 0x0000CD)          \
    COLOR(MediumOrchid, 0xBA55D3)        \
    COLOR(MediumPurple, 0x9370DB)        \
    COLOR(MediumSeaGreen, 0x3CB371)      \
    COLOR(MediumSlateBlue, 0x7B68EE)     \
    COLOR(MediumSpringGreen, 0x00FA9A)   \
    COLOR(MediumTurquoise, 0x48D1CC)     \
    COLOR(MediumVioletRed, 0xC71585)     \
    COLOR(MidnightBlue, 0x191970)        \
    COLOR(MintCream, 0xF5FFFA)           \
    COLOR(MistyRose, 0xFFE4E1)           \
    COLOR(Moccasin, 0xFFE4B5)            \
    COLOR(NavajoWhite, 0xFFDEAD)         \
    COLOR(Navy, 0x000080)                \
    COLOR(OldLace, 0xFDF5E6)             \
    COLOR(Olive, 0x808000)               \
    COLOR(OliveDrab, 0x6B8E23)           \
    COLOR(Orange, 0xFFA500)              \
    COLOR(OrangeRed, 0xFF4500)           \
    COLOR(Orchid, 0xDA70D6)              \
    COLOR(PaleGoldenrod, 0xEEE8AA)       \
    COLOR(PaleGreen, 0x98FB98)           \
    COLOR(PaleTurquoise, 0xAFEEEE)       \
    COLOR(PaleVioletRed, 0xDB7093)       \
    COLOR(PapayaWhip, 0xFFEFD5)          \
    COLOR(PeachPuff, 0xFFDAB9)           \
    COLOR(Peru, 0xCD853F)                \
    COLOR(Pink, 0xFFC0CB)                \
    COLOR(Plum, 0xDDA0DD)                \
    COLOR(PowderBlue, 0xB0E0E6)          \
    COLOR(Purple, 0x800080)              \
    COLOR(Red, 0xFF0000)                 \
    COLOR(RosyBrown, 0xBC8F8F)           \
    COLOR(RoyalBlue, 0x4169E1)           \
    COLOR(SaddleBrown, 0x8B4513)         \
    COLOR(Salmon, 0xFA8072)              \
    COLOR(SandyBrown, 0xF4A460)          \
    COLOR(SeaGreen, 0x2E8B57)            \
    COLOR(SeaShell, 0xFFF5EE)            \
    COLOR(Sienna, 0xA0522D)              \
    COLOR(Silver, 0xC0C0C0)              \
    COLOR(SkyBlue, 0x87CEEB)             \
    COLOR(SlateBlue, 0x6A5ACD)           \
    COLOR(SlateGray, 0x708090)           \
    COLOR(Snow, 0xFFFAFA)                \
    COLOR(SpringGreen, 0x00FF7F)         \
    COLOR(SteelBlue, 0x4682B4)           \
    COLOR(Tan, 0xD2B48C)                 \
    COLOR(Teal, 0x008080)                \
    COLOR(Thistle, 0xD8BFD8)             \
    COLOR(Tomato, 0xFF6347)              \
    COLOR(Turquoise, 0x40E0D0)           \
    COLOR(Violet, 0xEE82EE)              \
    COLOR(Wheat, 0xF5DEB3)               \
    COLOR(White, 0xFFFFFF)               \
    COLOR(WhiteSmoke, 0xF5F5F5)          \
    COLOR(Yellow, 0xFFFF00)              \
    COLOR(YellowGreen, 0x9ACD32)

namespace RGBA {
// The braces make the number unsigned before the shift, so a high red does not pass through a sign
// bit. 0xFF fills the freed byte with full alpha: AliceBlue becomes 0xF0F8FFFF.
#define NAMED_COLOR(NAME, RGB) inline constexpr std::uint32_t NAME = std::uint32_t{RGB} << 8 | 0xFF;
// Some rows share a value, such as Aqua and Cyan or Fuschia and Magenta, so a number does not
// always lead back to one name, and a switch cannot have both as cases.
VARNIS_NAMED_COLORS(NAMED_COLOR)
#undef NAMED_COLOR
}  // namespace RGBA

namespace ARGB {
// The colour already sits in the lower three bytes, so only alpha is added: AliceBlue becomes
// 0xFFF0F8FF. These constants have the same names and type as those in RGBA, so a mix-up compiles:
// RGBA::Red, 0xFF0000FF, read as ARGB is blue.
#define NAMED_COLOR(NAME, RGB) inline constexpr std::uint32_t NAME = 0xFF000000 | RGB;
VARNIS_NAMED_COLORS(NAMED_COLOR)
#undef NAMED_COLOR
}  // namespace ARGB

}  // namespace Varnis::Colors
