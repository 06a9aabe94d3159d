#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/animation/BonePose.h"
#include "platform/engine/scene/Scenes.h"
#include "simulation/model/frame/Frame.h"

namespace Battle {

// Templates of all that a round shows.
struct CourseStock {
    // Below it stands an object for each entity of the map that can be seen, named like that. Cells of fruits
    // have "Fruit0" and so on below them.
    Engine::Handle<Engine::GameObject> Course;
    // What comes onto the course during the round, by the name of its ViewLink; null for what has no look.
    std::function<Engine::Handle<Engine::GameObject>(const std::string& name)> Find;
    // Everybody gets one of them, by the number of the user.
    std::vector<Engine::Handle<Engine::GameObject>> Runners;
};

// Shows one round: its course, and the obstacles and runners where the frames have them.
//
//     CourseView view(scenes, stock);
//     view.Take(frame);    // after each tick
//     view.Show(share);    // before each picture: how much of the next tick has passed
//
// A colliding thing can be seen for exactly as long as it stops somebody.
class CourseView {
public:
    CourseView(Engine::Scenes& scenes, CourseStock stock);
    // Takes all that it showed out of the scene.
    ~CourseView();
    CourseView(const CourseView&) = delete;
    CourseView& operator=(const CourseView&) = delete;

    void Take(const Simulation::Frame& frame);
    // Pictures lie between the last two frames, so they are a tick late and never guess.
    void Show(float share);

    // What shows that entity; null when nothing does.
    Engine::Handle<Engine::GameObject> Find(Lockstep::EntityRef entity) const;

private:
    using Object = Engine::Handle<Engine::GameObject>;
    struct View {
        Lockstep::EntityRef Entity;
        Object Shown;
        Engine::Handle<Engine::Animator> Animator;  // of a runner
        Engine::BonePose Before;
        Engine::BonePose Now;
        bool IsPart = false;   // of the course's own objects, which stay
        bool IsSolid = false;  // it stopped people when it came
        bool HasMoved = true;
        int Tick = 0;  // that had it last
    };

    void Begin(View& view, const Simulation::Frame& frame, Lockstep::EntityRef entity);
    Object FindObject(View& view, const Simulation::Frame& frame, Lockstep::EntityRef entity);
    void End(View& view);
    static bool IsVisible(const View& view, const Simulation::Frame& frame);
    static void Animate(Engine::Animator& animator, const Simulation::Role& role,
                        const Engine::BonePose& pose);

    Engine::Scenes& scenes_;
    const CourseStock stock_;
    const Object course_;
    std::vector<View> views_;  // by the index of their entity
};

}  // namespace Battle
