#include <numeric>
#include <set>

#include "app/core/AudioMixerManager.h"
#include "app/core/UITag.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/screens/hud/HUDWnd.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/InviteModule.h"
#include "framework/core/util/Random.h"
#include "gate/server/GameTeams.h"
#include "gate/server/Matches.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::Info::CLInviteNty;
using Kavra::Data::Info::PlayerNumMode;
using Kavra::Data::Info::PlayerState;
using enum BattlePhase;

// A player does random things, in any phase, and the connection fails at random as well.
class RandomWalkTest : public BattleEvening {
public:
    // Without figures, time passes faster.
    RandomWalkTest() {
        Fight::FightStatus::Instance().IsShown = false;
        // The mask is made when it is first shown.
        FloatingTipsManager::Instance().ShowGlobalMask();
        FloatingTipsManager::Instance().HideGlobalMask();
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.PredictedFrame());
            if (runs_) poll.Set(runner_.Play(frame, poll.Player));
        });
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
        int Weight;
    };
    // Mostly the player goes on, or he would never see the end of a round.
    const Deed& Choose() {
        static constexpr Deed deeds[] = {
            {"goes on", &RandomWalkTest::GoOn, 40},
            {"finds others", &RandomWalkTest::FindOthers, 1},
            {"runs alone", &RandomWalkTest::RunAlone, 1},
            {"plays the story", &RandomWalkTest::PlayTheStory, 1},
            {"begins anew", &RandomWalkTest::BeginAnew, 1},
            {"leaves", &RandomWalkTest::Leave, 1},
            {"loses the others", &RandomWalkTest::LoseTheOthers, 3},
            {"loses the server", &RandomWalkTest::LoseTheServer, 2},
            {"taps around", &RandomWalkTest::TapAround, 2},
            {"is invited", &RandomWalkTest::GetInvited, 2},
            {"logs out", &RandomWalkTest::LogOutAndIn, 1},
        };
        int left = random.Next(std::accumulate(std::begin(deeds), std::end(deeds), 0,
                                               [](int sum, const Deed& deed) { return sum + deed.Weight; }));
        return *std::ranges::find_if(deeds, [&](const Deed& deed) { return (left -= deed.Weight) < 0; });
    }

    // Waits for the next phase, if it comes soon.
    void GoOn() {
        const BattlePhase phase = way.Phase();
        if (phase == Home) return FindOthers();
        for (int i = 60; i > 0 && way.Phase() == phase; --i) Pass();
        // Whatever was before, each game begins at its beginning.
        if (phase == Loading && way.IsAlone()) EXPECT_EQ(way.Phase(), Flight) << NameOf(way.Phase());
    }
    // Begins a match, from any phase.
    void FindOthers() {
        if (way.Phase() == Home) UIManager::Instance().CloseAll(true);
        runs_ = random.Next(2) == 0;
        // A player has only a few matches on the ice a day.
        if (random.Next(4) == 0 && ++onIce_ <= 3)
            LookForMatch(GameMode::CURLING, 2);
        else
            LookForMatch();
        MakeSmall({kShort, kShort, kShort});
        PassUntil([&] { return way.Phase() == Entering; });
    }
    // Whoever is alone passes only when he arrives.
    void RunAlone() {
        constexpr std::int32_t promenade = 1003;
        runs_ = true;
        runner_ = {};
        match.StartTimeTrial(promenade);
    }
    void PlayTheStory() { match.StartStory(102); }
    void BeginAnew() {
        if (way.IsAlone() && match.IsOn()) match.StartAgain();
    }
    void Leave() { GameGlobal::Fire(EventConstants::OnPlayerActiveExit); }
    void LoseTheOthers() {
        if (match.Room.Client) match.Room.Client->Disconnect();
    }
    void LoseTheServer() {
        bool isBack = false;
        ClientFollower client;
        client.Register(EventConstants::OnReconnectSuccess, [&] { isBack = true; });
        home.Server().Cut();
        PassUntil([&] {
            TryTap("onlyConfBtn");
            return isBack;
        });
    }
    void TapAround() {
        for (const char* const button : {"btn_setting", "btn_battle", "exitBtn", "restartBtn", "acceptBtn",
                                         "fullscreen_bgBackBtn", "closeDialogBtn", "btn_close"})
            if (random.Next(3) == 0) TryTap(button);
        Frame();  // which shows what the last tap has changed
    }
    void GetInvited() {
        const auto invitation = Varnis::MakeRef<CLInviteNty>();
        invitation->GameTeamType = invitation->GameTeamTemplateId = 1;
        invitation->GameMode = GameMode::RANK;
        invitation->TeamId = room_;
        // After a no, the next one would stay away.
        invitation->PlayerName = "bob" + std::to_string(++invitations_);
        home.Server().Push(invitation);
    }
    void LogOutAndIn() {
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
            case Chosen:
                return {Main, None};
            case Flight:
                return {GameStart};
            case BestDressed:
                return {HUDType::DressUp};
            // The count-down ends by its own clock, within a frame of the race's beginning.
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
        if (phase > Chosen)
            EXPECT_TRUE(std::ranges::all_of(windows, belongs)) << windows.back()->Info->TagName;

        const auto stick = player->Find("GameOperate/rockingBar");
        const bool steers = phase == CountDown || phase == Race;
        if (stick->IsOnScreen() && stick->Alpha() > 0) EXPECT_TRUE(steers && windows.size() == 1);
        const bool isBroughtBack = phase == CutOff || phase == Returning;
        EXPECT_EQ(player->Find("CommonGlobalMask/words")->IsOnScreen(), isBroughtBack);
        if (isBroughtBack) EXPECT_FALSE(CanTap("btn_setting") || CanTap("btn_battle"));

        if (phase == Home || (phase > Chosen && phase <= Race)) ExpectMusic(phase != Home);
        // At home and alone, the client has no room, and the server knows that the player is free.
        const bool isWithOthers = phase != Home && !way.IsAlone();
        EXPECT_EQ(match.Room.Client != nullptr, isWithOthers);
        // In later rounds the player may be out.
        const bool races = way.Round() == 0 && way.IsIn({Flight, BestDressed, CountDown, Race});
        if (!isWithOthers || races)
            Soon("the server knows it",
                 [&] { return (StateOnServer() == PlayerState::Gameing) == isWithOthers; });
    }
    void ExpectMusic(bool isOfRace) {
        const auto source = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[0];
        Soon("its music plays", [&] {
            const std::string name = source->Clip ? source->Clip->Name() : "";
            return !name.empty() && (name == "race" || name == "showdown") == isOfRace;
        });
    }
    // Waits for what loads, or is on its way to the server. The game's time stands still meanwhile.
    template <class Condition>
    void Soon(const char* what, Condition condition) {
        SCOPED_TRACE(what);
        int steps = 0;
        Varnis::StepUntil([&] { return condition() || ++steps > 20'000; },
                          [&] { application.Loop().Step(std::chrono::microseconds(1)); });
        EXPECT_TRUE(condition());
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

    // Another --gtest_random_seed leads him other ways.
    const std::uint64_t seed = 54 + static_cast<std::uint64_t>(GTEST_FLAG_GET(random_seed));
    Varnis::Random random{seed};
    const BattleWay& way = BattleWay::Instance();

private:
    Varnis::Text room_;
    int invitations_ = 0;
    bool runs_ = false;  // or stands still
    int onIce_ = 0;
    Simulation::CoursePlayer runner_;
};

TEST_F(RandomWalkTest, AllAgreeWhereThePlayerIs) {
    std::set<BattlePhase> seen;
    std::string story;
    for (int step = 0; step < 500 && !HasFailure(); ++step) {
        const Deed& deed = Choose();
        story = story.substr(story.size() - std::min<std::size_t>(story.size(), 200)) + deed.Name + ", ";
        SCOPED_TRACE("seed " + std::to_string(seed) + ", step " + std::to_string(step) + ", from \"" +
                     NameOf(way.Phase()) + "\": " + story);
        try {
            (this->*deed.Do)();
            SCOPED_TRACE(std::string("now in \"") + NameOf(way.Phase()) + "\"");
            seen.insert(way.Phase());
            ExpectAgreement();
        } catch (const std::exception& error) {
            ADD_FAILURE() << error.what() << ", now in \"" << NameOf(way.Phase()) << "\"";
        }
    }
    if (HasFailure()) return;
    for (const BattleWay::Arrows& arrows : BattleWay::Ways())
        EXPECT_TRUE(seen.contains(arrows.From)) << "he has never been in \"" << NameOf(arrows.From) << "\"";
}

}  // namespace
}  // namespace Quen
