#pragma once

#include <optional>

#include "app/ui/RoleInfoArg.h"
#include "gate/server/Goods.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/game/Evening.h"
#include "tests/framework/net/wire/ManualClock.h"

namespace Quen {

// A button that asks the server. Whatever happens to the answer, the player must be able to go on.
// StepsTest.cpp of an area has a row for each of its buttons.
struct Step {
    UITag Window;
    std::vector<std::string> Taps;  // from the hub to the window; without any, the test opens it
    std::string Tap;
    std::optional<UITag> Next = std::nullopt;  // the window to which the tap leads, if any
    std::string Then = {};                     // or a button that can be tapped afterwards
    const char* Input = nullptr;               // a field that is filled in before the tap
    // The tip that the player sees when the server refuses, if any.
    const char* Reason = "A gear got stuck. Try again?";
    std::string Text = {};  // where no button tells that the tap has led on: a text that shows afterwards
    // Prepares the player and a neighbour on the server, before the player logs in.
    void (*Before)(Gate::Server::Player& neighbour, Gate::Server::Player& her) = nullptr;
};

enum class Trouble { ServerIsGone, ConnectionIsCut, Refusal, Silence };

class EveryStepTest : public Evening, public testing::WithParamInterface<Step> {
protected:
    EveryStepTest() : Evening(WherePaymentsAreMade(), false) {
        // There are many errors in these tests, and nobody reads their stacks.
        Varnis::Exception::SetStackDepth(0);
    }

    static bool IsInGame(UITag window) { return window != UITag::Login && window != UITag::CreateCharacter; }

    static bool IsConnected() {
        const auto& client = GameGlobal::Client();
        return client && client->GameSession().IsConnected();
    }

    // The profile that opens is that of the neighbour.
    Varnis::Ref<IArgs> ArgsFor(UITag window) {
        if (window != UITag::RoleInfo) return nullptr;
        const auto args = Varnis::MakeRef<RoleInfoArg>();
        home.Server().WithPlayers(
            [&](Gate::Server::Players& players) { args->uuid = players.All().front()->Id().Str(); });
        return args;
    }

