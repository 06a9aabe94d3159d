/*
 * Pins tags of which one is the beginning of another, and checks that pinning, unpinning and
 * clearing act on the whole tag only.
 */
#include <gtest/gtest.h>

#include "app/ui/tips/HintSystem.h"

namespace Quen {
namespace {

TEST(HintSystemTest, TagsThatBeginAlikeAreToldApart) {
    HintSystem hints;
    hints.Pin("帽子");
    EXPECT_TRUE(hints.Contains("帽子"));
    EXPECT_FALSE(hints.Contains("帽"));
    hints.UnPin("帽");
    hints.Pin("帽子/红");
    EXPECT_EQ(hints.CountNewContent(), 2);
    hints.UnPin("帽子");
    EXPECT_FALSE(hints.Contains("帽子"));
    EXPECT_TRUE(hints.HasNewContent("帽子/红"));
    EXPECT_EQ(hints.CountNewContent(), 1);
    // A cleared tag stays pinned but is no longer new. Clearing a tag that was not pinned changes
    // nothing.
    hints.ClearNewContent("帽子/红");
    hints.ClearNewContent("nothing");
    EXPECT_TRUE(hints.Contains("帽子/红"));
    EXPECT_FALSE(hints.HasNewContent("帽子/红"));
    hints.Pin("");
    EXPECT_TRUE(hints.Contains(""));
    EXPECT_EQ(hints.CountNewContent(), 1);
}

}  // namespace
}  // namespace Quen
