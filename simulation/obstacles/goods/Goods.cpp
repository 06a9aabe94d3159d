#include "simulation/obstacles/goods/Goods.h"

#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;

namespace {

template <class TSpawner>
void CreateGoods(Frame& frame, TSpawner& spawner, EntityRef entity) {
    const auto references = frame.Heap().TryResolve(spawner.goodsRefs);
    const auto entities = IListExtensions::Renew(frame, spawner.entityList);
    spawner.allWeight = 0;
    for (int i = 0; i < IListExtensions::SafeCount(references); ++i) {
        ItemGoodsRef& reference = references[i];
        const EntityRef made = frame.Create(reference.AssetRefEntityPrototype);
        entities.Add(made);
        if (ItemGoods* const goods = frame.TryGet<ItemGoods>(made)) {
            ItemRules::SetActive(frame, *goods, made, false);
            goods->ctrlEntity = entity;
        } else {
            ItemRules::LogFault(frame, entity, "some of its goodsRefs are no goods");
            frame.Destroy(made);
            reference.weight = 0;
        }
        spawner.allWeight += reference.weight;
    }
    spawner.showTime = spawner.cd;
}

template <class TSpawner>
void Show(Frame& frame, const TSpawner& spawner, EntityRef entity) {
    const int chosen = IListExtensions::FindByWeight(
        frame.Heap().TryResolve(spawner.goodsRefs), frame.Random().Next(0, spawner.allWeight),
        [](const ItemGoodsRef& reference) { return reference.weight; });
    if (chosen < 0) return frame.Log(Lockstep::LogLevel::Error, "道具生成器随机index超出范围");
    const auto entities = frame.Heap().Resolve(spawner.entityList);
    for (int i = 0; i < entities.Count(); ++i) {
        ItemGoods* const goods = frame.TryGet<ItemGoods>(entities[i]);
        if (!goods) continue;
        if (i == chosen)
            frame.Get<Lockstep::Transform3D>(entities[i]).Position =
                frame.Get<Lockstep::Transform3D>(entity).Position + spawner.offset;
        ItemRules::SetActive(frame, *goods, entities[i], i == chosen);
    }
}

template <class TSpawner>
void ShowWhenDue(Frame& frame, TSpawner& spawner, EntityRef entity) {
    if (spawner.showTime <= 0 || frame.Global().gameTime <= spawner.showTime) return;
    spawner.showTime = 0;
    Show(frame, spawner, entity);
}

template <class TSpawner>
void ShowLater(const Frame& frame, TSpawner& spawner) {
    spawner.showTime = frame.Global().gameTime + spawner.cd;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemGoods& item, EntityRef entity) {
    SetActive(frame, item, entity, true);
}

void ItemRules::SetActive(Frame& frame, ItemGoods& item, EntityRef entity, bool state) {
    item.active = state;
    if (auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity)) collider->IsDisabled = !state;
}

void ItemRules::OnCharacterStay(Frame& frame, ItemGoods& item, EntityRef character,
                                const Lockstep::Hit3D& hit) {
    // Characters are told of triggers a tick late, and in a pipe in every tick of their way. Only the first
    // character gets the goods, and only once.
    Role& role = frame.Get<Role>(character);
    if (!item.active || RoleRules::Is(role, RoleRules::IsFinished)) return;
    if (auto* const spawner = frame.TryGet<ItemGoodsControl>(item.ctrlEntity))
        OnTriggerEnter3D(frame, *spawner);
    SetActive(frame, item, hit.Entity, false);
    RoleRules::TaskGoodsChange(frame, role, item.id, 1);
    RoleRules::TaskScoreChange(frame, role, item.score);
}

void ItemRules::Init(Frame& frame, ItemGoodsControl& item, EntityRef entity) {
    CreateGoods(frame, item, entity);
}
void ItemRules::Update(Frame& frame, ItemGoodsControl& item, EntityRef entity) {
    ShowWhenDue(frame, item, entity);
}
void ItemRules::OnTriggerEnter3D(const Frame& frame, ItemGoodsControl& item) {
    ShowLater(frame, item);
}

void ItemRules::Init(Frame& frame, ItemBlokko& item, EntityRef entity) {
    CreateGoods(frame, item, entity);
}
void ItemRules::Update(Frame& frame, ItemBlokko& item, EntityRef entity) {
    ShowWhenDue(frame, item, entity);
}
void ItemRules::OnTriggerEnter3D(const Frame& frame, ItemBlokko& item) {
    ShowLater(frame, item);
}

}  // namespace Simulation
