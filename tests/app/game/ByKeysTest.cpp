#include "app/core/UITag.h"
#include "app/screens/hud/HUDWnd.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Keyboard.h"
#include "tests/app/game/Newcomer.h"

namespace Quen {
namespace {

using Window::Key;

// A player who has never seen the game, and has only a keyboard.
class ByKeysTest : public BattleEvening {
protected:
    ByKeysTest() : BattleEvening("") {}

    void Strike(Key key) {
        player->Pause();
        dynamic_cast<Window::ScriptedWindow&>(application.Window()).Strike(key);
        Frame();
    }
    // Strikes the key every other second until the window is on top.
    void StrikeTo(Key key, UITag tag) {
        PassUntil([&] {
            if (!IsOnTop(tag)) Strike(key);
            for (int step = 0; step < 8 && !IsOnTop(tag); ++step) Pass();
            return IsOnTop(tag);
        });
    }
    static std::string Focus() {
        const auto focus = Kui::Root::Current().Focus();
        return focus && focus->IsOnScreen() ? focus->Name() : "";
    }
    void Choose(const std::string& button) {
        Until([&] {
            if (Focus() != button) Strike(Key::Tab);
            return Focus() == button;
        });
        Strike(Key::Return);
    }
};

TEST_F(ByKeysTest, ANewPlayerGetsIntoHisFirstRaceAndHomeAgain) {
    StrikeTo(Key::Return, UITag::CreateCharacter);
    Choose("btn_boy");
    Choose("btn_confirm");
    Choose("btn_random");
    Choose("btn_confirm");
    Keyboard keyboard;
    Newcomer newcomer;
    while (!newcomer.IsThrough)
        PassUntil([&] {
            keyboard.Steer();
            return newcomer.HasGoneOn();
        });
    EXPECT_EQ(newcomer.Lessons, Newcomer::All());

    // The tutorial leads from here, and Escape nowhere.
    PassUntil([&] { return CanTap("guide_ring"); });
    Strike(Key::Escape);
    for (int step = 0; step < 8; ++step) Pass();
    EXPECT_TRUE(IsOnTop(UITag::HUD));
    StrikeTo(Key::Return, UITag::RaceMode);
    StrikeTo(Key::Escape, UITag::HUD);  // also back
    StrikeTo(Key::Return, UITag::RaceMode);
    StrikeTo(Key::Space, UITag::Match);
    PassUntil([] { return Data().GameMatchRoom != nullptr; });
    MakeSmall({kShort});
    PassUntil([] { return State() == EGameplayState::InProgress; });
    for (const Key key : {Key::Left, Key::Up, Key::Tab, Key::Return}) {
        Strike(key);
        EXPECT_EQ(Focus(), "") << "the keys are for the runner";
    }

    PassUntil([&] { return exits > 0; });
    PassUntil([&] {
        if (!CanTap("guide_veil")) Strike(Key::Escape);
        return CanTap("guide_veil");
    });
    Strike(Key::Space);
    Until([&] { return CanTap("btn_battle"); });
}

TEST_F(ByKeysTest, EnterDoesWhatTheButtonBesideATextDoes) {
    struct Field {
        std::vector<std::string> Taps;  // from the hub
        const char* Input;
        const char* Button;
    };
    const auto expectClick = [&](const Field& field) {
        SCOPED_TRACE(field.Input);
        for (const std::string& tap : field.Taps) Tap(tap);
        Tap(field.Input);
        player->Type("482096");
        int clicks = 0;
        const Varnis::Subscription heard = player->Find(field.Button)->OnClick().Subscribe([&] { ++clicks; });
        Strike(Key::Return);
        EXPECT_EQ(clicks, 1);
    };
    expectClick({{}, "account_input/content", "btn_login"});
    PassUntil([] { return IsOnTop(UITag::CreateCharacter); });
    expectClick({{"btn_boy", "character_avatar_page/btn_confirm"},
                 "name_input/content",
                 "nickname_page/btn_confirm"});
    PassUntil([] { return IsOnTop(UITag::HUD); });
    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::Login); });

    home.GiveRole("Ann");
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        for (Gate::Server::Player* const one : players.All()) one->Role->exp = 10'000'000;  // opens all modes
    });
    LogIn("Ann");
    const Field fields[] = {
        {{"btn_battle", "SearchRoomBtn"}, "roomid", "SearchBtn"},
        {{"btn_social", "leftTab/sortList/1"}, "searchInputTxt", "searchBtn"},
        {{"btn_club"}, "input_club_id/content", "btn_search"},
        {{"character_info", "btn_edit", "tabList/name"},
         "changeNameComp/input/content",
         "changeNameComp/bg/rightButton"},
        {{"btn_setting", "exchangeBtn"}, "keyTxt", "CDkeyComp/okBtn"},
    };
    for (const Field& field : fields) {
        expectClick(field);
        UIManager::Instance().CloseAll(true);
    }
}

