#pragma once

#include "framework/voxel/terrain/IVoxelAstar.h"

namespace Varnis::Voxel::Data::PathFinder {

// Finds no way anywhere. For a world that has to have a path finder but needs none.
class DummyAstar final : public IVoxelAstar {
public:
    using FindPathParams = ::Varnis::Astar::FindPathParams;
    using ITerrainBlock = Geometry::Terrain::ITerrainBlock;
    using ITerrainWayPoint = Geometry::Terrain::ITerrainWayPoint;
    using Vector3 = Geometry::Vector3;

    Ref<ITerrainWayPoint> FindPathByPos(const Vector3&, const Vector3&, const FindPathParams*) override {
        return nullptr;
    }
    Ref<ITerrainWayPoint> FindPathByLayer(ITerrainBlock*, ITerrainBlock*, const FindPathParams*) override {
        return nullptr;
    }
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock*, const Vector3&, const Vector3&,
                                             const FindPathParams*) override {
        return nullptr;
    }
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock*, const Vector3&, ITerrainBlock*, const Vector3&,
                                             const FindPathParams*) override {
        return nullptr;
    }

    void ForEachNodes(VisitorRef<const IVoxelMapNode&>) const override {}
    const IVoxelMapNode* GetMapNode(const VoxelLayer*) const override { return nullptr; }
    void CombineMesh(const Geometry::Triangles&, float) override {}
    // Writes nothing, so that the world is loaded without a path finder.
    void Save(IO::OutputStream&) const override {}
};

}  // namespace Varnis::Voxel::Data::PathFinder
