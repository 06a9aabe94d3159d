#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/engine/view/Camera.h"
#include "platform/lockstep/events/ViewEvents.h"

namespace Play {

// Shows a match in a window, with its sounds: the courses and all that happens on them, seen from behind one
// player. Once he is out, the camera is behind the leader.
class MatchView final {
public:
    // `person` is the user id of the player to follow.
    MatchView(Engine::Application& application, int person);

    void Listen(Lockstep::ViewEvents& events);

    // Call it before each picture. `map` is the name of the present map.
    void Show(Lockstep::Game& game, const std::string& map);

private:
    using Object = Engine::Handle<Engine::GameObject>;

    void BeginRound(Lockstep::Game& game, const std::string& map);
    // The runner whom the camera follows; null when there is none.
    Object FindWatched() const;
    Object Find(Lockstep::EntityRef entity) const;
    void MoveCamera(float seconds);
    void PlaySound(const std::string& clip);

    Engine::Application& application_;
    Fight::FightBaseDebug& fight_;
    const int person_;

    const Object pivot_;  // follows the runner; the camera looks at it from above and behind
    const Engine::Handle<Engine::Camera> camera_;
    const Engine::Handle<Engine::AudioSource> sounds_;

    Object course_;
    std::unique_ptr<Fight::EntityViewUpdater> views_;
    const Simulation::Frame* frame_ = nullptr;
    int round_ = -1;
    bool isNewPlace_ = true;  // the camera has not shown this round yet
    float yaw_ = 0;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Play
