/*
 * Checks that ReadTexts turns XML into a map from key to text with entities decoded, and throws a
 * FormatException for damaged input.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/uikit/packages/LanguageFile.h"

namespace Kui {
namespace {

TEST(LanguageFileTest, BrokenFilesAreErrors) {
    EXPECT_EQ(ReadTexts("<texts><text key='P/a'>1 &lt; 2</text></texts>").at("P/a"), "1 < 2");
    // In order: nothing, an unclosed root, the wrong root, no key, a key used twice, a nested tag
    // and a byte that is not UTF-8.
    for (const char* const broken :
         {"", "<texts><text key='a'>1</text>", "<text key='a'>1</text>", "<texts><text>1</text></texts>",
          "<texts><text key='a'>1</text><text key='a'>2</text></texts>",
          "<texts><text key='a'><b>1</b></text></texts>", "<texts><text key='a'>\xFF</text></texts>"})
        EXPECT_THROW(ReadTexts(broken), Varnis::FormatException) << broken;
}

}  // namespace
}  // namespace Kui
