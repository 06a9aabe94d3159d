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
// predicted frames: evenly from tick to tick, at any frame rate.
//
//     EntityViewUpdater views(*object);   // somewhere in the scene of the course
//     views.Observe(&game);
//     views.Update(frameSeconds);         // before each picture
//
// An object is created when its entity is in a verified frame, and destroyed with the entity. It is a child
// of the course: the root object of the scene that has the name of the map. For an entity of the map, it is a
// copy of the course's object with the entity's name. While the game is on another map, nothing is shown.
//
// A solid thing is visible exactly as long as it stops players.
class EntityViewUpdater {
public:
    explicit EntityViewUpdater(Engine::GameObject& home);
    ~EntityViewUpdater() { Clear(); }
    EntityViewUpdater(const EntityViewUpdater&) = delete;
    EntityViewUpdater& operator=(const EntityViewUpdater&) = delete;

    // Shows this game from now on; null for none.
    void Observe(Lockstep::Game* game);
    // Call it once a frame, before anything reads where the objects are.
    void Update(float seconds);

    // The view of an entity; null when the entity is gone or cannot be seen.
    Engine::Handle<EntityView> GetView(Lockstep::EntityRef entity) const;

private:
    using Object = Engine::Handle<Engine::GameObject>;
    struct View {
        Lockstep::EntityRef Entity;
        Engine::Handle<EntityView> Shown;
        ShownPlace Place;
        bool IsAwaited = false;  // its object is still to be loaded
        bool IsRunner = false;
        bool IsSolid = false;  // it stopped players when it was created
        int Tick = 0;          // the last verified tick that had the entity
    };
    // Loaded originals by name. Loads share it, since they may end after this object.
    using Things = std::map<std::string, Object>;

    void OnPassing(const Lockstep::FrameBase& frame, int newest);
    void Clear();
    bool FindCourse(const Simulation::Frame& frame);
    void MeetEntities(const Simulation::Frame& verified);
    void Begin(View& view, const Simulation::Frame& frame, Lockstep::EntityRef entity);
    Object MakeObject(View& view, const Simulation::Frame& frame);
    Object CopyOf(const Engine::GameObject& original);
    // Null until the original is loaded.
    Object FindThing(const std::string& name);
    void TakePlaces(const Simulation::Frame& frame);
    static bool IsHere(const View& view, const Lockstep::FrameBase& frame);
    static bool IsVisible(const View& view, const Simulation::Frame& frame);

    Engine::GameObject& home_;
    Lockstep::Game* game_ = nullptr;
    Varnis::Subscription passing_;
    Object course_;
    std::vector<View> views_;          // by the index of their entity
    std::vector<std::size_t> moving_;  // indices in views_ of what moves
    std::shared_ptr<Things> things_ = std::make_shared<Things>();
    bool hasNews_ = false;  // frames have changed since the last picture
    int verified_ = -1;     // the ticks that are shown; -1 for none
    int predicted_ = -1;
    float shownShare_ = 1;  // how far the last picture was on the way to the predicted tick, from 0 to 1
};

}  // namespace Fight
