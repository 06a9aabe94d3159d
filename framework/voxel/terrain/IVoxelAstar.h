#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/shapes/Triangles.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/Visitors.h"
#include "framework/io/stream/OutputStream.h"
#include "framework/voxel/terrain/ITerrainAstar.h"
#include "framework/voxel/terrain/VoxelCell.h"

namespace Varnis::Voxel::Data {

// A place in the graph of a path finder, to which it belongs.
class IVoxelMapNode {
public:
    virtual ~IVoxelMapNode() = default;

    // Nodes with different numbers cannot reach each other.
    virtual int CloseAreaIndex() const = 0;
    virtual Geometry::Vector3 Position() const = 0;
    // The cells that belong to this place.
    virtual Geometry::Rectangle Range() const = 0;
    // Visits each neighbour, with the layers on this side and on the other side of the link.
    virtual void ForEachNextLinks(
        VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const = 0;

    // Places with a higher weight cost less.
    virtual float Weight() const = 0;
    bool HasWeight() const { return Weight() > 1; }
};

// One step of a way through voxels.
class IVoxelWayPoint : public Geometry::Terrain::ITerrainWayPoint {
public:
    // Valid as long as the path finder lives.
    virtual const IVoxelMapNode& MapNode() const = 0;
};

// Finds ways over a voxel terrain, which it keeps alive. Any thread may search; searches take turns.
class IVoxelAstar : public Geometry::Terrain::ITerrainAstar {
public:
    virtual void ForEachNodes(VisitorRef<const IVoxelMapNode&> action) const = 0;
    // Null for a layer on which one cannot walk.
    virtual const IVoxelMapNode* GetMapNode(const VoxelLayer* src) const = 0;
    // Makes a step at a node. Null for a node of another kind of path finder.
    virtual Ref<IVoxelWayPoint> GenWayPoint(const IVoxelMapNode& node) = 0;

    // Gives the places under a mesh this weight, and all others 1. Must not run during a search.
    virtual void CombineMesh(const Geometry::Triangles& trangles, float weight) = 0;

    virtual void Save(IO::OutputStream& outputP) const = 0;
};

}  // namespace Varnis::Voxel::Data
