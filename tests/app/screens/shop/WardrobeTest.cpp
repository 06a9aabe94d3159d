#include <random>

#include "app/screens/shop/wardrobe/HairAndHeadPage.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/RedPointModule.h"
#include "tests/app/screens/shop/AnnsEvening.h"

namespace Quen {
namespace {

using Kavra::Data::GameDataManager;

constexpr std::int32_t kHair = 100004, kGlasses = 102001, kYarnBalls = 103002, kJar = 2002;

class WardrobeTest : public AnnsEvening {
protected:
    using AnnsEvening::AnnsEvening;

    Dressing OnServer() {
        std::optional<Dressing> worn;
        WithAnn([&](Player& ann) { worn.emplace(*ann.Role->Avatar); });
        return *worn;
    }
};

TEST_F(WardrobeTest, ClothesAreWornForGood) {
    Give(kYarnBalls, 1);
    Give(kGlasses, 1);
    TapTo("btn_wardrobe", UITag::Wardrobe);
    Tap("part_list/btn_part3");
    Tap("item_raw_list/0");
    Tap("part_list/btn_part2");
    Tap("item_raw_list/0");
    EXPECT_EQ(player->Find("wardrobe_name")->Text(), "Round Frames");
    EXPECT_EQ(OnServer().Worn(AvatarPart::Ear), 0u) << "she only tries it on";
    TapTo("BackTitleBtn", UITag::HUD);
    Until([&] { return OnServer().Worn(AvatarPart::Glass) == kGlasses; });
    EXPECT_EQ(OnServer().Worn(AvatarPart::Ear), kYarnBalls);

    // A second tap takes a piece off, on the server as well. The outfit is sent when another window covers
    // this one.
    TapTo("btn_wardrobe", UITag::Wardrobe);
    Tap("item_raw_list/0");
    Open(UITag::Task);
    Until([&] { return OnServer().Worn(AvatarPart::Glass) == 0; });
}

// Some servers keep a new role as the client has sent it.
TEST_F(WardrobeTest, WhoHasNeverSavedAnOutfitCanDoSo) {
    const auto& stored = GameGlobal::CharacterModule()->GetAvatarInfo();
    stored->OutfitSaving = nullptr;
    stored->SlotSex = nullptr;
    TapTo("btn_wardrobe", UITag::Wardrobe);
    Tap("btn_save");
    Tap("save_avatar_list/0/btn_save");
    Until([] { return ShowsTip("Outfit saved."); });
}

TEST_F(WardrobeTest, GiftsAreOpenedHere) {
    Give(kJar, 2);
    TapTo("btn_wardrobe", UITag::Wardrobe);
    Tap("toggle/sortList/1");
    Tap("sort_list/1");
    EXPECT_FALSE(CanTap("item_list/1")) << "there is nothing in it";
    Tap("btn_use");
    Until([&] { return IsOpen(UITag::CommonReward); });
    EXPECT_EQ(GameGlobal::BagModule()->GetItemAmountByTemplateID(kJar), 0);
}

TEST_F(WardrobeTest, TheBadgeGoesWithTheLastNewPiece) {
    constexpr std::int32_t kNewClothes = 114;
    const auto shines = [] { return GameGlobal::Client()->RedPointModule->IsExistRedPoint(kNewClothes); };
    WithAnn([](Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(kGlasses, 1),
                                 Gate::Server::Bags::ItemSourceEnum::GM);
    });
    Until(shines);
    UIManager::Instance().CloseAll(true);
    Open(UITag::Wardrobe);
    Tap("part_list/btn_part2");
    Until([&] { return !shines(); });
}

TEST_F(WardrobeTest, ALostConnectionTakesNothingApartTwice) {
    constexpr std::int32_t kFragments = 7;
    Give(kHair, 9);
    for (const bool hasHeard : {false, true}) {
        SCOPED_TRACE(hasHeard);
        UIManager::Instance().CloseAll(true);
        Open(UITag::Wardrobe);
        Tap("btn_decompose");
        Tap("avatar_list/0/n13/addBtn");
        Tap("btn_ok");
        Until([&] { return CanTap("bg/rightButton"); });
        const std::int64_t before = Owned(kHair);
        TapAndLoseLine("bg/rightButton", hasHeard, [&] { return Owned(kHair) < before; });
        Until([&] {
            TryTap("CommonRewardWnd/btn_close");
            return CanTap("btn_decompose") || CanTap("AvatarDecompose/btn_ok");
        });
        EXPECT_EQ(Owned(kHair), before - hasHeard);
        for (const std::int32_t item : {kHair, kFragments}) EXPECT_EQ(SeenByHer(item), Owned(item)) << item;
    }
}

// ---- Chance

class WardrobeByChanceTest : public WardrobeTest {
protected:
    WardrobeByChanceTest() : WardrobeTest(Gate::Server::Household::Full) {
        WithAnn([](Player& ann) {
            for (const auto& [id, piece] : ann.Lobby().Tables().AvatarTemplates)
                if (id != GameDataManager::DefaultSkeleton)
                    Gate::Server::Bags::Give(ann, Gate::Server::Goods(static_cast<std::int32_t>(id), 2),
                                             Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
        });
    }

    int Draw(int count) { return static_cast<int>(chance_() % static_cast<unsigned>(count)); }
    std::string Draw(const std::string& list, int count) { return list + "/" + std::to_string(Draw(count)); }

    void TakeApart() {
        if (!TryTap("btn_decompose")) return;
        TryTap(Draw("avatar_list", 3) + "/n14");
        TryTap("btn_ok");
        TryTap("CommonConfirmWnd/bg/rightButton");
        Frame();
        TryTap("AvatarDecompose/CommonDialogBg/closeDialogBtn");
    }
    void KeepOrWear() {
        if (!TryTap("btn_save")) return;
        const std::string place = Draw("save_avatar_list", 4);
        if (Draw(2) == 0 || !TryTap(place + "/btn_use")) TryTap(place + "/btn_save");
        TryTap("SaveAvatarComp/bg/closeDialogBtn");
    }
    void Change() {
        const int step = Draw(20);
        if (step < 5)
            TryTap("part_list/btn_part" + std::to_string(Draw(7)));
        else if (step < 14)
            TryTap(Draw("item_raw_list", 9));
        else if (step < 16)
            TryTap("btn_switchSex");
        else if (step < 19)
            KeepOrWear();
        else
            TakeApart();
        Frame();
    }

    void ComeBack() {
        Until([&] {
            TryTap("onlyConfBtn");
            return GameGlobal::Client()->GameSession().IsConnected();
        });
    }
    void Leave(int how) {
        UIManager& windows = UIManager::Instance();
        UntilAllIsAnswered();                      // what she wears may still be on its way
        windows.CloseIfOpen(UITag::CommonReward);  // one that came late: the next window would cover only it
        const Dressing shown = OwnOutfit::Instance().Get();
        const Dressing before = OnServer();
        const auto change = [&](std::int32_t code) {
            home.Server().Change([&](Gate::Server::LobbyServer::Rules& rules) { rules.GameCode = code; });
        };
        if (how == 0) change(500);
        // The client may hear of the lost connection before or after the window has closed.
        bool isLost = false;
        const Varnis::Subscription lost =
            GameGlobal::Client()->OnGameDisconnected.Subscribe([&](auto&&...) { isLost = true; });
        if (how == 1) home.Server().Cut();
        if (how == 2)
            windows.OpenUI(UITag::Task);
        else
            windows.CloseAll(true);  // as a match does
        if (how == 0) {
            Until([&] { return OwnOutfit::Instance().Get() == before; });
            change(200);
            EXPECT_EQ(OnServer(), before);
        } else {
            Until([&] { return how != 1 || isLost; });
            ComeBack();
            Until([&] { return OnServer() == shown; });
        }
    }
    // No outfit has a piece that belongs to the other sex.
    void Check() {
        WithAnn([](Player& ann) {
            const auto& avatar = *ann.Role->Avatar;
            for (const auto& [outfit, sex] :
                 {std::pair(avatar.avatar, avatar.Sex), std::pair(avatar.OtherAvatar, 1 - avatar.Sex)})
                for (const std::uint32_t id : outfit->Values()) {
                    const auto piece = ann.Lobby().Tables().GetAvatarTemplate(id);
                    EXPECT_TRUE(!piece || piece->Sex == 2 || piece->Sex == static_cast<std::int32_t>(sex))
                        << id;
                }
        });
    }

private:
    std::mt19937 chance_{41};
};

TEST_F(WardrobeByChanceTest, ClothesAreNeverLostOrMixedUp) {
    int changes = 0;
    for (int step = 0; step < 300; ++step) {
        SCOPED_TRACE(step);
        if (!IsOnTop(UITag::Wardrobe)) {
            ComeBack();
            UIManager::Instance().CloseAll(true);
            Open(UITag::Wardrobe);
        }
        if (Draw(12) > 0) {
            const Dressing before = OwnOutfit::Instance().Get();
            Change();
            changes += OwnOutfit::Instance().Get() != before;
        } else {
            Leave(Draw(4));
            Check();
        }
        if (HasFailure()) return;
    }
    EXPECT_GT(changes, 50) << "she hardly found anything to tap";
}

// ---- Hair and face, to which nothing leads

class MirrorWnd final : public UIBaseWnd {
public:
    UITag PackageTag() const override { return UITag::Wardrobe; }
    std::string ContentName() const override { return "WardrobeWnd"; }
    HairAndHeadPage& Mirror() { return Page<HairAndHeadPage>("CharacterHeadPage"); }
};

TEST_F(WardrobeTest, HairIsTriedOnBeforeAMirror) {
    Give(kHair, 1);
    UIDefine::Instance().Factories["WardrobeWnd"] = []() -> Varnis::Ref<UIBaseWnd> {
        return Varnis::MakeRef<MirrorWnd>();
    };
    Open(UITag::Wardrobe);
    HairAndHeadPage& mirror = UIManager::Instance().GetUI(UITag::Wardrobe).Cast<MirrorWnd>()->Mirror();
    const Dressing worn = OwnOutfit::Instance().Get();
    std::vector<Dressing> confirmed;
    mirror.Confirmed.Add([&](const Dressing& outfit) { confirmed.push_back(outfit); });

    mirror.Open(worn);
    Tap("CharacterHeadPage/avatar_list/1");
    Tap("btn_cancel");
    mirror.Open(worn);
    Tap("CharacterHeadPage/boy");
    Tap("btn_confirm");
    ASSERT_EQ(confirmed.size(), 1u);
    EXPECT_EQ(confirmed[0].Sex(), 1u);
    confirmed[0].SwitchSex();
    EXPECT_EQ(confirmed[0], worn) << "what was cancelled is forgotten";
}

}  // namespace
}  // namespace Quen
