#pragma once

#include <string>
#include <vector>

#include "app/battle/view/ObstacleView.h"
#include "platform/engine/view/SceneText.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// A board that changes its colour when somebody steps on it. One colour marks boards that hold, another one
// boards that drop.
class EntityComponentItemDropBoard final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnTriggerDropGrid(Simulation::EventTriggerDropGrid& event);

    bool isChangeMaterial_ = false;
};

// Ground that takes the colour of dropping boards when somebody has touched it.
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

// A leaf of a door. Of several doors only few open; the others throw players back.
class DoorLeaf final : public ObstacleView {
public:
    DoorLeaf(Engine::GameObject& object, Lockstep::EntityRef entity, const ObstacleShow& show,
             Lockstep::EntityRef door)
        : ObstacleView(object, entity, show), door_(door) {}

    // The door of which `entity` is a leaf; empty for anything else.
    static Lockstep::EntityRef DoorOf(const Simulation::Frame& frame, Lockstep::EntityRef entity);

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnBounce(Simulation::EventBounceEvent& event);

    const Lockstep::EntityRef door_;
    bool isOpen_ = false;
};

// The big screens of a memory game. They count down while players can learn where the fruits are, and then
// show the fruit whose cells hold. Each child of "Screens" is a screen: it has a "Text", and its fruits in
// order below "TypeParent". When the other cells give way, an effect tells the watched player whether his
// cell holds.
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
    float memoryTime_ = -1;  // seconds in which players can learn the places; -1 until it is known
    int shownSeconds_ = -1;  // what is shown now; -1 is nothing
    int shownFruit_ = -1;
    bool haveOpened_ = false;
};

// A cell of the memory game, which shows its fruit now and then. Its children "Fruit0", "Fruit1" and so on
// are all the fruits.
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
