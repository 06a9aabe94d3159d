#include <gtest/gtest.h>

#include "gate/server/Words.h"

namespace Gate::Server {
namespace {

TEST(Words, NamesShowAllThatIsInThem) {
    for (const char* const name : {"Ann", "Ann B", "小明", "Toy \u2764\uFE0F", "\U0001F468\u200D\U0001F680"})
        EXPECT_TRUE(Words::IsName(name)) << name;
    for (const char* const name : {"", "  ", "\u200B", "\u3000", "\u2800\u3164", "Ann\u200B", "An\u200Dn",
                                   "\u202EnnA", "Ann\n", "\x1B[2J", "\u009B2J"})
        EXPECT_FALSE(Words::IsName(name)) << testing::PrintToString(name);
}

// Who was here before blanks at the ends were left out has kept them.
TEST(Words, NamesThatLookAlikeAreTheSame) {
    for (const char* const name : {"Anna", " Anna", "Anna ", "\u3000Anna  "})
        EXPECT_TRUE(Words::AreSameName(name, "Anna")) << testing::PrintToString(name);
    EXPECT_FALSE(Words::AreSameName("An na", "Anna"));
}

}  // namespace
}  // namespace Gate::Server
