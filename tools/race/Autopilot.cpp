/*
 * Answers the game's requests for input with the moves of a computed player, until the first key
 * of the keyboard arrives. From then on it sets nothing, and it does not take over again, since
 * isTouched_ is never reset.
 */
#include "tools/race/Autopilot.h"

#include <algorithm>
#include <variant>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "platform/engine/Application.h"

namespace Race {

using Engine::Application;
using Fight::BattleRuns;
using Fight::FightBase;

Autopilot::Autopilot()
    : keys_(Application::Current().Loop().On(Engine::Phase::Update, [this] {
          isTouched_ |=
              std::ranges::any_of(Application::Current().Input().Arrived(), [](const Window::Event& event) {
                  const auto* const change = std::get_if<Window::KeyChange>(&event);
                  // Buttons of the mouse do not count, so one can turn the camera while the
                  // autopilot runs.
                  return change && Window::IsOfKeyboard(change->key);
              });
      })) {
    BattleRuns::Instance().Runners().Callbacks().PollInput.Add<&Autopilot::PollInput>(this);
}

void Autopilot::PollInput(Lockstep::InputPoll& poll) {
    const Lockstep::Game* const game = FightBase::Game();
    if (!isTouched_ && game)
        poll.Set(player_.Play(static_cast<const Simulation::Frame&>(*game->VerifiedFrame()), poll.Player));
}

}  // namespace Race
