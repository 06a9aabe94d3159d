/*
 * Tries on pieces by their ids and reads the slots afterwards, without drawing a figure. A
 * Dressing starts from a stored record with one outfit for each sex, and the tests tap pieces,
 * switch between the two and look at what would be sent.
 */
#include "app/core/figures/Dressing.h"
#include "tests/app/core/figures/FiguresTest.h"

namespace Quen {
namespace {

using enum AvatarPart;

constexpr std::uint32_t kBare = Kavra::Data::GameDataManager::DefaultSkeleton;
constexpr std::uint32_t kHair = 100004, kFace = 101004, kGlasses = 102001, kSuit = 106002;
constexpr std::uint32_t kBoysTrousers = 115001, kBoysGlasses = 112001;

class DressingTest : public FiguresTest {
protected:
    // `worn` is for the current sex and `other` for the other one. The maps may be empty.
    static Dressing Girl(const PartMap& worn = {}, const PartMap& other = {}) {
        Dressing::AvatarInfo stored;
        stored.avatar = Varnis::MakeRef<PartMap>(worn);
        stored.OtherAvatar = Varnis::MakeRef<PartMap>(other);
        return Dressing(stored);
    }
};

TEST_F(DressingTest, PiecesAndWholeOutfitsTakeEachOtherOff) {
    const struct {
        const char* What;
        std::vector<std::uint32_t> Taps;
        PartMap Worn;  // where it matters
    } cases[] = {
        {"a whole outfit", {kHair, kSuit}, {{Skeleton, kSuit}, {Hair, kHair}}},
        {"a piece over it", {kSuit, kHair}, {{Skeleton, kBare}, {Hair, kHair}}},
        {"a face below it", {kSuit, kFace}, {{Skeleton, kSuit}, {Head, kFace}}},
        {"glasses over it", {kSuit, kGlasses}, {{Skeleton, kBare}, {Glass, kGlasses}}},
        {"glasses off again", {kGlasses, kSuit, kGlasses}, {{Skeleton, kSuit}, {Glass, 0}}},
        {"hair stays on", {kHair, kHair}, {{Hair, kHair}}},
        {"a boy's, and none at all", {kBoysTrousers, 7}, {{Lower, 105001}}},
    };
    for (const auto& test : cases) {
        Dressing girl = Girl();
        // With the glasses, the suit leaves their slot filled, so the next tap takes them off and
        // the suit stays. Tapped first after the suit, they go on and the suit comes off.
        for (const std::uint32_t id : test.Taps) girl.PutOnOrOff(id);
        for (const auto& [slot, id] : test.Worn) EXPECT_EQ(girl.Worn(slot), id) << test.What;
    }
    // PutOn doesn't toggle, unlike PutOnOrOff.
    Dressing girl = Girl();
    girl.PutOn(kGlasses);
    girl.PutOn(kGlasses);
    EXPECT_EQ(girl.Worn(Glass), kGlasses) << "who only tries them on keeps them";
}

TEST_F(DressingTest, TheOutfitsOfBothSexesStayApart) {
    const Dressing stored = Girl({{Glass, kGlasses}}, {{Ear, 113001}});
    Dressing changed = stored;
    changed.SwitchSex();
    EXPECT_EQ(changed.Sex(), 1u);
    EXPECT_EQ(changed.Worn(Glass), 0u);
    EXPECT_EQ(changed.Worn(Ear), 113001u);
    EXPECT_FALSE(changed.PutOn(kGlasses));
    changed.SwitchSex();
    // The refused glasses must have left no trace in either outfit.
    EXPECT_EQ(changed, stored);

    // A saved outfit comes with all that it has, and takes off what it lacks.
    changed.Wear({{Glass, kBoysGlasses}}, 1);
    EXPECT_EQ(changed.Worn(Glass), kBoysGlasses);
    EXPECT_EQ(changed.Worn(Ear), 0u);
    // Slots and ids are parallel lists. An empty slot is sent with a 0 and not left out.
    const auto sent = changed.ToSend();
    EXPECT_EQ((*sent.Slots)[3], Ear);
    EXPECT_EQ((*sent.Ids)[3], 0u) << "comes off on the server, too";
    changed.SwitchSex();
    EXPECT_EQ(changed.Worn(Glass), kGlasses);
}

TEST_F(DressingTest, BrokenRecordsMakeWholePeople) {
    constexpr std::uint32_t kOfTomorrow = 104999;
    Dressing::AvatarInfo stored;
    EXPECT_EQ(Dressing(stored).Worn()->Count(), 5) << "hair, face, two pieces and the body";
    // Pieces of the other sex are dropped, or replaced where something has to be worn. An id that
    // the tables don't know is kept.
    const Dressing mixed = Girl({{Glass, kBoysGlasses}, {Lower, kBoysTrousers}, {Body, kOfTomorrow}});
    EXPECT_EQ(mixed.Worn(Glass), 0u);
    EXPECT_EQ(mixed.Worn(Lower), 105001u);
    EXPECT_EQ(mixed.Worn(Body), kOfTomorrow);
}

}  // namespace
}  // namespace Quen
