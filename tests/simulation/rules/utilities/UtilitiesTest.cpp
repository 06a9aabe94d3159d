/*
 * Checks the simulation's helpers for easing curves, random draws, directions, ranges, bits, lists
 * and pools. Numbers are fixed-point with 16 fractional bits, so a raw value of 65536 stands for
 * 1, and several checks allow an error of a few raw units. Tests that need random numbers or lists
 * on the simulation's heap build a BattleFrame and hand it to the helper. The pools are reached
 * through static calls, so what one call returns is there for a later one.
 */
#include "simulation/rules/utilities/ByteExtensions.h"
#include "simulation/rules/utilities/CustomEase.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "simulation/rules/utilities/IListExtensions.h"
#include "simulation/rules/utilities/Pools.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

// A change of 3000 for a step of 64 is a slope of about 47, so steep curves pass while a jump of a
// twentieth of the way fails.
TEST(CustomEase, LeadsFrom0To1) {
    for (int type = -1; type <= 31; ++type) {
        const auto ease = [&](std::int64_t raw) {
            return CustomEase::Ease(static_cast<CustomEaseType>(type), Fixed::FromRaw(raw)).Raw;
        };
        // The results are not exact, since the numbers of tables, roots and Back curves are truncated.
        EXPECT_NEAR(ease(0), 0, 8) << type;
        EXPECT_NEAR(ease(65536), 65536, 8) << type;
        // No curve jumps where two of its parts meet.
        for (std::int64_t x = 64; x <= 65536; x += 64) EXPECT_NEAR(ease(x), ease(x - 64), 3000) << type;
    }
}

// Each product is cut to a whole raw value before the next one. For EaseInQuint at 40000 the
// powers are 24414, 14901, 9094 and 5550, while cutting only once at the end would give 5551.
TEST(CustomEase, CutsOffProductsInOneOrder) {
    struct Case {
        CustomEaseType Type;
        std::int64_t X;
        std::int64_t Result;
    };
    for (const Case& expected : {
             Case{CustomEaseType::None, 12345, 12345},
             Case{CustomEaseType::EaseInExpo, 12345, 12345},
             Case{CustomEaseType::EaseOutElastic, 12345, 12345},
             Case{CustomEaseType::EaseInOutQuad, 32767, 32766},
             Case{CustomEaseType::EaseInOutQuad, 32768, 32768},
             Case{CustomEaseType::EaseInCubic, 40000, 14901},
             Case{CustomEaseType::EaseInQuint, 40000, 5550},
             Case{CustomEaseType::EaseInBack, 0, 0},
             Case{CustomEaseType::EaseInBack, 20000, -5354},
             Case{CustomEaseType::EaseOutBack, 65536, 65536},
             Case{CustomEaseType::EaseOutBounce, 23831, 65534},
         })
        EXPECT_EQ(CustomEase::Ease(expected.Type, Fixed::FromRaw(expected.X)).Raw, expected.Result)
            << static_cast<int>(expected.Type) << " at " << expected.X;
}

TEST(CustomUtilities, DrawsEachNumberOnce) {
    const BattleFrame frame;
    const auto draw = [&](int count, int of) {
        const auto list = frame->Heap().Resolve(CustomUtilities::GetNoRepeatRandomInList(*frame, count, of));
        return std::vector<std::int32_t>(list.begin(), list.end());
    };
    const auto before = frame->Random().State[0];
    EXPECT_TRUE(draw(0, 5).empty());
    EXPECT_TRUE(draw(3, 0).empty());
    EXPECT_TRUE(draw(-1, -1).empty());
    // Empty draws must leave the random state alone, or every later draw from this frame would
    // shift.
    EXPECT_EQ(frame->Random().State[0], before);
    for (const int wanted : {8, 12}) {
        // Asking for 12 of 8 numbers gives just the 8 there are. The order is random, so the list
        // is sorted before it is compared.
        auto all = draw(wanted, 8);
        std::ranges::sort(all);
        EXPECT_EQ(all, (std::vector<std::int32_t>{0, 1, 2, 3, 4, 5, 6, 7}));
    }
}

TEST(CustomUtilities, KnowsDirections) {
    // A quarter turn around Z takes up, (0, 1, 0), to (-1, 0, 0). An axis of zero stands for up,
    // and a world axis keeps its length.
    const Lockstep::Transform3D turned{{1, 0, 0}, FixedQuaternion::Euler({0, 0, 90})};
    const auto axis = [&](LocalWorldEnum isLocal, const FixedVector3& value) {
        ItemAxis item;
        item.isLocal = isLocal;
        item.axis = value;
        return CustomUtilities::GetItemAxis(turned, item);
    };
    EXPECT_EQ(axis(LocalWorldEnum::World, {}), FixedVector3::Up);
    EXPECT_EQ(axis(LocalWorldEnum::World, {0, 0, 3}), FixedVector3(0, 0, 3));
    const FixedVector3 up = axis(LocalWorldEnum::Local, {});
    EXPECT_NEAR(up.X.Raw, -65536, 4);
    EXPECT_NEAR(up.Y.Raw, 0, 4);
    EXPECT_LT(FixedVector3::Distance(CustomUtilities::TransformUp(turned.Rotation), up), Fixed::FromRaw(8));

    Lockstep::Transform3D moved = turned;
    // The quarter turn around Y moves the position from (1, 0, 0) to (0, 0, -1) and turns the
    // object too: its up goes from (-1, 0, 0) to (0, 0, 1).
    CustomUtilities::RotateAround(moved, {}, FixedVector3::Up, 90, true);
    EXPECT_LT(FixedVector3::Distance(moved.Position, {0, 0, -1}), Fixed::FromRaw(8));
    EXPECT_LT(FixedVector3::Distance(moved.Up(), {0, 0, 1}), Fixed::FromRaw(8));
}

