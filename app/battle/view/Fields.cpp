/*
 * Turns the state of obstacles in the simulation into colours, effects and visible children. The
 * components write nothing back: they read their state with Find or from the predicted frame, or
 * hear an event, and compare it with a flag of what they show now. They act on a difference only,
 * so an effect plays once for a change and not in each frame. Where Paint is used, its result
 * decides whether the change counts as done, so an object without an active mesh gets another
 * chance.
 */
#include "app/battle/view/Fields.h"

#include <algorithm>
#include <cmath>

#include "app/battle/view/FightController.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/ActionScripts.schema.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using namespace Simulation;

// ---- Boards that drop

namespace {

// Boards that drop are coral, boards that hold are green.
constexpr Engine::Vector4 Drops(1, 0.42f, 0.5f, 1), Holds(0.45f, 1, 0.8f, 1);

// False when the object has no active mesh.
bool Paint(const Engine::GameObject& object, const Engine::Vector4& tint) {
    const auto board = object.FindComponent<Engine::MeshRenderer>();
    if (!board) return false;
    for (const auto& material : board->Materials()) material->SetVector(Engine::Material::MainColour, tint);
    return true;
}

}  // namespace

void EntityComponentItemDropBoard::OnCreated() {
    // A player who returns to the match finds boards that others have tried.
    const ItemDropBoard* const board = Find<ItemDropBoard>();
    const auto* const body = Find<Lockstep::Body3D>();
    // A kinematic body has not been let go, so the board holds; any other body means that it
    // drops. If Paint fails here, the flag stays false and a later event can still colour the
    // board.
    if (board && body && board->hasEnter)
        isChangeMaterial_ = Paint(Object(), body->IsKinematic ? Holds : Drops);
    Listen<&EntityComponentItemDropBoard::OnTriggerDropGrid, EventTriggerDropGrid>(*this);
}

void EntityComponentItemDropBoard::OnTriggerDropGrid(EventTriggerDropGrid& event) {
    // The first colour stays: once the board is painted, later steps on it change nothing and play
    // no effect.
    if (!IsMe(event.entity) || isChangeMaterial_) return;
    isChangeMaterial_ = Paint(Object(), event.isDrop ? Drops : Holds);
    // A board that holds is painted without an effect, and so is one whose mesh could not be
    // painted.
    if (!isChangeMaterial_ || !event.isDrop) return;
    PlayEffect(Show().Effect, Object().Transform().Position());
}

void ItemColliderMaterial::OnUpdate() {
    const ItemColliderState* const state = Find<ItemColliderState>();
    // Painting comes last in the condition, so the component turns itself off only after it has
    // succeeded. Until then it tries again in each update.
    if (state && state->triggerEnterCount >= 1 && Paint(Object(), Drops)) SetEnabled(false);
}

// ---- Doors

Lockstep::EntityRef DoorLeaf::DoorOf(const Frame& frame, Lockstep::EntityRef entity) {
    // Searches the leaf lists of the doors one after another, so the cost grows with doors times
    // leaves. A door without a group, or whose list can't be resolved, is skipped.
    for (const auto [door, item] : frame.Walk<ItemSentroDoor>()) {
        const EntityGroup* const group = frame.TryGet<EntityGroup>(door);
        if (!group) continue;
        const auto leaves = frame.Heap().TryResolve(group->entityList);
        if (leaves && std::ranges::find(leaves, entity) != leaves.end()) return door;
    }
    return {};
}

void DoorLeaf::OnCreated() {
    Listen<&DoorLeaf::OnBounce, EventBounceEvent>(*this);
}

void DoorLeaf::OnBounce(EventBounceEvent& event) {
    if (IsMe(event.entity)) PlayEffect(Show().Touched, ToVector(event.contactPoint));
}

void DoorLeaf::OnUpdate() {
    const Frame* const frame = FightBase::PredictedFrame();
    const ItemSentroDoor* const door = frame ? frame->TryGet<ItemSentroDoor>(door_) : nullptr;
    // A destroyTimePoint of 0 means that the door has not been opened yet. Leaves of a false door
    // never get past this line, so they only answer bounces.
    if (isOpen_ || !door || !door->isTrueDoor || door->destroyTimePoint == 0) return;
    isOpen_ = true;
    PlayEffect(Show().Ends, Object().Transform().Position());
}

// ---- Ground that comes and goes

