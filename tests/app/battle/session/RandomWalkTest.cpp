#include <set>

#include "app/core/AudioMixerManager.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/screens/hud/HUDWnd.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/InviteModule.h"
#include "framework/core/util/Random.h"
#include "gate/server/GameTeams.h"
#include "gate/server/Matches.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::Info::CLInviteNty;
using Kavra::Data::Info::PlayerNumMode;
using Kavra::Data::Info::PlayerState;
using enum BattlePhase;

// Somebody does anything, wherever he is, and so does his network.
class RandomWalkTest : public BattleEvening {
public:
    // Without figures, time passes faster.
    RandomWalkTest() {
        Fight::FightStatus::Instance().IsShown = false;
        // It is made when it is first shown.
        FloatingTipsManager::Instance().ShowGlobalMask();
        FloatingTipsManager::Instance().HideGlobalMask();
        home.GiveRole("bob");
        With("bob", [&](Player& bob) {
            const auto team = Varnis::MakeRef<Kavra::Data::Info::GameTeam>();
            team->Type = team->GameTeamTemplateId = 1;
            team->MinCount = 1;
            team->MaxCount = 4;
            team->GameMode = GameMode::RANK;
            team->PlayerNumMode = PlayerNumMode::MULTIPLE;
            bob.Lobby().Get<Gate::Server::GameTeams>().Open(team, bob);
            room_ = team->Teamid;
        });
    }

    // ---- What he can do

    struct Deed {
        const char* Name;
        void (RandomWalkTest::*Do)();
    };

    // For the next phase; at home, there is none.
    void Wait() {
        const BattlePhase phase = way.Phase();
        for (int i = phase == Home ? 4 : 60; i > 0 && way.Phase() == phase; --i) Pass();
    }
    void FindOthers() {
        if (way.Phase() != Home || !IsOnTop(UITag::HUD)) return;
        isExpectedBack = false;
        if (random.Next(4) == 0)
            LookForMatch(GameMode::CURLING, 2);
        else
            LookForMatch();
        MakeSmall({kShort, kShort, kShort});
    }
    void RunAlone() { match.StartTimeTrial(kShort); }
    void PlayTheStory() { match.StartStory(102); }
    void BeginAnew() {
        if (way.IsAlone() && match.IsOn()) match.StartAgain();
    }
    void Leave() { GameGlobal::Fire(EventConstants::OnPlayerActiveExit); }
    void LoseTheOthers() {
        if (match.Room.Client) match.Room.Client->Disconnect();
    }
    void LoseTheServer() { home.Server().Cut(); }
    void TapAround() {
        for (const char* const button : {"btn_setting", "btn_battle", "exitBtn", "restartBtn", "acceptBtn",
                                         "fullscreen_bgBackBtn", "closeDialogBtn", "btn_close"})
            if (random.Next(3) == 0) TryTap(button);
    }
    void GetInvited() {
        const auto invitation = Varnis::MakeRef<CLInviteNty>();
        invitation->GameTeamType = invitation->GameTeamTemplateId = 1;
        invitation->GameMode = GameMode::RANK;
        invitation->TeamId = room_;
        invitation->PlayerName = "bob";
        home.Server().Push(invitation);
    }
    void LogOutAndIn() {
        isExpectedBack |= StateOnServer() == PlayerState::Gameing;
        GameGlobal::Instance().LogOut();
        Until([] { return IsOnTop(UITag::Login); });
        LogIn("ann");
    }

    // ---- What has to agree

    static std::set<HUDType> DisplayOf(BattlePhase phase) {
        using enum HUDType;
        switch (phase) {
            case Home:
            case Entering:
            case CutOff:
            case Returning:
                return {Main};
            case Loading:
                return {Main, None};
            case Flight:
                return {GameStart};
            case BestDressed:
                return {HUDType::DressUp};
            // It ends by its own clock, within a frame of the race's beginning.
            case CountDown:
            case Race:
                return {GameCountDown, Gameoperate};
            case Passed:
                return {GameSuccess};
            case BattlePhase::Out:
                return {GameWeedOut};
            case Watching:
                return {GameCountDown, GameWatch};
            case RoundOver:
                return {GameRoundOver};
            case Stands:
                return {GameWeedOutTransition};
        }
        return {};
    }