TEST(CustomUtilities, KeepsValuesInRange) {
    // The bounds may come in either order; the last argument tells whether they belong to the
    // range.
    EXPECT_TRUE(CustomUtilities::isBetween(5, 10, 1, false));
    EXPECT_FALSE(CustomUtilities::isBetween(10, 10, 1, false));
    EXPECT_TRUE(CustomUtilities::isBetween(10, 10, 1, true));
    int value = 9;
    CustomUtilities::SetRange(value, 2, 5);
    EXPECT_EQ(value, 5);
    CustomUtilities::SetNegative(value);
    EXPECT_EQ(value, 0);
}

TEST(ByteExtensions, HaveEightBits) {
    std::uint8_t flags = 0;
    EXPECT_EQ(ByteExtensions::SetBit(flags, 7, true), 128);
    // Bit 8 does not fit into a byte, so the flags stay at 128. When reading, the position counts
    // modulo 32, so 39 means bit 7.
    EXPECT_EQ(ByteExtensions::SetBit(flags, 8, true), 128);
    EXPECT_TRUE(ByteExtensions::IsBitSet(flags, 7 + 32));
    EXPECT_FALSE(ByteExtensions::IsBitSet(flags, 9));
    EXPECT_EQ(ByteExtensions::SetBit(flags, 7, false), 0);
}

// The draw is compared with the running sum of the weights, here 1, 1 and 4. Draw 0 gives index 0,
// draws 1 to 3 give index 2, a weight of 0 is never chosen, and 4 is past the total.
TEST(IListExtensions, ChooseByWeight) {
    const std::vector<int> weights = {1, 0, 3};
    std::vector<int> chosen;
    for (int draw = 0; draw < 5; ++draw)
        chosen.push_back(IListExtensions::FindByWeight(weights, draw, [](int weight) { return weight; }));
    EXPECT_EQ(chosen, (std::vector<int>{0, 2, 2, 2, -1}));
}

TEST(IListExtensions, ServeBothKindsOfLists) {
    const BattleFrame frame;
    const auto test = [&](auto list) {
        for (int i = 0; i < 6; ++i) IListExtensions::AddUnique(list, i / 2);
        EXPECT_EQ(IListExtensions::SafeCount(list), 3);
        EXPECT_EQ(IListExtensions::SafeGet(list, -1), 0);
        EXPECT_EQ(IListExtensions::LastOrDefault(list), 2);
        EXPECT_TRUE(IListExtensions::ContainsAll(list, std::vector{2, 0}));
        // The shuffle must leave no item in its place, which a plain random order would not
        // promise.
        IListExtensions::Shuffle(list, *frame);
        for (int i = 0; i < 3; ++i) EXPECT_NE(list[i], i);
        IListExtensions::RemoveBySwapIf(list, [](int item) { return item == 1; });
        EXPECT_FALSE(IListExtensions::Contains(list, 1));
        EXPECT_EQ(IListExtensions::Find(list, [](int item) { return item > 0; }), 2);
        // The 1 is an index: the value 1 is already gone, yet the count still drops.
        IListExtensions::RemoveBySwap(list, 1);
        EXPECT_EQ(IListExtensions::SafeCount(list), 1);
    };
    test(std::vector<int>());
    test(frame->Heap().Resolve(frame->Heap().AllocateList<int>()));
    EXPECT_EQ(IListExtensions::SafeCount(frame->Heap().TryResolve(Lockstep::ListHandle<int>{})), 0);
}

TEST(Pools, GiveBackWhatTheyGot) {
    const auto first = Pool<int>::Get();
    Pool<int>::Return(std::make_unique<int>(3));
    Pool<int>::Return(std::make_unique<int>(4));
    Pool<int>::Return(nullptr);
    EXPECT_EQ(*Pool<int>::Get(), 4) << "the last one first, as it was left";
    EXPECT_EQ(Pool<int>::Count(), 1);

    EXPECT_GE(ListPool<int>::Get(0).capacity(), 16u);
    for (const int size : {2, 9, 5}) ListPool<int>::Return(std::vector<int>(static_cast<std::size_t>(size)));
    // The search starts at the front and passes over 2 to take 9. That leaves 2 and 5, of which 5
    // grows to 7, so the last call finds 2.
    std::vector<int> list = ListPool<int>::Get(4);
    EXPECT_TRUE(list.empty());
    EXPECT_EQ(list.capacity(), 9u) << "the first one with enough room";
    EXPECT_EQ(ListPool<int>::Get(7).capacity(), 7u) << "none has enough, so the last one grows";
    EXPECT_EQ(ListPool<int>::Get(1).capacity(), 2u);
}

}  // namespace
}  // namespace Simulation::Testing
