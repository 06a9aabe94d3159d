#include "app/headless/MatchClient.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/account/EnterGame.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/LoginModule.h"
#include "framework/uikit/player/Player.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Varnis::Task;

namespace {

// The team template for races.
constexpr std::int32_t kRace = 1;
// In seconds. After that, nobody returns to a battle.
constexpr double kLongestReturn = 30;

}  // namespace

MatchClient::MatchClient(Game& game, std::string account) : account_(std::move(account)) {
    game.Start();
    UIManager::Instance();
    client_.Register<&MatchClient::OnExitBattle>(EventConstants::OnExitBattle, this);
    Lockstep::RunCallbacks& battles = Fight::BattleRuns::Instance().Runners().Callbacks();
    battles.GameStarted.Add<&MatchClient::OnGameStarted>(this);
    battles.GameDestroyed.Add<&MatchClient::OnGameDestroyed>(this);
}

void MatchClient::Step(std::chrono::nanoseconds frameTime) {
    const Engine::FrameLoop& loop = Engine::Application::Current().Loop();
    Engine::Application::Current().Loop().Step(frameTime);
    if (loop.RealSeconds() >= answersAt_) AnswerQuestions();
    SeeWhetherItIsOver();
    if (UIManager::Instance().IsOnTop(UITag::Login) && !std::exchange(isLoggingIn_, true))
        static_cast<void>(LogIn());
    if (isAtHome_ && std::exchange(wantsMatch_, false)) static_cast<void>(EnterQueue());
}

// Logs in as the login window does.
Task<> MatchClient::LogIn() {
    const auto client = GameGlobal::Client();
    const auto character = client->CharacterModule;
    client->LoginModule->AccountID = account_;
    const bool isIn =
        co_await client->LoginModule->Connect() && co_await character->C2S_GetCharacterRequest();
    if (isIn && character->CharacterList->Count() == 0)
        co_await character->C2S_CreateCharacterRequest(account_, nullptr);
    if (isIn && character->CharacterList->Count() > 0) {
        UIManager::Instance().CloseUI(UITag::Login);
        co_await EnterGame(*character->CharacterList->Keys().begin());
        isAtHome_ = character->RoleInfo != nullptr;
    }
    isLoggingIn_ = false;
}

Task<> MatchClient::EnterQueue() {
    isOver_ = hasLeft_ = false;
    co_await GameGlobal::Client()->GameMatchModule->StartSingleMatch(kRace);
}

void MatchClient::SeeWhetherItIsOver() {
    if (game_) hasLeft_ = false;
    if (!hasLeft_) secondsOutside_ = 0;
    secondsOutside_ += Engine::Application::Current().Loop().FrameSeconds();
    isOver_ |=
        hasLeft_ && (UIManager::Instance().GetUI(UITag::GameChampion) || secondsOutside_ > kLongestReturn);
}

// Confirms each question that a window asks.
void MatchClient::AnswerQuestions() {
    answersAt_ = Engine::Application::Current().Loop().RealSeconds() + SecondsBetweenAnswers;
    Kui::Player player(Kui::Ref<Kui::Node>(Kui::Root::Current().shared_from_this()).As<Kui::Root>());
    try {
        if (player.WhatIsInTheWay(player.Find("onlyConfBtn")).empty()) player.Tap("onlyConfBtn");
    } catch (const Varnis::InvalidOperationException&) {
        // No window asks anything.
    }
}

void MatchClient::OnGameStarted(Lockstep::Game& game) {
    game_ = &game;
    player_ = {};
    // Subscribed after the listeners that read keys, since the last answer counts.
    steers_ = Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Subscribe(
        [this](Lockstep::InputPoll& poll) { Play(poll); });
}

void MatchClient::Play(Lockstep::InputPoll& poll) {
    poll.Set(player_.Play(static_cast<const Simulation::Frame&>(*poll.Game.PredictedFrame()), poll.Player));
}

const Simulation::Frame* MatchClient::VerifiedFrame() const {
    return game_ ? static_cast<const Simulation::Frame*>(game_->VerifiedFrame()) : nullptr;
}

}  // namespace Quen
