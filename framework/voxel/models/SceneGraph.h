#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/geometry/Location3D.h"
#include "base/geometry/Vector3.h"
#include "framework/voxel/models/ModelChunks.h"

namespace Varnis::Voxel::Models {

struct VisitCube {
    Geometry::Location3D Position;
    // Of the palette.
    std::uint8_t ColorIndex = 0;
    // Null when the file has no scene.
    const Models::Model* Model = nullptr;
};

// Two opposite corners of a model, in no order.
struct VisitModel {
    Geometry::Location3D Corner1;
    Geometry::Location3D Corner2;
};

using CubeVisitor = std::function<void(const VisitCube& cube)>;
using ModelVisitor = std::function<void(const VisitModel& model)>;

// A node that moves and turns what is below it: models, or other such nodes. Its chunks belong to the file.
class SceneGraph {
public:
    const ChunkTransformNode* Transform = nullptr;
    // Of these two at most one is there.
    const ChunkGroupNode* Group = nullptr;
    const ChunkShapeNode* Shape = nullptr;
    // Those of the shape, which nodes with the same shape share.
    std::shared_ptr<const std::vector<Model>> ShapeModels;
    std::vector<std::unique_ptr<SceneGraph>> GroupChilds;

    // Makes the scene of all nodes inside of `main`, and counts its voxels there. Null when there is none.
    // Nodes that are missing are logged and left out; an Exception for one that is reached twice.
    static std::unique_ptr<SceneGraph> InitSceneGraph(ChunkMain& main);

    // All of them, as they stand in the scene.
    void ForEachModels(const ModelVisitor& action) const;
    void ForEachVoxels(const CubeVisitor& action) const;

private:
    // action(model, rotation, place)
    template <class Action>
    void Walk(Geometry::Vector3 place, const Action& action) const;
};

}  // namespace Varnis::Voxel::Models
