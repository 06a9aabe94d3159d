#pragma once

#include <cstdint>
#include <optional>

#include "framework/core/base/Ref.h"
#include "framework/voxel/terrain/ITerrainWorld.h"
#include "framework/voxel/terrain/VoxelCell.h"

namespace Varnis::Voxel::Data {

class VoxelTerrain3D;
class VoxelWorld;

// A body on the layers of a voxel world. ITerrainAgent tells what it can do; derived classes may change how
// it rises and falls.
//
//     Ref<ITerrainAgent> agent = world->CreateAgent(start);
//     agent->EnterWorld(world);
//     Ref<ITerrainWayPoint> path = world->PathFinder()->FindPathByPos(start, end);
//     while (path) {
//         agent->Update(33);
//         agent->TryMoveToPath(path, speed * 0.033F, true);
//     }
class VoxelObject : public Geometry::Terrain::ITerrainAgent {
public:
    using AgentMoveResult = Geometry::Terrain::AgentMoveResult;
    using ITerrainBlock = Geometry::Terrain::ITerrainBlock;

    VoxelObject() = default;
    explicit VoxelObject(const Geometry::Vector3& pos) : position_(pos) {}
    explicit VoxelObject(VoxelLayer& pos) : currentLayer_(&pos), position_(pos.UpwardCenterPos()) {}

    Geometry::Terrain::ITerrainWorld* World() const override;
    Geometry::Terrain::ITerrain* Terrain() const override;
    VoxelLayer* CurrentLayer() const override { return currentLayer_; }
    const Geometry::Vector3& Position() const override { return position_; }
    std::optional<float> LandAirDistance() const override;
    bool IsInTheAir() const override;

    float Height() const override { return height_; }
    void SetHeight(float height) override { height_ = height; }
    float SpeedZ() const override { return zspeed_; }
    void SetSpeedZ(float speed) override { zspeed_ = speed; }
    float Gravity() const override { return gravity_; }
    void SetGravity(float gravity) override { gravity_ = gravity; }
    bool MoveKeepInColor() const override { return moveKeepInColor_; }
    void SetMoveKeepInColor(bool keeps) override { moveKeepInColor_ = keeps; }

    void Update(std::int32_t intervalMS) override { ProcessGravity(intervalMS); }
    Ref<ITerrainAgent> Clone() const override;

    void EnterWorld(const Ref<Geometry::Terrain::ITerrainWorld>& world) override;
    void LeaveWorld() override;

    void Transport(ITerrainBlock& layer) override;
    void Transport(const Geometry::Vector3& pos) override;
    void Transport(const Geometry::Vector3& pos, ITerrainBlock* layer) override;
    void MoveNoTouch(const Geometry::Vector2& offset) override {
        Transport(position_ + Geometry::Vector3(offset));
    }

    void Jump(float speed) override { zspeed_ = speed; }
    void Fly(float zoffset) override { FlyTo(position_.Z + zoffset); }
    void FlyTo(float z) override;

    AgentMoveResult TryMoveToPath(Ref<Geometry::Terrain::ITerrainWayPoint>& path, float step,
                                  bool land) override;
    AgentMoveResult TryMoveTo(const Geometry::Vector2& target, float step, bool land) override;
    AgentMoveResult TryMoveLerp(float direction, float step, bool land) override;
    AgentMoveResult TryMoveOffset(const Geometry::Vector2& offset, bool land) override;
    AgentMoveResult MoveLinearTo2D(const Geometry::Vector2& dst, ITerrainBlock*& touched) override;

protected:
    virtual void ProcessGravity(std::int32_t intervalMS);

private:
    const VoxelTerrain3D& Ground() const;
    AgentMoveResult TryMoveToNext3D(const Geometry::Vector2& target, bool land);
    // Raises OnLayerChanged if this is another layer than before.
    void SetLayer(VoxelLayer* layer);

    Ref<VoxelWorld> world_;
    VoxelLayer* currentLayer_ = nullptr;
    // Where the feet of the body are.
    Geometry::Vector3 position_;
    float zspeed_ = 0;
    float height_ = 1.8F;
    float gravity_ = 9.8F;
    bool moveKeepInColor_ = true;
};

}  // namespace Varnis::Voxel::Data
