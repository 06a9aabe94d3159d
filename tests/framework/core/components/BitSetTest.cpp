#include <gtest/gtest.h>

#include "framework/core/components/BitSet.h"
#include "framework/core/components/BitSetVector.h"
#include "tests/framework/core/components/Tape.h"

using namespace Varnis;

namespace {

// Sets the lowest and the highest bit, then clears the lowest one. `both` and `highestOnly` are what is
// written before and after that.
template <class Set>
void CheckWidth(int highest, const char* both, const char* highestOnly) {
    Set set;
    EXPECT_TRUE(set.Set(0, true));
    set.Set(highest, true);
    EXPECT_TRUE(set.Get(0) && set.Get(highest));
    EXPECT_FALSE(set.Get(1) || set.Get(highest - 1));

    Tape tape = Tape::Of(set);
    EXPECT_EQ(both, tape.Text());
    Set copy(2);
    copy.io(tape);
    EXPECT_EQ(set.Mask(), copy.Mask());

    EXPECT_FALSE(set.Set(0, false));
    EXPECT_EQ(highestOnly, Tape::Of(set).Text());
}

}  // namespace

TEST(BitSetTest, EveryWidthKeepsAndWritesItsBits) {
    CheckWidth<BitSet8>(7, "U8 129", "U8 128");
    CheckWidth<BitSet16>(15, "S16 -32767", "S16 -32768");
    CheckWidth<BitSet32>(31, "S32 -2147483647", "S32 -2147483648");
    CheckWidth<BitSet64>(63, "S64 -9223372036854775807", "S64 -9223372036854775808");
}

TEST(BitSetTest, VectorHasTheBytesThatWereEverReached) {
    BitSetVector set;
    EXPECT_EQ("List 0", Tape::Of(set).Text());
    set.Set(20, false);
    EXPECT_TRUE(set.IsEmpty());
    EXPECT_EQ("List 3; U8 0; U8 0; U8 0", Tape::Of(set).Text());

    set.Set(9, true);
    set.Set(16, true);
    EXPECT_TRUE(set.Get(9) && set.Get(16));
    EXPECT_FALSE(set.Get(8) || set.Get(17) || set.Get(1000));
    EXPECT_FALSE(set.IsEmpty());
    EXPECT_EQ("List 3; U8 0; U8 2; U8 1", Tape::Of(set).Text());

    set.Clear();
    EXPECT_TRUE(set.IsEmpty());
    EXPECT_EQ("List 3; U8 0; U8 0; U8 0", Tape::Of(set).Text());
}
