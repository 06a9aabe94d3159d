#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/view/EntityView.h"
#include "app/battle/view/ShownPlace.h"
#include "base/events/Event.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Gives an object to each entity of a battle that can be seen, and moves it as its entity does in the
// predicted frames: evenly from tick to tick, however many pictures there are.
//
//     EntityViewUpdater views(*object);   // somewhere in the scene of the course
//     views.Observe(&game);
//     views.Update(frameSeconds);         // before each picture
//
// An object comes once its entity is in a verified frame, and goes with it. It stands below the course: the
// root of the scene that is named like the map. While the game is on another map, nothing is shown. What the
// map brings along is a copy of what stands there under the entity's name.
//
// A colliding thing can be seen for exactly as long as it stops somebody.
class EntityViewUpdater {
public:
    explicit EntityViewUpdater(Engine::GameObject& home);
    ~EntityViewUpdater() { Clear(); }
    EntityViewUpdater(const EntityViewUpdater&) = delete;
    EntityViewUpdater& operator=(const EntityViewUpdater&) = delete;

    // Another game can take its place at any time; null for none.
    void Observe(Lockstep::Game* game);
    // Once in each frame, before anybody looks where things are.
    void Update(float seconds);

    // Null for what is not there, or cannot be seen.
    Engine::Handle<EntityView> GetView(Lockstep::EntityRef entity) const;

private:
    using Object = Engine::Handle<Engine::GameObject>;
    struct View {
        Lockstep::EntityRef Entity;
        Engine::Handle<EntityView> Shown;
        ShownPlace Place;
        bool IsAwaited = false;  // its object is still to be loaded
        bool IsRunner = false;
        bool IsSolid = false;  // it stopped people when it came
        int Tick = 0;          // the last verified one that had it
    };
    // What was loaded, by name. Loads may end when the views are gone.
    using Things = std::map<std::string, Object>;

    void OnPassing(const Lockstep::FrameBase& frame, int newest);
    void Clear();
    bool FindCourse(const Simulation::Frame& frame);
    void MeetEntities(const Simulation::Frame& verified);
    void Begin(View& view, const Simulation::Frame& frame, Lockstep::EntityRef entity);
    Object MakeObject(View& view, const Simulation::Frame& frame);
    Object CopyOf(const Engine::GameObject& original);
    // Null as long as it is not loaded.
    Object FindThing(const std::string& name);
    void TakePlaces(const Simulation::Frame& frame);
    static bool IsHere(const View& view, const Lockstep::FrameBase& frame);
    static bool IsVisible(const View& view, const Simulation::Frame& frame);

    Engine::GameObject& home_;
    Lockstep::Game* game_ = nullptr;
    Varnis::Subscription passing_;
    Object course_;
    std::vector<View> views_;          // by the index of their entity
    std::vector<std::size_t> moving_;  // those that do
    std::shared_ptr<Things> things_ = std::make_shared<Things>();
    bool hasNews_ = false;  // frames have changed since the last picture
    int verified_ = -1;     // ticks that are shown
    int predicted_ = -1;
    float shownShare_ = 1;  // how far the last picture was on the way to that one
};

}  // namespace Fight
