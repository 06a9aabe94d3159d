#include "client/modules/GameTeamModule.h"
#include "tests/app/game/Evening.h"
#include "tests/framework/net/wire/ManualClock.h"

namespace Quen {
namespace {

using Gate::Server::LocalServer;

enum class Trouble { ServerIsGone, ConnectionIsCut, Refusal, Silence };
constexpr const char* kTroubles[] = {"ServerIsGone", "ConnectionIsCut", "Refusal", "Silence"};

// A window on the way into the first race: the taps that lead there, the one that needs the server, and where
// that leads.
struct Step {
    UITag Window;
    std::vector<std::string> Taps;
    std::string Tap;
    UITag Next;
};

const Step kSteps[] = {
    {UITag::Login, {}, "startBtn", UITag::CreateCharacter},
    {UITag::CreateCharacter,
     {"startBtn", "btn_boy", "character_avatar_page/btn_confirm", "btn_random"},
     "nickname_page/btn_confirm",
     UITag::HUD},
    {UITag::HUD, {}, "btn_battle", UITag::RaceMode},
    {UITag::RaceMode, {"btn_battle", "RestBtn"}, "SingleBtn", UITag::Match},
    {UITag::Match, {"btn_battle", "RestBtn", "SingleBtn"}, "cancelBtn", UITag::RaceMode},
    {UITag::OrganizeRoom, {"btn_battle", "RestBtn", "GroupBtn"}, "startMatchBtn", UITag::Match},
    {UITag::SearchRoom, {"btn_battle", "SearchRoomBtn"}, "btn_back", UITag::RaceMode},
};

class EveryStepTest : public Evening, public testing::WithParamInterface<std::tuple<Step, Trouble>> {
protected:
    // There are many errors here, and nobody reads from where they came.
    EveryStepTest() { Varnis::Exception::SetStackDepth(0); }

    void Begin(Trouble trouble) {
        home.Server().Change([&](LocalServer::Rules& rules) {
            rules.RefusesConnections = trouble == Trouble::ServerIsGone;
            rules.Faults.NoAnswers = trouble == Trouble::Silence;
            if (trouble == Trouble::Refusal) rules.GateCode = rules.GameCode = 500;
        });
        // Whoever waits for a silent server need not wait in this test.
        if (trouble == Trouble::Silence) GameGlobal::Client()->ConnectTimeOut = 100;
        if (trouble == Trouble::ServerIsGone || trouble == Trouble::ConnectionIsCut) home.Server().Cut();
    }
    void End() {
        home.Server().Change([](LocalServer::Rules& rules) { rules = {}; });
        GameGlobal::Client()->ConnectTimeOut = 15'000;
    }
};

TEST_P(EveryStepTest, HasAWayOn) {
    const auto& [step, trouble] = GetParam();
    const bool isInGame = step.Window != UITag::Login && step.Window != UITag::CreateCharacter;
    if (isInGame) LogIn("Ann");
    for (const std::string& tap : step.Taps) Tap(tap);
    Until([&] { return IsOnTop(step.Window) && CanTap(step.Tap); });

    Begin(trouble);
    TryTap(step.Tap);
    {
        Varnis::ManualClock clock;
        // Something answers, or one is on already.
        for (int i = 0; i < 3; ++i) Frame();
        clock.Advance(30'000);
        Until([&] { return IsOnTop(step.Next) || CanTap("onlyConfBtn") || CanTap(step.Tap); });
    }
    End();
    // With a server that is well again, the way goes on, or begins anew.
    Until([&] {
        if (TryTap("onlyConfBtn")) return false;
        if (IsOnTop(step.Next)) return true;
        if (isInGame && IsOnTop(UITag::Login)) return CanTap("startBtn");
        if (isInGame && IsOnTop(UITag::HUD)) return CanTap("btn_battle");
        TryTap(step.Tap);
        return false;
    });
}

INSTANTIATE_TEST_SUITE_P(Road, EveryStepTest,
                         testing::Combine(testing::ValuesIn(kSteps),
                                          testing::Values(Trouble::ServerIsGone, Trouble::ConnectionIsCut,
                                                          Trouble::Refusal, Trouble::Silence)),
                         [](const auto& info) {
                             return NameOf(std::get<0>(info.param).Window) +
                                    kTroubles[static_cast<int>(std::get<1>(info.param))];
                         });

}  // namespace
}  // namespace Quen
