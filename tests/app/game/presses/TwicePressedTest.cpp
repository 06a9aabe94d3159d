#include <functional>
#include <numeric>

#include "app/core/UITag.h"
#include "app/screens/hud/HUDWnd.h"
#include "client/modules/BagModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/households/Household.h"
#include "gate/server/Goods.h"
#include "platform/window/ScriptedWindow.h"
#include "tables/sheets/KnownNumbers.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Kavra::Data::Info::PlayerNumMode;
using Kui::Vector2;
using Window::FingerPhase;
using Names = std::vector<std::string>;

// People click twice where one click is enough. Whatever has opened meanwhile lies under the second one.
class TwicePressedTest : public BattleEvening {
protected:
    TwicePressedTest() : BattleEvening("") {
        home.GiveRole("Ann");
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            using namespace Gate::Server;
            Player& ann = *players.All().front();
            Furnish(ann, Household::Usual);
            ann.Role->exp = 10'000'000;  // opens all modes
            Bags::Give(ann, Goods(Kavra::Data::Items::kDrawTickets, 100), Bags::ItemSourceEnum::GM);
        });
        TapLogin("Ann");
        Until([&] { return CanTap("btn_battle") || TryTap("closeDialogBtn") || TryTap("btn_close"); });
    }

    // ---- What a hand does

    void Frames(int count) {
        for (int frame = 0; frame < count; ++frame) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));  // for the server
        }
    }
    static constexpr int kHeld = 4;  // frames
    // Presses a pixel, counted from the top left, or Escape.
    void Press(const std::optional<Vector2>& place) {
        auto& window = dynamic_cast<Window::ScriptedWindow&>(application.Window());
        const Vector2 pixel =
            place ? Vector2(place->X, static_cast<float>(window.Size().Y) - place->Y) : Vector2();
        place ? window.Touch(pixel, FingerPhase::Began) : window.Press(Window::Key::Escape);
        Frames(kHeld);
        place ? window.Touch(pixel, FingerPhase::Ended) : window.Release(Window::Key::Escape);
    }

    // ---- Where it leads

    static std::int64_t Owned() {
        using namespace Kavra::Data::Items;
        std::int64_t sum = 0;
        for (const std::int32_t item : {kDrawTickets, kDiamonds, kCoins})
            sum += GameGlobal::BagModule()->GetItemAmountByTemplateID(item);
        return sum;
    }
    static void AddChosen(const Kui::Component& in, Names& names) {
        for (const auto& child : in.Children()) {
            if (!child->Shows()) continue;
            if (const auto list = child.As<Kui::List>(); list && list->Selected() >= 0)
                names.push_back(child->Name() + "=" + std::to_string(list->Selected()));
            if (const auto component = child.As<Kui::Component>()) AddChosen(*component, names);
        }
    }
    // The window on top, with all that one can tap there, and what is chosen.
    std::string Where() const {
        Names names = player->WhatCanBeTapped();
        AddChosen(Kui::Root::Current(), names);
        return std::accumulate(
            names.begin(), names.end(), UIManager::Instance().GetTopUIBaseWnd()->Info->TagName + ":",
            [](const std::string& all, const std::string& one) { return all + " " + one; });
    }

    // ---- Ways

    std::function<void()> Through(const Names& taps) {
        return [this, taps] {
            for (const std::string& tap : taps) Tap(tap);
        };
    }
    void OpenResults() {
        Data().GameMode = GameMode::REST;
        Data().PlayerNumMode = PlayerNumMode::SINGLE;
        Data().GameMatchRoom = Varnis::MakeRef<Kavra::Data::Info::GameMatchRoomData>();
        Data().GameMatchRoom->GameMembers =
            Varnis::MakeRef<Varnis::ArrayList<Varnis::Ref<Kavra::Data::Info::GameMember>>>();
        UIManager::Instance().OpenUI(UITag::GameMultiCommonSuccess);
    }
    static void CreateCharacter() {
        UIManager::Instance().UnCacheUI(UITag::CreateCharacter, true);  // it opens as it was
        UIManager::Instance().OpenUI(UITag::CreateCharacter);
    }
    void WatchOthers() {
        Fight::FightStatus::Instance().IsShown = false;
        LookForMatch();
        MakeSmall({kShort});
        const auto hud = UIManager::Instance().GetUI(UITag::HUD).Cast<HUDWnd>();
        PassUntil([&] { return hud->showType == HUDType::Gameoperate; });
        GameGlobal::Fire(EventConstants::OnGameWatch);
        match.Results.isSuccess = false;
    }
};

