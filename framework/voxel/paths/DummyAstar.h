#pragma once

#include "framework/voxel/terrain/IVoxelAstar.h"

namespace Varnis::Voxel::Data::PathFinder {

// A place that leads nowhere.
class DummyMapNode final : public IVoxelMapNode {
public:
    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) { area_ = index; }
    Geometry::Vector3 Position() const override { return position_; }
    void SetPosition(const Geometry::Vector3& position) { position_ = position; }
    Geometry::Rectangle Range() const override { return {}; }
    float Weight() const override { return 1; }
    void ForEachNextLinks(
        VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&>) const override {}

private:
    int area_ = 0;
    Geometry::Vector3 position_;
};

// A step that belongs to no way: nothing can follow it, and whoever visits the steps of its way finds none.
class DummyWayPoint final : public IVoxelWayPoint {
public:
    using ITerrainWayPoint = Geometry::Terrain::ITerrainWayPoint;

    const Geometry::Vector3& Position() const override { return position_; }
    void SetPosition(const Geometry::Vector3& position) override { position_ = position; }
    Geometry::Rectangle Range() const override { return {}; }
    const DummyMapNode& MapNode() const override { return node_; }
    float TotalDistance() const override { return 0; }
    bool PosEquals(const ITerrainWayPoint&) const override { return false; }
    Ref<Astar::IWayPoint<>> NextWayPoint() const override { return nullptr; }
    Astar::WayPointIterator<ITerrainWayPoint> begin() override {
        return Astar::WayPointIterator<ITerrainWayPoint>(*this);
    }

private:
    Ref<ITerrainWayPoint> NextPoint() const override { return nullptr; }
    void LinkNextPoint(const Ref<ITerrainWayPoint>&) override {}

    Geometry::Vector3 position_;
    DummyMapNode node_;
};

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

    // Nothing is saved, packed or not.
    bool IsGZip = false;

    Ref<IVoxelWayPoint> GenWayPoint(const IVoxelMapNode&) override { return MakeRef<DummyWayPoint>(); }
    void ForEachNodes(VisitorRef<const IVoxelMapNode&>) const override {}
    const IVoxelMapNode* GetMapNode(const VoxelLayer*) const override { return nullptr; }
    void CombineMesh(const Geometry::Triangles&, float) override {}
    // Writes nothing, so that the world is loaded without a path finder.
    void Save(IO::OutputStream&) const override {}
};

}  // namespace Varnis::Voxel::Data::PathFinder
