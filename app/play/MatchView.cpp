#include "app/play/MatchView.h"

#include <algorithm>
#include <array>
#include <cmath>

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

constexpr std::array<std::string_view, 8> Outfits = {"Pip",   "Mona", "Kito", "Fenja",
                                                     "Bruno", "Lulu", "Otto", "Zuri"};

// How far a sound of the course carries, in metres.
constexpr float Earshot = 30;
// How quickly the camera follows, and turns towards where its runner looks, as shares of the way in a second.
constexpr float FollowSpeed = 15;
constexpr float TurnSpeed = 0.8f;

}  // namespace

MatchView::MatchView(Engine::Application& application, Battle::BundledStock::Reader read, int person)
    : application_(application),
      stock_(application, std::move(read)),
      person_(person),
      pivot_(application.Scenes().Create("CameraRoot")),
      camera_(application.Scenes().Create("BattleCamera", *pivot_)->AddComponent<Engine::Camera>()),
      music_(camera_->Object().AddComponent<AudioSource>()),
      sounds_(camera_->Object().AddComponent<AudioSource>()) {
    camera_->Object().Transform().SetLocal({0, 4, -5}, Space::Euler({30, 0, 0}), Vector3(1));
    camera_->FieldOfView = 52;
    camera_->IsMain = true;
    camera_->Object().AddComponent<Engine::AudioListener>();
    music_->Group = Sound::Group::Music;
    sounds_->Group = Sound::Group::Effects;
}

void MatchView::Listen(Lockstep::ViewEvents& events) {
    const auto on = [&]<class TEvent>(TEvent*, auto hear) {
        subscriptions_.push_back(events.Of<TEvent>().Subscribe(std::move(hear)));
    };
    const auto onPlayer = [&]<class TEvent>(TEvent* type, const char* clip) {
        on(type, [this, clip](TEvent& event) { PlaySound(clip, event.PlayerRef); });
    };
    onPlayer(static_cast<EventPlayerJump*>(nullptr), "jump");
    onPlayer(static_cast<EventPlayerRush*>(nullptr), "rush");
    onPlayer(static_cast<EventPlayerHitDown*>(nullptr), "hit");
    onPlayer(static_cast<EventPlayerHitUp*>(nullptr), "hit_soft");
    on(static_cast<EventDieEvent*>(nullptr),
       [this](EventDieEvent& event) { PlaySound("splash", event.role.PlayerRef); });
    on(static_cast<EventRebirthEvent*>(nullptr),
       [this](EventRebirthEvent& event) { PlaySound("rebirth", event.playerRef); });
    on(static_cast<EventPlayerSuccess*>(nullptr), [this](EventPlayerSuccess& event) {
        if (event.UUID == person_) PlaySound("passed");
    });
    on(static_cast<EventStateChange*>(nullptr), [this](EventStateChange& event) {
        if (event.state == EGameplayState::InProgress) PlaySound("go");
        if (event.state == EGameplayState::Finished) PlaySound("round_over");
    });
}

void MatchView::Take(const Frame& frame, const std::string& map) {
    frame_ = &frame;
    if (frame.RuntimeConfig().RoundCount != round_) BeginRound(frame, map);
    course_->Take(frame);
}

void MatchView::BeginRound(const Frame& frame, const std::string& map) {
    round_ = frame.RuntimeConfig().RoundCount;
    course_ = nullptr;
    course_ = std::make_unique<Battle::CourseView>(application_.Scenes(), stock_.CourseOf(map, Outfits));
    isNewPlace_ = true;
    music_->Clip = stock_.Clip("race");
    music_->Loops = true;
    music_->Play();
}

void MatchView::Show(float share) {
    if (!course_) return;
    course_->Show(share);
    MoveCamera();
}

MatchView::Object MatchView::FindWatched() const {
    const Role* watched = nullptr;
    const auto isBetter = [&](const Role& role) {
        if (!watched || role.UUID == person_) return true;
        return watched->UUID != person_ && role.task.rank < watched->task.rank;
    };
    for (const auto [entity, role] : frame_->Walk<Role>())
        if (RoleRules::IsActive(*role) && isBetter(*role)) watched = role;
    return watched ? course_->Find(watched->EntityRef) : nullptr;
}

void MatchView::MoveCamera() {
    const Object watched = FindWatched();
    if (!watched) return;
    const auto seconds = static_cast<float>(application_.Loop().FrameSeconds());
    const Engine::Transform& runner = watched->Transform();
    // The shorter way round.
    const float turn = Space::Wrap(runner.Angles().Y - yaw_ + 180) - 180;
    yaw_ = isNewPlace_ ? 0 : Space::Wrap(yaw_ + turn * std::min(seconds * TurnSpeed, 1.0f));
    const Vector3 from = isNewPlace_ ? runner.Position() : pivot_->Transform().Position();
    const Vector3 way = runner.Position() - from;
    pivot_->Transform().SetPosition(from + way * std::min(seconds * FollowSpeed, 1.0f));
    pivot_->Transform().SetAngles({0, yaw_, 0});
    isNewPlace_ = false;
}

void MatchView::PlaySound(const std::string& clip) {
    sounds_->PlayOnce(stock_.Clip(clip));
}

void MatchView::PlaySound(const std::string& clip, int player) {
    if (!course_) return;
    for (const auto [entity, role] : frame_->Walk<Role>()) {
        if (role->PlayerRef != player) continue;
        const Object runner = course_->Find(entity);
        if (!runner) continue;
        auto source = runner->GetComponent<AudioSource>();
        if (!source) {
            source = runner->AddComponent<AudioSource>();
            source->Group = Sound::Group::Effects;
            source->IsPlaced = true;
            source->SilentDistance = Earshot;
        }
        source->PlayOnce(stock_.Clip("level/" + clip));
    }
}

}  // namespace Play
