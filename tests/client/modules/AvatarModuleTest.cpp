#include "client/modules/AvatarModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Table::Data::AvatarPart;

namespace Kavra::Client {
namespace {

using Modules::AvatarModule;
using Parts = std::vector<std::pair<AvatarPart, std::uint32_t>>;

class AvatarModuleThreads : public LobbyFixture {
protected:
    AvatarModuleThreads() {
        // Ann is a girl with the clothes of the first choice. She gets some more.
        for (const std::int32_t item : {100005, 102001, 110001}) Give(ann_, item, 1);
    }
    bool Wear(const Parts& parts, std::uint32_t sex = 0) {
        std::vector<AvatarPart> places;
        std::vector<std::uint32_t> ids;
        for (const auto& [part, id] : parts) {
            places.push_back(part);
            ids.push_back(id);
        }
        return Result(avatar_.RequestChangeAvatar(ArrayOf(places), ArrayOf(ids), sex, nullptr, nullptr));
    }
    std::uint32_t Worn(AvatarPart part) const { return avatar_.avatarInfo()->avatar->Get(part); }

    KavraClient& ann_ = Join("ann");
    AvatarModule& avatar_ = *ann_.AvatarModule;
};

TEST_F(AvatarModuleThreads, PlayersWearWhatTheyHave) {
    int changes = 0;
    avatar_.OnAvatarChanged.Add([&](auto&&...) { ++changes; });
    EXPECT_TRUE(Wear({{AvatarPart::Hair, 100005}, {AvatarPart::Glass, 102001}}));
    EXPECT_TRUE(Wear({{AvatarPart::Glass, 0}})) << "glasses come off";
    const struct {
        const char* what;
        Parts parts;
    } refused[] = {
        {"not hers", {{AvatarPart::Hair, 100006}}},
        {"one of two not hers", {{AvatarPart::Glass, 102001}, {AvatarPart::Hair, 100006}}},
        {"another part", {{AvatarPart::Head, 100005}}},
        {"of the other sex", {{AvatarPart::Hair, 110001}}},
        {"no such piece", {{AvatarPart::Hair, 7}}},
        {"bald", {{AvatarPart::Hair, 0}}},
        {"nothing", {}},
    };
    for (const auto& test : refused) EXPECT_FALSE(Wear(test.parts)) << test.what;
    EXPECT_FALSE(Wear({{AvatarPart::Hair, 110001}}, 1)) << "the rest is of the other sex";
    EXPECT_EQ(changes, 2);

    Enter(ann_, "ann");
    EXPECT_EQ(Worn(AvatarPart::Hair), 100005u);
    EXPECT_EQ(Worn(AvatarPart::Glass), 0u);
}

TEST_F(AvatarModuleThreads, ClothesBelowAWholeOutfitHaveNoStyle) {
    constexpr std::uint32_t suit = 106001;
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        EXPECT_GT(Gate::Server::Flags::Get(player, "fBest_style"), 0) << "of her first clothes";
    });
    Give(ann_, suit, 1);
    ASSERT_TRUE(Wear({{AvatarPart::Glass, 102001}, {AvatarPart::Skeleton, suit}}));
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        EXPECT_EQ(Gate::Server::Flags::Get(player, "fBest_style"),
                  Tables()->GetAvatarTemplate(suit)->FukuPoint);
    });
}

TEST_F(AvatarModuleThreads, TheWholeOutfitChangesWithTheSex) {
    const auto info = avatar_.avatarInfo();
    const auto split = [](const AvatarModule::Outfit& outfit) {
        std::vector<AvatarPart> parts;
        std::vector<std::uint32_t> ids;
        for (const auto& [part, id] : *outfit) {
            parts.push_back(part);
            ids.push_back(id);
        }
        return std::pair(ArrayOf(parts), ArrayOf(ids));
    };
    const auto [boy, boyIds] = split(info->OtherAvatar);
    const auto [girl, girlIds] = split(info->avatar);
    EXPECT_TRUE(Result(avatar_.RequestChangeAvatar(boy, boyIds, 1, girl, girlIds)));
    EXPECT_EQ(ann_.CharacterModule->GetAvatarSex(), 1);
    EXPECT_EQ(avatar_.avatarInfo()->Sex, 1u);
    EXPECT_EQ(avatar_.avatarInfo()->OtherAvatar->Get(AvatarPart::Hair), info->avatar->Get(AvatarPart::Hair));
}

TEST_F(AvatarModuleThreads, SavedOutfitsAreThereAfterTheNextLogin) {
    const AvatarModule::Outfit outfit = avatar_.avatarInfo()->avatar;
    EXPECT_TRUE(Result(avatar_.ClientSaveOutfitRequest(2, outfit, 0)));
    EXPECT_FALSE(Result(avatar_.ClientSaveOutfitRequest(5, outfit, 0)));
    EXPECT_EQ(avatar_.last_ClientSaveOutfitResponse->s2c_code, KavraResponse::CODE_ERROR_OutfitSlotLocked);
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        player.Role->Avatar->OutfitSaving->Put(8, MakeRef<AvatarModule::Outfit::Element>());
    });
    bool isEntered = false;
    ann_.OnGameEntered.Add([&](auto&&...) { isEntered = true; });
    Enter(ann_, "ann");
    EXPECT_TRUE(isEntered) << "an outfit in a slot that there is not must not stop the others";
    EXPECT_EQ(avatar_.OutfitSavingList[2]->Get(AvatarPart::Hair), outfit->Get(AvatarPart::Hair));
    EXPECT_EQ(avatar_.OutfitSavingList[3], nullptr);
}

INSTANTIATE_TEST_SUITE_P(Avatar, EveryCallThreads,
                         testing::Values(Calls{
                             {"RequestChangeAvatar",
                              [](KavraClient& client) {
                                  return client.AvatarModule->RequestChangeAvatar(
                                      ArrayOf({AvatarPart::Skeleton}),
                                      ArrayOf({Data::GameDataManager::DefaultSkeleton}), 0, nullptr, nullptr);
                              }},
                             {"ClientSaveOutfitRequest",
                              [](KavraClient& client) {
                                  return client.AvatarModule->ClientSaveOutfitRequest(
                                      0, MakeRef<AvatarModule::Outfit::Element>(), 0);
                              }},
                         }));

}  // namespace
}  // namespace Kavra::Client
