#include "framework/reflect/xml/XmlEncoding.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iconv.h>
#include <memory>
#include <type_traits>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::XmlUtil {

namespace {

constexpr std::string_view Utf8 = "UTF-8";

struct Encoding {
    std::string_view name;       // in a declaration, or the first bytes of a file
    std::string_view converter;  // as the C library calls it
};

// The beginnings of files: a byte-order mark, or the "<" of the first element. Longer ones come first,
// because some of them begin like a shorter one.
constexpr Encoding Beginnings[] = {
    {{"\xFF\xFE\0\0", 4}, "UTF-32LE"},
    {{"\0\0\xFE\xFF", 4}, "UTF-32BE"},
    {{"<\0\0\0", 4}, "UTF-32LE"},
    {{"\0\0\0<", 4}, "UTF-32BE"},
    {"\xEF\xBB\xBF", Utf8},
    {"\xFF\xFE", "UTF-16LE"},
    {"\xFE\xFF", "UTF-16BE"},
    {{"<\0", 2}, "UTF-16LE"},
    {{"\0<", 2}, "UTF-16BE"},
};

// Only these names are accepted, because the C library also knows encodings that do harm.
constexpr Encoding Names[] = {
    {"utf-8", Utf8},
    {"utf8", Utf8},
    {"us-ascii", Utf8},
    // If the declaration could be read so far, the file is not in UTF-16. Some programs name the encoding
    // that the text had in their memory.
    {"utf-16", Utf8},
    {"unicode", Utf8},
    // Files with the names of the smaller Chinese sets often have characters of the largest one.
    {"gb2312", "GB18030"},
    {"gbk", "GB18030"},
    {"gb18030", "GB18030"},
    {"big5", "CP950"},
    {"shift_jis", "CP932"},
    {"euc-jp", "EUC-JP"},
    {"euc-kr", "CP949"},
    {"iso-8859-1", "ISO-8859-1"},
    {"latin1", "ISO-8859-1"},
    {"iso-8859-15", "ISO-8859-15"},
    {"windows-1252", "CP1252"},
    {"windows-1251", "CP1251"},
    {"koi8-r", "KOI8-R"},
};

// The encoding that the declaration names. Empty if it names none.
std::string_view DeclaredName(std::string_view text) {
    constexpr std::string_view space = " \t\r\n";
    if (!text.starts_with("<?xml")) return {};
    text = text.substr(0, text.find("?>"));
    const std::size_t place = text.find("encoding");
    if (place == std::string_view::npos) return {};
    text.remove_prefix(place + std::string_view("encoding").size());
    const std::size_t begin = text.find_first_not_of(std::string(space) + '=');
    if (begin == std::string_view::npos || (text[begin] != '"' && text[begin] != '\'')) return {};
    const std::size_t end = text.find(text[begin], begin + 1);
    return end != std::string_view::npos ? text.substr(begin + 1, end - begin - 1) : std::string_view();
}

// The encoding as the C library calls it; empty for an unknown one. `name` gets the name for error messages.
std::string_view ConverterOf(std::string_view text, std::string_view& name) {
    for (const Encoding& beginning : Beginnings)
        if (text.starts_with(beginning.name)) return name = beginning.converter;
    name = DeclaredName(text);
    if (name.empty()) return name = Utf8;
    for (const Encoding& known : Names)
        if (EqualsIgnoreCase(known.name, name)) return known.converter;
    return {};
}

// The number of bytes up to the first error in UTF-8. Halves of surrogate pairs are accepted, as in all texts
// of this system.
std::size_t ValidLength(std::string_view text) {
    std::size_t at = 0;
    while (at < text.size()) {
        // Most bytes are ASCII, so eight are checked at once.
        std::uint64_t eight = 0;
        if (text.size() - at >= sizeof eight) {
            std::memcpy(&eight, text.data() + at, sizeof eight);
            if ((eight & 0x8080808080808080) == 0) {
                at += sizeof eight;
                continue;
            }
        }
        const Utf8Character character = FirstCharacter(text.substr(at));
        if (!character.isValid && character.size == 1) break;
        at += character.size;
    }
    return at;
}

// False if the text cannot be converted to its end. `converted` then has the part before the error.
bool Convert(std::string_view text, std::string_view encoding, std::string& converted) {
    const std::unique_ptr<std::remove_pointer_t<iconv_t>, decltype(&iconv_close)> converter(
        iconv_open(Utf8.data(), encoding.data()), &iconv_close);
    if (converter.get() == reinterpret_cast<iconv_t>(-1)) return false;
    char* next = const_cast<char*>(text.data());
    std::size_t left = text.size();
    while (left > 0) {
        char buffer[4096];
        char* end = buffer;
        std::size_t room = sizeof buffer;
        const bool isWhole =
            iconv(converter.get(), &next, &left, &end, &room) != static_cast<std::size_t>(-1);
        const bool isFull = !isWhole && errno == E2BIG;
        converted.append(buffer, end);
        if (!isWhole && !isFull) return false;
    }
    return true;
}

}  // namespace

std::string_view ToUtf8(std::span<const std::uint8_t> bytes, std::string& converted, std::string& fault) {
    const std::string_view text = AsText(bytes);
    std::string_view name;
    const std::string_view converter = ConverterOf(text, name);
    if (converter.empty()) {
        fault = "Unknown encoding " + std::string(name);
        return {};
    }
    const bool isUtf8 = converter == Utf8;
    const std::string_view valid = isUtf8 ? text.substr(0, ValidLength(text)) : std::string_view();
    const bool isWhole = isUtf8 ? valid.size() == text.size() : Convert(text, converter, converted);
    if (!isWhole) fault = "No text in the encoding " + std::string(name);
    return isUtf8 ? valid : converted;
}

}  // namespace Varnis::XmlUtil
