#pragma once

#include <optional>

#include "framework/core/time/TimeInterval.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/data/moves/Vectors.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/LayerObject.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// Something that a skill has launched: it flies, grows around a place, or is tied to a unit. It moves here as
// its template says, except in SyncMode::ForceByServer. Only the server ends it. It has no body that other
// objects could touch.
class LayerSpell : public LayerZoneObject {
public:
    // `add` may be null.
    LayerSpell(Ref<SpellTemplate> info, const SyncSpellInfo& syn, LayerZone& parent, Ref<AddSpellEvent> add,
               std::string_view className = "LayerSpell");

    // The object that sent the spell, the unit whose skill it belongs to, and its target. The zone sets them
    // before the spell is added. Each may be null, or may have left the zone in the meantime.
    Ref<LayerZoneObject> Sender;
    Ref<LayerUnit> Launcher;
    Ref<LayerUnit> Target;
    std::optional<Vector3> TargetPos;
    // The sender of the message that added the spell. May be null.
    Ref<Object> EventSender;

    const SpellTemplate& Info() const { return *info_; }
    std::int32_t TemplateID() const override { return info_->ID; }
    std::string_view Name() const override { return {}; }
    std::string_view DisplayName() const override { return info_->Name; }

    Vector3 Position() const override { return localPos_; }
    void ForceSyncPos(const Vector3& pos) override { position_ = localPos_ = pos; }
    Vector3 StartPos() const noexcept { return startPos_; }
    // The height of the spell above its way.
    float FloatZ() const noexcept { return floatZ_; }

    // The visible area: the radius or, for shapes with a length, that length and the place of the far end.
    float BodySize() const noexcept { return size_; }
    float Distance() const noexcept { return shownDistance_; }
    Vector3 DistancePos() const noexcept { return distancePos_; }

    float BodyBlockSize() const override { return size_; }
    float BodyHeight() const override { return info_->BodyHeight; }
    float WaistZ() const override { return localPos_.Z; }
    float TopZ() const override { return localPos_.Z; }
    Vector3 WaistPosition() const override { return localPos_; }

    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }

    void OnAdded() override;
    void DoEvent(const Ref<ObjectNotify>& e) override;
    void SyncPos(const UnitSyncPos& pos) override;
    void UpdateAI() override {}
    void Update() override;

protected:
    void Disposing() override;

private:
    using Shape = SpellTemplate::Shape;
    using MotionType = SpellTemplate::MotionType;

    bool IsMovedByServer() const;
    void DoSpellLockTargetEvent(const Ref<SpellLockTargetEvent>& e);

    // Whether the spell is a chain between a sender and a target that both exist.
    bool IsChained() const;
    bool IsLine() const;

    void BindAtStart();
    void UpdateMotion(std::int32_t intervalMS);
    void FlyToTarget(float step, std::int32_t intervalMS);
    void UpdateFacing(std::int32_t intervalMS);
    void UpdateFloatingZ();
    void UpdateAOE(std::int32_t intervalMS);
    void UpdateRayTouchEnd();
    void UpdateLine();
    void UpdateKeyFrames(std::int32_t intervalMS);

    void FaceTo(const Vector2& pos);
    void BindTo(const LayerZoneObject& obj);
    Vector3 GetBindingPos(const LayerZoneObject& obj) const;
    void MoveOnGround(const Vector2& target, float distance);
    // Goes from 0 up to 1 in the middle of the spell's life, and back.
    float Swing() const;

    const Ref<SpellTemplate> info_;
    const Ref<AddSpellEvent> addEvent_;

    Vector3 localPos_, startPos_, distancePos_;
    // The direction in which the spell flies, which may differ from where it looks.
    float course_;
    Orbel::Data::Helper::Polar3 bindingOffset_;
    float speed_;
    float floatZ_ = 0;
    float size_;
    // The length of the spell, and the part of it that is visible.
    float distance_, shownDistance_;
    std::int32_t passTimeMS_ = 0;
    Orbel::Data::Helper::PopupKeyFrames<SpellTemplate_KeyFrame> frames_;
    TimeInterval<> hits_;
};

}  // namespace Varnis::Game3D::Slave::Layer