// There is no such room, and no such gift.
TEST_F(ByKeysTest, WhoeverIsRefusedTypesOn) {
    home.GiveRole("Ann");
    LogIn("Ann");
    const auto expectToType = [&](const std::string& input, const std::string& button) {
        player->Type("48");
        Tap(button);
        player->Type("20");
        EXPECT_EQ(player->Find(input)->Text(), "4820");
        UIManager::Instance().CloseAll(true);
    };
    Tap("btn_battle");
    Tap("SearchRoomBtn");
    Tap("roomid");
    expectToType("roomid", "SearchBtn");
    Tap("btn_setting");
    Tap("exchangeBtn");
    expectToType("keyTxt", "CDkeyComp/okBtn");
}

TEST_F(ByKeysTest, EscapeLeadsBackFromWhereverSheIs) {
    struct Place {
        const char* Name;
        std::function<void()> GoThere;
        std::function<bool()> IsBack;
    };
    const auto isChatOpen = [&] { return player->Find("chatContent")->Scale().X == 1; };
    const auto shows = [&](const char* node) { return player->Find(node)->IsOnScreen(); };
    const Place places[] = {
        {"the menu of her profile",
         [&] {
             TapTo("character_info", UITag::RoleInfo);
             Tap("btn_edit");
         },
         [&] { return IsOnTop(UITag::RoleInfo) && !shows("closeMenuBtn"); }},
        {"her profile", [] {}, [] { return IsOnTop(UITag::HUD); }},
        {"the other boards of the rankings",
         [&] {
             TapTo("btn_rank", UITag::RankingList);
             Tap("rankTypeBtn");
         },
         [&] { return IsOnTop(UITag::RankingList) && !shows("segmentBtn"); }},
        {"the rankings", [] {}, [] { return IsOnTop(UITag::HUD); }},
        {"the search for a match",
         [&] {
             Tap("btn_battle");
             Tap("RestBtn");
             TapTo("SingleBtn", UITag::Match);
         },
         [] { return IsOnTop(UITag::RaceMode); }},
        {"the phrases of a race",
         [&] {
             Data().GameMode = GameMode::TIMING;
             match.StartSingleGame(kShort, nullptr, MatchState::TimeSingle);
             const auto hub = UIManager::Instance().GetUI(UITag::HUD).Cast<HUDWnd>();
             PassUntil([&] { return hub->showType == HUDType::Gameoperate && CanTap("exitBtn"); });
             // Matches with others have them.
             player->Find("chatBtn")->Parent()->Controller("showChat")->Select(1);
             Tap("chatBtn");
             PassUntil(isChatOpen);
         },
         [&] { return player->Find("chatContent")->Scale().X == 0 && !IsOpen(UITag::GameExit); }},
        {"a race that she runs alone", [] {}, [] { return IsOnTop(UITag::GameExit); }},
        {"the question whether she leaves it", [] {},
         [] { return !IsOpen(UITag::GameExit) && State() == EGameplayState::InProgress; }},
    };
    home.GiveRole("Ann");
    LogIn("Ann");
    for (const Place& place : places) {
        SCOPED_TRACE(place.Name);
        place.GoThere();
        EXPECT_FALSE(place.IsBack());
        Strike(Key::Escape);
        UntilAllIsAnswered();  // a match could be found before the lobby hears that she has left the search
        PassUntil(place.IsBack);
    }
}

}  // namespace
}  // namespace Quen