namespace {

constexpr Lockstep::Fixed Warning = 1;  // seconds

// Whether the next step of the script takes the ground away, and within a second.
bool GoesSoon(const Frame& frame, const ActionCtrlComponent& script) {
    const auto* const control = script.type.TryGet<ActionCtrl_TimeDelay>();
    if (!control || !control->isAwake) return false;
    const auto steps = frame.Heap().TryResolve(control->sequence);
    // After its last step the index of a script may lie behind the sequence, and then nothing is
    // left that could take the ground away.
    if (!steps || control->index >= steps.Count()) return false;
    const TimeDelayOne& next = steps[control->index];
    const auto actions = frame.Heap().TryResolve(next.actions);
    // The difference is the time left. With time 3 and _time 2.4 it is 0.6, which is below
    // Warning; with _time 2 it is exactly 1, which is still too early.
    return actions && next.time - next._time < Warning &&
           std::any_of(actions.begin(), actions.end(), [](const ActionType& action) {
               // Only a step that turns a collider off counts. One that turns it on brings the
               // ground back and needs no warning.
               const auto* const collider = action.TryGet<Action_Physic_Collider>();
               return collider && collider->isEnable == ActionBool::False;
           });
}

}  // namespace

void FadingGround::OnUpdate() {
    constexpr Engine::Vector4 lit(2.2f, 1.7f, 1.1f, 1), plain(1, 1, 1, 1);
    const Frame* const frame = FightBase::PredictedFrame();
    const ActionCtrlComponent* const script = Find<ActionCtrlComponent>();
    const bool isLit = frame && script && GoesSoon(*frame, *script);
    // Without a frame or a script isLit is false, so ground that was lit becomes plain again.
    // isLit_ follows only when Paint has worked.
    if (isLit != isLit_ && Paint(Object(), isLit ? lit : plain)) isLit_ = isLit;
}

// ---- The screens of a memory game

namespace {

// Whether the cells with other fruits have given way in this round.
bool HasOpened(const Frame& frame) {
    // A dropTime of 0 marks a cell that is not going to fall. With a dropTime of 12 the cell has
    // opened from just after 12, not at 12 itself.
    for (const auto [entity, cell] : frame.Walk<ItemMatchGrid>())
        if (cell->dropTime != 0 && cell->dropTime < frame.Global().gameTime) return true;
    return false;
}

}  // namespace

void EntityComponentItemMatchControl::OnStart() {
    const Engine::GameObject* const all = Object().Transform().Find("Screens");
    if (!all) return;
    for (const Engine::GameObject* const screen : all->Transform().Children()) {
        const Engine::GameObject* const text = screen->Transform().Find("Text");
        Engine::GameObject* const types = screen->Transform().Find("TypeParent");
        if (!text || !types) continue;
        // Must agree with the initial shownFruit_ of -1: ShowFruit returns early when nothing is
        // shown and nothing is asked for, so it would not hide fruits that start out active.
        types->SetActive(false);
        screens_.push_back({text->GetComponent<Engine::SceneText>(), *types});
    }
}

void EntityComponentItemMatchControl::OnUpdate() {
    const ItemMatchControl* const control = Find<ItemMatchControl>();
    if (!control) return;
    // Worked out once, in the first update that finds the control. With 2 passes, 3 cells at a
    // time, 1.5 seconds for each group and an interval of 4, it is 4 * 1 + 2 * 6 * 1.5 = 22
    // seconds, as 16 cells need 6 groups. The lower limit of 1 keeps the division from being by
    // zero.
    if (memoryTime_ < 0) {
        constexpr float cells = 16;
        const auto passes = static_cast<float>(control->allShowCount.ToInt());
        const auto group = static_cast<float>(std::max(control->showGridCount.ToInt(), 1));
        memoryTime_ = control->allShowInterval.ToFloat() * (passes - 1) +
                      passes * std::ceil(cells / group) * control->showGridTime.ToFloat();
    }
    const Frame& frame = *FightBase::PredictedFrame();
    // Before the first round there is nothing to show, and after the race nothing changes.
    if (control->startRoundTime == 0 || frame.Global().State != EGameplayState::InProgress) return;
    // Seconds since players can no longer learn the places of the fruits; less than 0 before.
    const float since = frame.Global().gameTime.ToFloat() - control->startRoundTime.ToFloat() - memoryTime_;
    // With a start at 10, a memory time of 22 and a delay of 1, the text shows 2 at time 30, is
    // empty from 32 on, and the fruit comes at 33.
    const float shown = since - control->showBigScreenDelay.ToFloat();
    const bool haveOpened = HasOpened(frame);
    // The cast cuts off the fraction, so 2.9 seconds left read as 2 and the last second reads as
    // 0.
    ShowText(since < 0 ? static_cast<int>(-since) : -1);
    ShowFruit(shown >= 0 && !haveOpened ? control->randomFruitId : -1);
    // The new value is stored on both changes, but the result is told only when cells open.
    // HasOpened must turn false again before the next round can tell its own.
    if (std::exchange(haveOpened_, haveOpened) != haveOpened && haveOpened) TellResult();
}

