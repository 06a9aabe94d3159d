#pragma once

#include <string>
#include <vector>

#include "app/battle/view/ObstacleView.h"
#include "platform/engine/view/SceneText.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Gets another colour once somebody has stepped on it, and keeps it: one for those that hold, and one for
// those that are about to drop.
class EntityComponentItemDropBoard final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnTriggerDropGrid(Simulation::EventTriggerDropGrid& event);

    bool isChangeMaterial_ = false;
};

// Gets the colour of what is about to go once somebody has touched it.
class ItemColliderMaterial final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;
};

// Ground that comes and goes by a script. It lights up a second before it goes.
class FadingGround final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;

    bool isLit_ = false;
};

// A leaf of one of several doors, of which few open. The others throw back whoever runs into them.
class DoorLeaf final : public ObstacleView {
public:
    DoorLeaf(Engine::GameObject& object, Lockstep::EntityRef entity, const ObstacleShow& show,
             Lockstep::EntityRef door)
        : ObstacleView(object, entity, show), door_(door) {}

    // The door to which an entity belongs; none for all else.
    static Lockstep::EntityRef DoorOf(const Simulation::Frame& frame, Lockstep::EntityRef entity);

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnBounce(Simulation::EventBounceEvent& event);

    const Lockstep::EntityRef door_;
    bool isOpen_ = false;
};

// The big screens of a memory game: they count the time in which one can still learn where the fruits are,
// and then show the one that holds. Each child of "Screens" is one, with a "Text", and its fruits in their
// order below "TypeParent". Once cells give way, the player hears whether his own one holds.
class EntityComponentItemMatchControl final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    struct Screen {
        Engine::Handle<Engine::SceneText> Text;
        Engine::Handle<Engine::GameObject> Types;
    };

    void OnStart() override;
    void OnUpdate() override;
    void ShowText(int seconds);
    void ShowFruit(int fruit);
    void TellResult();

    std::vector<Screen> screens_;
    float memoryTime_ = -1;  // seconds; not known yet
    int shownSeconds_ = -1;  // what is shown now; -1 is nothing
    int shownFruit_ = -1;
    bool haveOpened_ = false;
};

// A cell with a fruit that it shows now and then. Below it are "Fruit0" and so on.
class EntityComponentItemMatchGrid final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;
    static constexpr bool HidesItself = true;

private:
    void OnCreated() override { ShowIndex(false); }
    void OnUpdate() override;
    void ShowIndex(bool show);
    void ShowSolid(bool isSolid);

    bool isShowGrid_ = true;
    bool isShow_ = false;
    int curShowId_ = -1;
};

}  // namespace Fight
