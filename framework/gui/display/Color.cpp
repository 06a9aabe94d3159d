/*
 * Writes colours as text in hexadecimal digits, all cut or rearranged from the one stored number.
 */
#include "framework/gui/display/Color.h"

#include "framework/core/util/Format.h"

namespace Varnis::GUI::Display {

namespace {

std::string Digits(std::uint32_t number, bool prefix) {
    return (prefix ? "0x" : "") + FormatNumber(number, "X8");
}

}  // namespace

std::string Color::ToString() const {
    return "[" + Digits(RGBA, false) + "]";
}

std::string Color::ToHexRGB(bool prefix) const {
    std::string digits = ToHexRGBA(prefix);
    // The alpha is the last two digits, with or without the prefix: "0xFF0000FF" becomes
    // "0xFF0000".
    digits.resize(digits.size() - 2);
    return digits;
}

std::string Color::ToHexRGBA(bool prefix) const {
    return Digits(RGBA, prefix);
}

std::string Color::ToHexARGB(bool prefix) const {
    return Digits(ToARGB(RGBA), prefix);
}

}  // namespace Varnis::GUI::Display