TEST_F(TwicePressedTest, EndsWhereOnePressEnds) {
    const struct {
        const char* Name;
        std::function<void()> GoThere;  // from the hub
        const char* Button;             // null for Escape
        Vector2 Place{0.5F, 0.5F};      // in the button, as a share of its size
        const char* Second = nullptr;   // where the second press lands, if that is another place
    } rows[] = {
        {"an egg", Through({"btn_lucky", "oneBtn"}), "okBtn", {0.85F, 0.5F}},
        {"the door to the eggs", [] {}, "btn_lucky", {0.5F, 0.5F}, "btn_battle"},
        {"a training", Through({"btn_battle", "MatchBtn"}), "btn_onclick", {0.7F, 0.85F}},
        {"the modes", [] {}, "btn_battle"},
        {"results", [this] { OpenResults(); }, "MainContent/backBtn"},
        {"a casual race", Through({"btn_battle"}), "RestBtn"},
        {"no match", Through({"btn_battle", "RestBtn", "SingleBtn"}), "cancelBtn"},
        {"back from the settings", Through({"btn_setting"}), "SettingWnd/BackTitleBtn"},
        {"back from the shop", Through({"btn_store"}), "ShopWnd/BackTitleBtn"},
        {"back from the eggs", Through({"btn_lucky"}), "GachaWnd/backBtn"},
        {"back from the letters", Through({"btn_email"}), "EmailWnd/btn_close"},
        {"back from the cups", Through({"btn_prixGame"}), "PrixGameWnd/closeButton"},
        {"back from the modes", Through({"btn_battle"}), "ContentBackBtn"},
        {"back from a room", Through({"btn_battle", "RestBtn", "GroupBtn"}), "OrganizeRoomWnd/backBtn"},
        {"one's own picture", [] {}, "character_info"},
        {"back from the events", Through({"btn_event"}), "NewHandActivityWnd/btn_close"},
        {"the offers", [] {}, "btn_vip"},
        {"a girl", CreateCharacter, "btn_gril"},
        {"out, and tired of watching", [this] { WatchOthers(); }, nullptr},
    };
    for (const auto& row : rows) {
        std::string once;
        for (const double pause : {0.0, 0.1, 0.28}) {
            SCOPED_TRACE(row.Name + std::string(" after ") + std::to_string(pause));
            UIManager::Instance().CloseAll(true);
            row.GoThere();
            std::optional<Vector2> first, second;
            if (row.Button) {
                Until([&] { return CanTap(row.Button); });
                const auto button = player->Find(row.Button);
                first = second = button->ToScreen(button->Size() * row.Place);
            }
            if (row.Second) {
                const auto other = player->Find(row.Second);
                second = other->ToScreen(other->Size() * 0.5F);
            }
            player->Pause();
            const std::int64_t owned = Owned();
            Press(first);
            if (pause > 0) {
                Frames(static_cast<int>(pause * 1000 / 16) - kHeld);
                Press(second);
            }
            UntilAllIsAnswered();
            Frames(60);
            const std::string where = Where() + ", " + std::to_string(owned - Owned()) + " poorer";
            if (once.empty()) once = where;
            EXPECT_EQ(where, once);
        }
    }
}

TEST_F(TwicePressedTest, CountsWhereTheButtonStays) {
    Tap("btn_lucky");
    Until([&] { return CanTap("GachaWnd/rightBtn"); });
    const auto machines = player->Find("gachaList").As<Kui::List>();
    ASSERT_EQ(machines->Selected(), 0);
    const auto next = player->Find("GachaWnd/rightBtn");
    player->Pause();
    for (int press = 1; press < machines->Count(); ++press) {
        Press(next->ToScreen(next->Size() * 0.5F));
        Frames(2);
        EXPECT_EQ(machines->Selected(), press);
    }
}

}  // namespace
}  // namespace Quen
