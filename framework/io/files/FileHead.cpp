#include "framework/io/files/FileHead.h"

#include <algorithm>

#include "framework/core/util/Utf16.h"

namespace Varnis::IO::IOUtil {

namespace {

std::vector<std::uint8_t> BytesOfASCII(std::string_view text) {
    std::vector<std::uint8_t> bytes;
    for (const char16_t unit : ToUtf16(text)) bytes.push_back(static_cast<std::uint8_t>(unit));
    return bytes;
}

}  // namespace

void SaveFileHead(IOutputStream& output, std::string_view head) {
    for (const char16_t unit : ToUtf16(head)) output.PutUnicode(unit);
}

bool TryLoadFileHead(IInputStream& input, std::string_view head) {
    bool isEqual = true;
    for (const char16_t unit : ToUtf16(head)) isEqual &= input.GetUnicode() == unit;
    return isEqual;
}

void SaveFileHead(IOutputStream& output, std::span<const std::uint8_t> head) {
    output.PutRawBytes(head);
}

bool TryLoadFileHead(IInputStream& input, std::span<const std::uint8_t> head) {
    std::vector<std::uint8_t> readed;
    return TryValidateFileHead(input, head, readed);
}

void SaveFileHeadASCII(IOutputStream& output, std::string_view headASCII) {
    SaveFileHead(output, BytesOfASCII(headASCII));
}

bool TryLoadFileHeadASCII(IInputStream& input, std::string_view headASCII) {
    std::string readed;
    return TryValidateFileHeadASCII(input, headASCII, readed);
}

bool TryPickFileHead(IInputStream& input, std::span<const std::uint8_t> head) {
    const std::int64_t start = input.Position();
    try {
        const bool isEqual = TryLoadFileHead(input, head);
        input.SetPosition(start);
        return isEqual;
    } catch (...) {
        input.SetPosition(start);
        throw;
    }
}

bool TryPickFileHeadASCII(IInputStream& input, std::string_view headASCII) {
    return TryPickFileHead(input, BytesOfASCII(headASCII));
}

std::vector<std::uint8_t> GetFileHead(IInputStream& input, std::int32_t bytes) {
    return input.GetRawBytes(bytes);
}

std::string GetFileHeadASCII(IInputStream& input, std::int32_t bytes) {
    std::string text;
    for (const std::uint8_t byte : GetFileHead(input, bytes)) AppendCharacter(text, byte);
    return text;
}

bool TryValidateFileHead(IInputStream& input, std::span<const std::uint8_t> head_start,
                         std::vector<std::uint8_t>& readed) {
    readed = GetFileHead(input, static_cast<std::int32_t>(head_start.size()));
    return std::ranges::equal(readed, head_start);
}

bool TryValidateFileHeadASCII(IInputStream& input, std::string_view head_start, std::string& readed) {
    readed = GetFileHeadASCII(input, static_cast<std::int32_t>(LengthUtf16(head_start)));
    return readed == head_start;
}

}  // namespace Varnis::IO::IOUtil
