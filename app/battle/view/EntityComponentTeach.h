#pragma once

#include "app/battle/runtime/TeachBase.h"
#include "app/battle/view/FightEffect.h"

namespace Fight {

// Locks the controls that a tutorial takes from the player, and shows where to go: by a marker at the place,
// and a line at the player's feet that points there.
class EntityComponentTeach final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

private:
    void OnCreated() override;
    void OnUpdate() override;

    void OnTeachChanged(const TeachChangeData& change);
    void Show_EnterArea(bool isShown, int area);
    void ShowMarkers();
    void PointAtTarget(const Engine::Vector3& from);

    // Both are null on a client that shows nothing, and until they are loaded.
    Engine::Handle<FightEffect> enterArea_TargetEffect_;
    Engine::Handle<FightEffect> enterArea_RoleLine_;
    bool showEnterArea_ = false;
    Engine::Vector3 enterAreaTargetPos_;
};

}  // namespace Fight
