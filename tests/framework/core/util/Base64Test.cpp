#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Base64.h"

using namespace Varnis;

namespace {

std::vector<std::uint8_t> AsBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

}  // namespace

TEST(Base64, EncodesAndDecodesEveryLengthOfTheLastGroup) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
        {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"\xFB\xEF\xFF\xFE", "++///g=="},
    };
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Base64::Encode(AsBytes(bytes)), text);
        EXPECT_EQ(Base64::Decode(text), AsBytes(bytes)) << text;
    }
    EXPECT_EQ(Base64::Decode(" Zm 9v\r\n\tZg = =\n"), AsBytes("foof"));
}

TEST(Base64, BrokenTextIsAFormatError) {
    for (const std::string_view text : {"Z", "Zg", "Zg=", "Zm9", "Zm9v=", "Zm9v====", "Z===", "====", "=",
                                        "Zg==Zg==", "Zm9-", "Z\xC3\xA4==", "Zg==="})
        EXPECT_THROW(Base64::Decode(text), FormatException) << text;
}
