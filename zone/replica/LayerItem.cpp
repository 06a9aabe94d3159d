/*
 * Builds an item from its template and its first message, then counts its time down locally in
 * each frame. Name, alias and force are read from the kept message, while place and direction are
 * copied, since later messages change them.
 */
#include "zone/replica/LayerItem.h"

#include <algorithm>

#include "zone/messages/All.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/MessageHandlers.h"

namespace Varnis::Game3D::Slave::Layer {

LayerItem::LayerItem(const Ref<ItemTemplate>& info, const Ref<SyncItemInfo>& syn, LayerZone& parent,
                     const Ref<AddItemEvent>& add, std::string_view className)
    : LayerZoneEntity(syn->ObjectID, parent, className),
      info_(info),
      syncInfo_(syn),
      eventSender_(add != nullptr ? add->sender : nullptr),
      totalTimeMS_(syn->ItemTotalTimeMS),
      expireTimeMS_(syn->ItemExpireTimeMS) {
    position_ = syn->pos;
    direction_ = syn->direction;
}

std::uint8_t LayerItem::Force() const {
    return syncInfo_->Force;
}

std::string_view LayerItem::Alias() const {
    return syncInfo_->Alias;
}

std::string_view LayerItem::Name() const {
    return syncInfo_->Name;
}

void LayerItem::OnAdded() {
    PlayEffectAt(Position(), info_->DropEffect);
}

void LayerItem::DoEvent(const Ref<ObjectNotify>& e) {
    // Built at the first call, shared by all items and never deleted.
    static const auto& handlers = *new auto(MessageHandlers<LayerItem>()
                                                .On<&LayerItem::DoForceSyncPosEvent>()
                                                .On<&LayerItem::DoForceSyncFaceEvent>());
    handlers.Call(*this, e);
}

void LayerItem::Update() {
    // Stops at 0: with 20 ms left, a frame of 33 ms gives 0, not -13. An item that starts at 0 is
    // not counted down.
    if (expireTimeMS_ > 0) expireTimeMS_ = std::max(0, expireTimeMS_ - Parent().CurrentIntervalMS());
}

}  // namespace Varnis::Game3D::Slave::Layer
