#pragma once

#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What characters pick up.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemGoods& item, Lockstep::EntityRef entity);
// Goods that are not shown cannot be picked up.
void SetActive(Frame& frame, ItemGoods& item, Lockstep::EntityRef entity, bool state);
// Characters that have finished pick up nothing.
void OnCharacterStay(Frame& frame, ItemGoods& item, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);

// --- Spawners: they show one of their goods at a time, chosen by weight, and the next one a while after it
// was picked up. ItemSystem runs ItemGoodsControl. Nothing runs ItemBlokko. ---

void Init(Frame& frame, ItemGoodsControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemGoodsControl& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemBlokko& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemBlokko& item, Lockstep::EntityRef entity);
// Called when the goods that the spawner shows were picked up.
void OnTriggerEnter3D(const Frame& frame, ItemGoodsControl& item);
void OnTriggerEnter3D(const Frame& frame, ItemBlokko& item);

}  // namespace Simulation::ItemRules