    void GoTo(const Step& step, const std::string& name) {
        if (IsInGame(step.Window)) {
            // Some buttons need another player.
            home.GiveRole("Neighbour");
            home.GiveRole(name);
            home.Server().WithPlayers([&](Gate::Server::Players& players) {
                for (Gate::Server::Player* const player : players.All()) {
                    player->Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 1000;
                    player->Role->exp = 10'000'000;  // which opens all modes
                }
                if (step.Before) step.Before(*players.All().front(), *players.All().back());
            });
            LogIn(name);
            // Gives enough for each gift, reward and turn that players pay for in windows.
            home.Server().WithPlayers([&](Gate::Server::Players& players) {
                constexpr std::int32_t kCoins = 2, kTrophies = 5, kWeekPoints = 6, kKeys = 8, kTee = 104001;
                for (Gate::Server::Player* const player : players.All())
                    for (const std::int32_t item : {kCoins, kTrophies, kWeekPoints, kKeys, kTee})
                        Gate::Server::Bags::Give(*player, Gate::Server::Goods(item, 1000),
                                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
            });
            if (step.Taps.empty() && step.Window != UITag::HUD)
                UIManager::Instance().OpenUI(step.Window, ArgsFor(step.Window));
        }
        if (!IsInGame(step.Window)) player->Find("account_input/content")->SetText(name);
        for (const std::string& tap : step.Taps) {
            Tap(tap);
            // Some buttons do nothing before the window has all answers.
            if (IsInGame(step.Window)) UntilAllIsAnswered();
        }
        Until([&] { return IsOnTop(step.Window) && CanTap(step.Tap); });
        if (IsInGame(step.Window)) UntilAllIsAnswered();
        if (step.Input) player->Find(step.Input)->SetText("482096");
    }

    bool HasLedOn(const Step& step) {
        if (step.Next) return IsOnTop(*step.Next);
        if (!step.Text.empty()) return Shows(step.Text, Kui::Root::Current());
        return !step.Then.empty() && CanTap(step.Then);
    }

    void Begin(Trouble trouble) {
        home.Server().Change([&](Gate::Server::LobbyServer::Rules& rules) {
            rules.RefusesConnections = trouble == Trouble::ServerIsGone;
            rules.Faults.NoAnswers = trouble == Trouble::Silence;
            if (trouble == Trouble::Refusal) rules.GateCode = rules.GameCode = 500;
        });
        // Shortens the time limit, so that the test need not wait for a silent server.
        if (trouble == Trouble::Silence) GameGlobal::Client()->ConnectTimeOut = 100;
        if (trouble == Trouble::ServerIsGone || trouble == Trouble::ConnectionIsCut) home.Server().Cut();
    }
    void End() {
        home.Server().Change([](Gate::Server::LobbyServer::Rules& rules) { rules = {}; });
        GameGlobal::Client()->ConnectTimeOut = 15'000;
    }

    // Taps a button, and tells whether it has asked the server. A button that is stuck asks nothing.
    bool TapAsks(const std::string& path) {
        bool hasAsked = false;
        const Varnis::Subscription asked =
            GameGlobal::Client()->GameSession().OnRequestStart.Subscribe([&](auto&&...) { hasAsked = true; });
        return TryTap(path) && hasAsked;
    }

    void Try(const Step& step, Trouble trouble, const std::string& name) {
        GoTo(step, name);
        ASSERT_FALSE(HasLedOn(step)) << "before the tap";
        // From now on, time goes on with the frames alone.
        Varnis::ManualClock clock;
        const auto until = [&](auto condition) {
            Varnis::StepUntil(condition, [&] {
                clock.Advance(16);
                Frame();
            });
        };
        Begin(trouble);
        TryTap(step.Tap);
        // The player sees the reason.
        if (trouble == Trouble::Refusal && step.Reason) until([&] { return ShowsTip(step.Reason); });
        // The window has gone on, a question or a reward is shown, or the button works again: after half a
        // minute at the latest.
        for (const int pause : {0, 30'000}) {
            clock.Advance(pause);
            for (int i = 0; i < 3; ++i) Frame();
        }
        until([&] {
            return HasLedOn(step) || CanTap("onlyConfBtn") || CanTap(step.Tap) ||
                   IsOnTop(UITag::CommonReward);
        });
        End();
        // Once the server works again, the player can go on, or start again.
        const auto goesOn = [&] {
            if (TryTap("onlyConfBtn")) return false;
            // The question to which the step leads may lie above the one whether to connect again.
            if (step.Next == UITag::CommonConfirm && HasLedOn(step)) return true;
            // A veil lies over a client that connects again, and no finger is faster.
            if (IsInGame(step.Window) && !IsOnTop(UITag::Login) && !IsConnected()) return false;
            if (HasLedOn(step)) return true;
            if (IsInGame(step.Window) && IsOnTop(UITag::Login)) return CanTap("startBtn");
            if (IsInGame(step.Window) && IsOnTop(UITag::HUD)) return CanTap("btn_battle");
            // Perhaps only the answer was lost, and this is the reward.
            if (!step.Next && IsOnTop(UITag::CommonReward)) return true;
            return TapAsks(step.Tap) && !step.Next;
        };
        try {
            until(goesOn);
        } catch (const Varnis::TimeoutException&) {
            const std::string obstacle = GuidedFinger(*player).WhatIsInTheWay(step.Tap);
            FAIL() << step.Tap
                   << (obstacle.empty() ? " does nothing any more" : " is out of reach: " + obstacle);
        }
    }

    // Logs out, and waits for the next login.
    void BeginAnew() {
        GameGlobal::Instance().LogOut();
        Until([] { return !IsOnTop(UITag::Login); });
        Until([] { return IsOnTop(UITag::Login); });
    }
};

TEST_P(EveryStepTest, HasAWayOn) {
    // Each trouble gets a new player, whose tutorial has not begun.
    constexpr std::pair<Trouble, const char*> kTroubles[] = {{Trouble::ServerIsGone, "Gone"},
                                                             {Trouble::ConnectionIsCut, "Cut"},
                                                             {Trouble::Refusal, "Refused"},
                                                             {Trouble::Silence, "Silent"}};
    for (const auto& [trouble, name] : kTroubles) {
        SCOPED_TRACE(name);
        if (trouble != Trouble::ServerIsGone) BeginAnew();
        Try(GetParam(), trouble, name);
    }
}

// Such as "RaceModeRestBtnSingleBtn".
inline std::string NameOfStep(const testing::TestParamInfo<Step>& info) {
    const auto last = [](const std::string& path) { return path.substr(path.rfind('/') + 1); };
    std::string name = NameOf(info.param.Window);
    if (!info.param.Taps.empty()) name += last(info.param.Taps.back());
    name += last(info.param.Tap);
    std::erase(name, '_');
    return name;
}

}  // namespace Quen
