#include "simulation/obstacles/goods/Goods.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemGoods&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemGoods&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemGoodsControl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemGoodsControl&, Lockstep::EntityRef) {}
void ItemRules::OnTriggerEnter3D(Frame&, ItemGoods&, Lockstep::EntityRef, Lockstep::EntityRef) {}

}  // namespace Simulation
