#include <gtest/gtest.h>

#include "app/ui/Utilities.h"

namespace Quen {
namespace {

TEST(UtilitiesTest, TimesAsPlayersReadThem) {
    EXPECT_EQ(Utilities::GetTimeTxt(0), "--:--:--");
    EXPECT_EQ(Utilities::GetTimeTxt(9), "00:00:00");
    EXPECT_EQ(Utilities::GetTimeTxt(65'432), "01:05:43");
    EXPECT_EQ(Utilities::GetTimeTxt(754'321), "12:34:32");
    EXPECT_EQ(Utilities::GetFormatTime(3725, true), "01:02:05");
    EXPECT_EQ(Utilities::GetFormatTime(3725, false), "02:05");
    EXPECT_EQ(Utilities::GetFormatTime(90'061, true), "01:01:01");
    EXPECT_EQ(Utilities::GetFormatMillTime(65'999, false), "01:05");
    EXPECT_EQ(Utilities::GetTime(1'715'745'600).ToString("yyyy-MM-dd HH:mm"), "2024-05-15 12:00");
}

}  // namespace
}  // namespace Quen
