#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/geometry/Location3D.h"
#include "base/geometry/Vector3.h"
#include "framework/core/collections/HashMap.h"
#include "framework/voxel/models/ModelChunks.h"

namespace Varnis::Voxel::Models {

struct VisitCube {
    Geometry::Location3D Position;
    // Its index in the palette.
    std::uint8_t ColorIndex = 0;
    // Null if the file has no scene.
    const Models::Model* Model = nullptr;
};

// Two opposite corners of a model. Either may be the lower one.
struct VisitModel {
    Geometry::Location3D Corner1;
    Geometry::Location3D Corner2;
};

using CubeVisitor = std::function<void(const VisitCube& cube)>;
using ModelVisitor = std::function<void(const VisitModel& model)>;

// A node that moves and turns what is below it: models, or other such nodes. The chunks belong to the file.
class SceneGraph {
public:
    const ChunkTransformNode* Transform = nullptr;
    // At most one of these two is set.
    const ChunkGroupNode* Group = nullptr;
    const ChunkShapeNode* Shape = nullptr;
    // The models of the shape. Nodes with the same shape share them.
    std::shared_ptr<const std::vector<Model>> ShapeModels;
    std::vector<std::unique_ptr<SceneGraph>> GroupChilds;

    // Makes the scene of all nodes inside of `main`, and sets its TotalVoxelCount. Null if there is no scene.
    // Missing nodes are logged and left out. A transform that is reached twice raises an Exception.
    static std::unique_ptr<SceneGraph> InitSceneGraph(ChunkMain& main);
    // Makes the part of the scene below `root`, and adds its voxels to the TotalVoxelCount of `main`. `exts`
    // has all nodes by their NodeID.
    static std::unique_ptr<SceneGraph> CreateSceneGraph(ChunkMain& main, const ChunkTransformNode& root,
                                                        const HashMap<std::int32_t, const SceneNode*>& exts);

    // These visit all models, or all voxels, as they stand in the scene.
    void ForEachModels(const ModelVisitor& action) const;
    void ForEachVoxels(const CubeVisitor& action) const;

private:
    // Calls action(model, rotation, place) for each model.
    template <class Action>
    void Walk(Geometry::Vector3 place, const Action& action) const;
};

}  // namespace Varnis::Voxel::Models
