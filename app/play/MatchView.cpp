/*
 * Shows a running match in a window, with a camera that follows one runner and sounds for some
 * events. `Show` is called once per picture: it takes the verified frame, rebuilds the course when
 * the round number has changed, updates the views and then moves the camera. Sounds come
 * separately, from the handlers that `Listen` subscribes.
 */
#include "app/play/MatchView.h"

#include <algorithm>

#include "app/battle/view/FightAudioCtrl.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "framework/core/base/Exceptions.h"
#include "platform/engine/sound/AudioListener.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Play {

using namespace Simulation;
using Engine::AudioSource;
using Engine::Vector3;
namespace Space = Engine::Space;

namespace {

// How quickly the camera follows its runner, and turns to where he looks: the share of the way per second.
constexpr float FollowSpeed = 15;
constexpr float TurnSpeed = 0.8f;

}  // namespace

// `camera_` is built from `pivot_` and `sounds_` from `camera_`, so the class has to declare them
// in this order.
MatchView::MatchView(Engine::Application& application, int person)
    : application_(application),
      fight_(::Fight::FightBase::Creat<::Fight::FightBaseDebug>()),
      person_(person),
      pivot_(application.Scenes().Create("CameraRoot")),
      camera_(application.Scenes().Create("BattleCamera", *pivot_)->AddComponent<Engine::Camera>()),
      sounds_(camera_->Object().AddComponent<AudioSource>()) {
    // The offset is relative to the pivot, which sits at the runner. Turning the pivot therefore
    // swings the camera around him.
    camera_->Object().Transform().SetLocal({0, 4, -5}, Space::Euler({30, 0, 0}), Vector3(1));
    camera_->FieldOfView = 52;
    camera_->IsMain = true;
    camera_->Object().AddComponent<Engine::AudioListener>();
    sounds_->Group = Sound::Group::Effects;
    fight_.Audio().PlayBGM();
}

void MatchView::Listen(Lockstep::ViewEvents& events) {
    // The null pointers passed below only tell the template its event type; they are never read.
    const auto on = [&]<class TEvent>(TEvent*, auto hear) {
        subscriptions_.push_back(events.Of<TEvent>().Subscribe(std::move(hear)));
    };
    on(static_cast<EventPlayerSuccess*>(nullptr), [this](EventPlayerSuccess& event) {
        if (event.UUID == person_) PlaySound("passed");
    });
    on(static_cast<EventStateChange*>(nullptr), [this](EventStateChange& event) {
        if (event.state == EGameplayState::InProgress) PlaySound("go");
        if (event.state == EGameplayState::Finished) PlaySound("round_over");
    });
}

void MatchView::Show(Lockstep::Game& game, const std::string& map) {
    frame_ = static_cast<const Frame*>(game.VerifiedFrame());
    if (frame_->RuntimeConfig().RoundCount != round_) BeginRound(game, map);
    const auto seconds = static_cast<float>(application_.Loop().FrameSeconds());
    // The views go first, so that the camera follows the positions of this picture and not those
    // of the last.
    views_->Update(seconds);
    MoveCamera(seconds);
}

void MatchView::BeginRound(Lockstep::Game& game, const std::string& map) {
    round_ = frame_->RuntimeConfig().RoundCount;
    // The updater was built on the old course, so it has to go before that course is destroyed.
    views_ = nullptr;
    if (course_) course_->Destroy();
    course_ = fight_.Resource().MakeCourse(map);
    if (!course_) throw Varnis::IOException("there is no scene of " + map);
    course_->AddComponent<::Fight::FightEffectCtrl>();
    course_->AddComponent<::Fight::FightAudioCtrl>();
    views_ = std::make_unique<::Fight::EntityViewUpdater>(*course_);
    views_->Observe(&game);
    isNewPlace_ = true;
}

MatchView::Object MatchView::Find(Lockstep::EntityRef entity) const {
    const auto view = views_ ? views_->GetView(entity) : nullptr;
    return view ? Object(view->Object()) : nullptr;
}

MatchView::Object MatchView::FindWatched() const {
    const Role* watched = nullptr;
    // The person wins while active. Otherwise the lowest rank does: of the ranks 3, 1 and 2, the
    // runner with 1 is watched.
    const auto isBetter = [&](const Role& role) {
        if (!watched || role.UUID == person_) return true;
        return watched->UUID != person_ && role.task.rank < watched->task.rank;
    };
    for (const auto [entity, role] : frame_->Walk<Role>())
        if (RoleRules::IsActive(*role) && isBetter(*role)) watched = role;
    return watched ? Find(watched->EntityRef) : nullptr;
}

void MatchView::MoveCamera(float seconds) {
    const Object watched = FindWatched();
    // With nobody to watch, the camera stays put and `isNewPlace_` stays set, so the jump happens
    // at the first sight of a runner.
    if (!watched) return;
    const Engine::Transform& runner = watched->Transform();
    // The shorter way round, in degrees.
    const float turn = Space::Wrap(runner.Angles().Y - yaw_ + 180) - 180;
    // From 10 to 350 degrees the turn is -20, not 340. The share is capped at 1, so a long frame
    // cannot overshoot.
    yaw_ = isNewPlace_ ? 0 : Space::Wrap(yaw_ + turn * std::min(seconds * TurnSpeed, 1.0f));
    // At a new place the way is zero and the pivot lands on the runner at once, instead of gliding
    // over from the old course. Otherwise, a frame of 1/60 s covers a quarter of the way.
    const Vector3 from = isNewPlace_ ? runner.Position() : pivot_->Transform().Position();
    const Vector3 way = runner.Position() - from;
    pivot_->Transform().SetPosition(from + way * std::min(seconds * FollowSpeed, 1.0f));
    pivot_->Transform().SetAngles({0, yaw_, 0});
    isNewPlace_ = false;
}

void MatchView::PlaySound(const std::string& clip) {
    fight_.Resource().LoadAudioClip("", clip, [&](const auto& loaded) { sounds_->PlayOnce(loaded); });
}

}  // namespace Play
