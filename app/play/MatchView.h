#pragma once

#include <memory>
#include <string>

#include "app/battle/BundledStock.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/engine/view/Camera.h"
#include "platform/lockstep/events/ViewEvents.h"

namespace Play {

// What a window shows of a match, and what one hears of it: the courses with all that happens there, from
// behind one player. Once that one is out, from behind whoever leads.
class MatchView final {
public:
    // `person` is the user to follow.
    MatchView(Engine::Application& application, Battle::BundledStock::Reader read, int person);

    void Listen(Lockstep::ViewEvents& events);

    // After each tick, with the name of its map.
    void Take(const Simulation::Frame& frame, const std::string& map);
    // Before each picture: how much of the next tick has passed.
    void Show(float share);

private:
    using Object = Engine::Handle<Engine::GameObject>;

    void BeginRound(const Simulation::Frame& frame, const std::string& map);
    // The runner whom the camera follows; null when there is none.
    Object FindWatched() const;
    void MoveCamera();
    void PlaySound(const std::string& clip);
    // Where that runner is.
    void PlaySound(const std::string& clip, int player);

    Engine::Application& application_;
    Battle::BundledStock stock_;
    const int person_;

    const Object pivot_;  // follows the runner; the camera looks at it from above and behind
    const Engine::Handle<Engine::Camera> camera_;
    const Engine::Handle<Engine::AudioSource> music_;
    const Engine::Handle<Engine::AudioSource> sounds_;

    std::unique_ptr<Battle::CourseView> course_;
    const Simulation::Frame* frame_ = nullptr;
    int round_ = -1;
    bool isNewPlace_ = true;  // the camera has not shown this round yet
    float yaw_ = 0;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Play