void EntityComponentItemMatchControl::TellResult() {
    const FightController* const course = FightBase::FightCtrl();
    const Role* const player = course ? course->LocalRole() : nullptr;
    if (!player || !RoleRules::Is(*player, RoleRules::IsEnable)) return;
    const auto* const cell = FightBase::PredictedFrame()->TryGet<ItemMatchGrid>(player->ground.entityRef);
    // A player who stands on no cell at all, for example in the air, gets the same effect as one
    // on a cell that drops.
    PlayEffect(cell && cell->dropTime == 0 ? Show().Effect : Show().Ends, ToVector(player->lastPosition));
}

void EntityComponentItemMatchControl::ShowText(int seconds) {
    if (seconds == std::exchange(shownSeconds_, seconds)) return;
    for (const Screen& screen : screens_)
        if (screen.Text) screen.Text->SetText(seconds < 0 ? std::string() : std::to_string(seconds));
}

void EntityComponentItemMatchControl::ShowFruit(int fruit) {
    // Only the change between nothing and a fruit counts. Another fruit is taken up only after a
    // call with a negative number, which OnUpdate makes while the next countdown runs.
    if ((fruit < 0) == (shownFruit_ < 0)) return;
    shownFruit_ = fruit;
    for (const Screen& screen : screens_) {
        if (!screen.Types) continue;
        const auto& types = screen.Types->Transform().Children();
        for (std::size_t i = 0; i < types.size(); ++i) types[i]->SetActive(static_cast<int>(i) == fruit);
        screen.Types->SetActive(fruit >= 0);
    }
}

// ---- Its cells

void EntityComponentItemMatchGrid::OnUpdate() {
    const Frame* const frame = FightBase::PredictedFrame();
    const ItemMatchGrid* const grid = Find<ItemMatchGrid>();
    const auto* const collider = Find<Lockstep::Collider3D>();
    const ItemMatchControl* const control = frame ? frame->TryGetSingleton<ItemMatchControl>() : nullptr;
    if (!grid || !collider || !control) return;
    const auto times = frame->Heap().TryResolve(grid->showGridFruitTime);
    if (!times) return;
    curShowId_ = grid->showId;
    const Lockstep::Fixed now = frame->Global().gameTime;
    // Both ends are open: with a start at 5 and a showGridTime of 2, the fruit is seen after 5 and
    // before 7. curShowId_ is set above because ShowIndex builds the name from it.
    const bool show = std::ranges::any_of(
        times, [&](Lockstep::Fixed time) { return time < now && now < time + control->showGridTime; });
    if (show != isShow_) ShowIndex(show);
    // A trigger lets players through, so the cell counts as solid when IsTrigger is false. The two
    // values being equal therefore means that the picture is out of date.
    if (collider->IsTrigger == isShowGrid_) ShowSolid(!collider->IsTrigger);
}

void EntityComponentItemMatchGrid::ShowIndex(bool show) {
    isShow_ = show;
    const std::string shown = "Fruit" + std::to_string(curShowId_);
    // Compares the whole name, so that Fruit1 does not also turn on Fruit12. Children with other
    // names are left as they are.
    for (Engine::GameObject* const fruit : Object().Transform().Children())
        if (fruit->Name().starts_with("Fruit")) fruit->SetActive(show && fruit->Name() == shown);
}

void EntityComponentItemMatchGrid::ShowSolid(bool isSolid) {
    isShowGrid_ = isSolid;
    SetShown(Object(), isSolid);
    PlayEffect(isSolid ? Show().Effect : Show().Ends, Object().Transform().Position());
}

}  // namespace Fight
