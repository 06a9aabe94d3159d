#include "zone/replica/terrain/VoxelClientTerrain3D.h"

#include <algorithm>

#include "zone/data/moves/MoveHelper.h"
#include "zone/data/records/StateHelper.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave {

using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::AgentMoveResult;
using Geometry::Terrain::ITerrainAgent;
using Geometry::Terrain::ITerrainBlock;
using Geometry::Terrain::ITerrainWayPoint;
using Layer::LayerUnit;

namespace {

class VoxelClientWayPoint final : public ILayerWayPoint {
public:
    explicit VoxelClientWayPoint(Ref<ITerrainWayPoint> point)
        : ILayerWayPoint(*point), point_(std::move(point)) {}

    const Vector3& Position() const override { return point_->Position(); }
    float GetTotalDistance() const override { return point_->TotalDistance(); }
    bool PosEquals(const ILayerWayPoint& w) const override { return Position() == w.Position(); }

private:
    Ref<ITerrainWayPoint> point_;
};

// Moves a unit by a body in the voxel world.
template <class Interface>
class VoxelUnitPosition : public Interface {
public:
    VoxelUnitPosition(const VoxelClientTerrain3D& terrain, const LayerUnit& unit)
        : unit_(unit), body_(terrain.World()->CreateAgent()) {
        body_->SetGravity(terrain.Zone().Gravity());
        body_->SetHeight(unit.BodyHeight());
        body_->EnterWorld(terrain.World());
    }

    const Vector3& Position() const override { return body_->Position(); }
    float Upward() const override {
        const ITerrainBlock* const layer = body_->CurrentLayer();
        return layer != nullptr ? layer->Upward() : 0;
    }
    bool IsInAir() const override { return body_->IsInTheAir(); }
    float Gravity() const override { return body_->Gravity(); }
    void SetGravity(float gravity) override { body_->SetGravity(gravity); }
    float SpeedZ() const override { return body_->SpeedZ(); }
    void SetSpeedZ(float speed) override { body_->SetSpeedZ(speed); }

    void SetPos(const Vector3& target) override { body_->Transport(target); }
    void StartJump(float zspeed, float gravity) override {
        body_->SetGravity(gravity);
        body_->Jump(zspeed);
    }
    void Fly(float zOffset) override { body_->Fly(zOffset); }
    void Update(std::int32_t intervalMS) override { body_->Update(intervalMS); }

    bool FixLerp(const Vector3& remotePos, float amount) override {
        const Vector2 old = Position();
        const Vector2 fixed = Vector2::Lerp(old, remotePos, amount);
        SetPos({fixed, Position().Z});
        return fixed == old;
    }
    bool FixPos(const Vector3& remotePos, std::int32_t intervalMS) override {
        const float speed = unit_.MoveSpeedSEC();
        const float distance = Vector3::Distance(Position(), remotePos);
        if (speed != 0 && distance == 0) return true;
        // The negation also covers places that are NaN.
        if (speed == 0 || !(distance < unit_.Parent().AsyncUnitPosModifyMaxRange())) {
            SetPos(remotePos);
            return true;
        }
        const float step = Orbel::Data::Helper::MoveHelper::GetDistance(intervalMS, speed);
        const bool isWalking = Orbel::Data::Misc::StateHelper::IsMoveable(unit_.CurrentState());
        return FixLerp(remotePos, isWalking ? std::min(step / distance, 1.0F) : 1);
    }

protected:
    const LayerUnit& unit_;
    Ref<ITerrainAgent> body_;
};

class VoxelPlayerPosition final : public VoxelUnitPosition<ILayerPlayerPosition> {
public:
    VoxelPlayerPosition(const VoxelClientTerrain3D& terrain, const LayerUnit& player)
        : VoxelUnitPosition(terrain, player) {
        body_->SetMoveKeepInColor(false);
    }

    TryMoveToMapBorderResult TryMoveToMapBorder(float addX, float addY) override {
        switch (body_->TryMoveOffset({addX, addY}, true)) {
            case AgentMoveResult::MoveTouchX:
            case AgentMoveResult::MoveTouchY:
                return TryMoveToMapBorderResult::TOUCH;
            case AgentMoveResult::Blocked:
                return TryMoveToMapBorderResult::BLOCK;
            default:
                return TryMoveToMapBorderResult::ARRIVE;
        }
    }
    void Move(float addX, float addY) override { body_->MoveNoTouch({addX, addY}); }
};

}  // namespace

VoxelClientTerrain3D::VoxelClientTerrain3D(Layer::LayerZone& zone,
                                           Ref<Geometry::Terrain::ITerrainWorld> world)
    : zone_(zone), world_(std::move(world)) {
    FindPathParams.StepLimit = zone.CFG()->AI_FIND_PATH_STEP_LIMIT;
}

bool VoxelClientTerrain3D::TouchMapByPos(const Vector3& pos) const {
    ITerrainBlock* layer = nullptr;
    return Terrain().TryIntersectMapByPos(pos, layer);
}

bool VoxelClientTerrain3D::TryMoveTo(Vector3& pos) const {
    ITerrainBlock* layer = nullptr;
    return Terrain().TryMoveTo(pos, layer);
}

bool VoxelClientTerrain3D::IsInAir(Vector3& pos) const {
    ITerrainBlock* layer = nullptr;
    if (Terrain().TryTestInAirByPos(pos, layer)) return true;
    if (layer != nullptr) pos.Z = layer->Upward();
    return false;
}

bool VoxelClientTerrain3D::TryGetVoxelUpRange(const Vector3& pos, float& downward, float& upward,
                                              float& top) const {
    Vector3 place = pos;
    const ITerrainBlock* const layer = Terrain().GetVoxelLayerByObject(place);
    downward = layer != nullptr ? layer->Downward() : 0;
    upward = layer != nullptr ? layer->Upward() : 0;
    top = layer != nullptr ? layer->Top() : 0;
    return layer != nullptr;
}

Ref<ILayerWayPoint> VoxelClientTerrain3D::FindPath(const Vector3& src, const Vector3& dst) {
    if (world_->PathFinder() == nullptr) return nullptr;
    Ref<ILayerWayPoint> first, last;
    for (auto point = world_->PathFinder()->FindPathByPos(src, dst, &FindPathParams); point;
         point = point->Next()) {
        const Ref<ILayerWayPoint> next = MakeRef<VoxelClientWayPoint>(point);
        if (last) last->LinkNext(next);
        if (!first) first = next;
        last = next;
    }
    return first;
}

std::unique_ptr<ILayerUnitPosition> VoxelClientTerrain3D::CreateUnitPosition(LayerUnit& unit) {
    if (dynamic_cast<const Layer::LayerPlayer*>(&unit) != nullptr)
        return std::make_unique<VoxelPlayerPosition>(*this, unit);
    return std::make_unique<VoxelUnitPosition<ILayerUnitPosition>>(*this, unit);
}

}  // namespace Varnis::Game3D::Slave