    void ExpectAgreement() {
        const auto hub = UIManager::Instance().GetUI(UITag::HUD).Cast<HUDWnd>();
        const BattlePhase phase = way.Phase();
        const bool isAtHome = hub->showType == HUDType::Main;
        EXPECT_TRUE(DisplayOf(phase).contains(hub->showType)) << static_cast<int>(hub->showType);
        EXPECT_EQ(SceneManager::Instance().Object().IsActive(), isAtHome);
        EXPECT_EQ(hub->View()->Child("btn_battle")->IsVisible(), isAtHome);

        // Only the way out of a game lies over a race.
        const auto& windows = UIManager::Instance().OpenWindows();
        const auto belongs = [](const auto& wnd) {
            return std::set{UITag::HUD, UITag::GameExit, UITag::MapRandom, UITag::GameTransition,
                            UITag::CommonReward}
                .contains(wnd->Info->Tag);
        };
        if (phase > Loading)
            EXPECT_TRUE(std::ranges::all_of(windows, belongs)) << windows.back()->Info->TagName;

        const auto stick = player->Find("GameOperate/rockingBar");
        const bool steers = phase == CountDown || phase == Race;
        if (stick->IsOnScreen() && stick->Alpha() > 0) EXPECT_TRUE(steers && windows.size() == 1);
        const bool isBroughtBack = phase == CutOff || phase == Returning;
        EXPECT_EQ(player->Find("CommonGlobalMask/words")->IsOnScreen(), isBroughtBack);
        if (isBroughtBack) EXPECT_FALSE(CanTap("btn_setting") || CanTap("btn_battle"));

        if (phase == Home || (phase > Loading && phase <= Race)) WaitForMusic(phase != Home);
        // Of the others he hears nothing any more, and neither do they.
        const bool isWithOthers = phase != Home && !way.IsAlone();
        EXPECT_EQ(match.Room.Client != nullptr, isWithOthers);
        if (!isWithOthers && !isExpectedBack) EXPECT_NE(StateOnServer(), PlayerState::Gameing);
    }

    // It may still load, for which the game's time stands.
    void WaitForMusic(bool isOfRace) {
        const auto source = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[0];
        Varnis::StepUntil([&] { return source->Clip && (source->Clip->Name() == "race") == isOfRace; },
                          [&] { application.Loop().Step(std::chrono::microseconds(1)); });
    }
    PlayerState StateOnServer() {
        PlayerState state{};
        With("ann", [&](Player& ann) { state = Gate::Server::Matches::StateOf(ann); });
        return state;
    }
    template <class F>
    void With(const std::string& name, F action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            for (Player* const one : players.All())
                if (one->Role->name == name) action(*one);
        });
    }

    Varnis::Random random{54};
    // Whoever logs out in a match keeps his place until he looks for another one.
    bool isExpectedBack = false;
    const BattleWay& way = BattleWay::Instance();

private:
    Varnis::Text room_;
};

TEST_F(RandomWalkTest, AllAgreeWhereThePlayerIs) {
    constexpr Deed deeds[] = {
        {"waits", &RandomWalkTest::Wait},
        {"waits", &RandomWalkTest::Wait},
        {"waits", &RandomWalkTest::Wait},
        {"waits", &RandomWalkTest::Wait},
        {"waits", &RandomWalkTest::Wait},
        {"waits", &RandomWalkTest::Wait},
        {"finds others", &RandomWalkTest::FindOthers},
        {"finds others", &RandomWalkTest::FindOthers},
        {"runs alone", &RandomWalkTest::RunAlone},
        {"plays the story", &RandomWalkTest::PlayTheStory},
        {"begins anew", &RandomWalkTest::BeginAnew},
        {"leaves", &RandomWalkTest::Leave},
        {"loses the others", &RandomWalkTest::LoseTheOthers},
        {"loses the server", &RandomWalkTest::LoseTheServer},
        {"taps around", &RandomWalkTest::TapAround},
        {"is invited", &RandomWalkTest::GetInvited},
        {"logs out", &RandomWalkTest::LogOutAndIn},
    };
    std::set<BattlePhase> seen;
    std::string story;
    for (int step = 0; step < 500; ++step) {
        const Deed& deed = deeds[random.Next(static_cast<int>(std::size(deeds)))];
        story += std::string(deed.Name) + ", ";
        SCOPED_TRACE(std::to_string(step) + ": " +
                     story.substr(story.size() - std::min<std::size_t>(story.size(), 200)));
        (this->*deed.Do)();
        // Whoever has lost the server is asked before anything else happens.
        for (int i = 0; i < 3 || GameGlobal::Client()->IsGameDisconnected(); ++i) {
            TryTap("onlyConfBtn");
            Pass();
        }
        seen.insert(way.Phase());
        ExpectAgreement();
        if (HasFailure()) return;
    }
    EXPECT_GE(seen.size(), 9U) << "he has hardly been anywhere";
}

}  // namespace
}  // namespace Quen
