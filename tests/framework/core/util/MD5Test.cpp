/*
 * Hashes strings, streams, byte vectors and files and compares the hexadecimal digests. The string
 * overload is pinned to known digests first and then serves as the reference for the stream.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/MD5.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

TEST(MD5, DigestsKnownTexts) {
    EXPECT_EQ(CMD5::CalculateMD5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(CMD5::CalculateMD5("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    // The digest is that of the callback's result, "message digest", so it equals the one above
    // whatever the text "abc" is.
    EXPECT_EQ(CMD5::CalculateMD5("abc", [](std::string_view) { return "message digest"; }),
              "f96b697d7cb7938d525a2f31aaf161d0");
}

TEST(MD5, DigestsTheRestOfAStreamAndWholeFiles) {
    const std::string content = "0123" + std::string(100'000, 'x');
    std::vector<std::uint8_t> bytes(content.begin(), content.end());
    IO::MemoryStream stream(bytes);
    stream.SetPosition(4);
    // Hashing begins at the current position, so the four digits are left out, and it moves the
    // stream to its end.
    EXPECT_EQ(CMD5::CalculateMD5(stream), CMD5::CalculateMD5(content.substr(4)));
    EXPECT_EQ(stream.Position(), stream.Length());

    const TempFolder folder;
    folder.Write("a.bin", content);
    EXPECT_EQ(CMD5::CalculateMD5(std::filesystem::directory_entry(folder / "a.bin")),
              CMD5::CalculateMD5(bytes));
    EXPECT_THROW(CMD5::CalculateMD5(std::filesystem::directory_entry(folder / "none")), IOException);
}
