#pragma once

#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/spatial/astar/FindPathParams.h"
#include "framework/voxel/terrain/ITerrainWorld.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"

namespace Varnis::Game3D::Slave {

namespace Layer {
class LayerZone;
}

// A voxel world as the ground of a zone. The zone must already have its settings (CFG).
class VoxelClientTerrain3D : public ILayerZoneTerrain {
public:
    VoxelClientTerrain3D(Layer::LayerZone& zone, Ref<Geometry::Terrain::ITerrainWorld> world);

    const Ref<Geometry::Terrain::ITerrainWorld>& World() const { return world_; }
    Layer::LayerZone& Zone() const { return zone_; }
    // The limits for all searches.
    Astar::FindPathParams FindPathParams;

    float StepIntercept() const override { return Terrain().StepIntercept(); }
    float TotalWidth() const override { return Terrain().TotalSizeX(); }
    float TotalHeight() const override { return Terrain().TotalSizeY(); }
    float GridCellSize() const override { return Terrain().GridCellSize(); }
    float ResourceStartX() const override { return Terrain().ResourceStartX(); }
    float ResourceStartY() const override { return Terrain().ResourceStartY(); }

    bool TouchMapByPos(const Geometry::Vector3& pos) const override;
    bool TryMoveTo(Geometry::Vector3& pos) const override;
    // Whether a place is above the ground. If not, puts it on the ground.
    bool IsInAir(Geometry::Vector3& pos) const;

    using ILayerZoneTerrain::TryGetVoxelUpRange;
    bool TryGetVoxelUpRange(const Geometry::Vector3& pos, float& downward, float& upward,
                            float& top) const override;

    Ref<ILayerWayPoint> FindPath(const Geometry::Vector3& src, const Geometry::Vector3& dst) override;
    std::unique_ptr<ILayerUnitPosition> CreateUnitPosition(Layer::LayerUnit& unit) override;

private:
    Geometry::Terrain::ITerrain& Terrain() const { return *world_->Terrain(); }

    Layer::LayerZone& zone_;
    Ref<Geometry::Terrain::ITerrainWorld> world_;
};

}  // namespace Varnis::Game3D::Slave
