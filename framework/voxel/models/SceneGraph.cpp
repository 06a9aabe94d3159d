#include "framework/voxel/models/SceneGraph.h"

#include "framework/core/base/DepthLimit.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Format.h"

namespace Varnis::Voxel::Models {

using Geometry::Location3D;
using Geometry::Vector3;

namespace {

// Makes the scene from the top down.
class Builder {
public:
    Builder(ChunkMain& main, const HashMap<std::int32_t, const SceneNode*>& nodes)
        : main_(main), nodes_(nodes) {}

    std::unique_ptr<SceneGraph> Create(const ChunkTransformNode& root, int depth) {
        if (depth == DepthLimit) throw FormatException(NestingOverflow("nodes"));
        // A node that stood in two places could stand in thousands after a few levels, and nodes that lead
        // back to themselves would have no end.
        if (!isReached_.TryAdd(root.NodeID, true))
            throw FormatException("A node is reached twice : " + root.ToString());
        auto graph = std::make_unique<SceneGraph>();
        graph->Transform = &root;
        const SceneNode* const child = Find(root.ChildNodeID);
        if (child == nullptr) {
            Log("Unknow Transform NodeID : {0}", root.ChildNodeID);
        } else if ((graph->Group = dynamic_cast<const ChunkGroupNode*>(child)) != nullptr) {
            for (const std::int32_t id : graph->Group->ChildrenID) {
                const SceneNode* const node = Find(id);
                if (node == nullptr) {
                    Log("Unknow Child Transform NodeID : {0}", id);
                } else if (const auto* const transform = dynamic_cast<const ChunkTransformNode*>(node)) {
                    graph->GroupChilds.push_back(Create(*transform, depth + 1));
                } else {
                    Log("Unknow Child Transform : {0}", node->ToString());
                }
            }
        } else if ((graph->Shape = dynamic_cast<const ChunkShapeNode*>(child)) != nullptr) {
            const ModelsOfShape& models = ModelsOf(*graph->Shape);
            graph->ShapeModels = models.models;
            main_.TotalVoxelCount += models.voxelCount;
        } else {
            Log("Unknow Child : {0} is neither a group nor a shape", child->ToString());
        }
        return graph;
    }

private:
    struct ModelsOfShape {
        std::shared_ptr<const std::vector<Model>> models;
        std::int64_t voxelCount = 0;
    };

    const SceneNode* Find(std::int32_t id) const { return nodes_.Get(id); }

    template <class T>
    static void Log(std::string_view format, const T& value) {
        Log::LoggerFactory::GetLogger("ModelFile")->Error(Format(format, value));
    }

    // Each shape is looked up once, however many nodes show it.
    const ModelsOfShape& ModelsOf(const ChunkShapeNode& shape) {
        ModelsOfShape& known = shapes_[shape.NodeID];
        if (known.models != nullptr) return known;
        std::vector<Model> models;
        for (const ChunkShapeNode::ShapeModel& model : shape.Models) {
            if (model.ModelID < 0 || model.ModelID >= std::ssize(main_.Models))
                throw FormatException("There is no such model : " + std::to_string(model.ModelID));
            models.push_back(main_.Models[static_cast<std::size_t>(model.ModelID)]);
            known.voxelCount += std::ssize(models.back().XYZI->Voxels);
        }
        known.models = std::make_shared<const std::vector<Model>>(std::move(models));
        return known;
    }

    ChunkMain& main_;
    const HashMap<std::int32_t, const SceneNode*>& nodes_;
    HashMap<std::int32_t, bool> isReached_;
    std::map<std::int32_t, ModelsOfShape> shapes_;
};

}  // namespace

std::unique_ptr<SceneGraph> SceneGraph::InitSceneGraph(ChunkMain& main) {
    HashMap<std::int32_t, const SceneNode*> exts;
    for (const SceneNode* const node : main.GetChildren<SceneNode>()) exts.Add(node->NodeID, node);
    const auto* const root = dynamic_cast<const ChunkTransformNode*>(exts.Get(0));
    if (root == nullptr) return nullptr;
    main.TotalVoxelCount = 0;
    return CreateSceneGraph(main, *root, exts);
}

std::unique_ptr<SceneGraph> SceneGraph::CreateSceneGraph(
    ChunkMain& main, const ChunkTransformNode& root, const HashMap<std::int32_t, const SceneNode*>& exts) {
    return Builder(main, exts).Create(root, 0);
}

template <class Action>
void SceneGraph::Walk(Vector3 place, const Action& action) const {
    place = place + Vector3(Transform->Translation());
    const Rotation rotation = Transform->Rotation();
    if (ShapeModels != nullptr) {
        for (const Model& model : *ShapeModels) action(model, rotation, place);
    } else {
        for (const auto& child : GroupChilds) child->Walk(rotation.Turn(place), action);
    }
}

void SceneGraph::ForEachModels(const ModelVisitor& action) const {
    Walk({}, [&](const Model& model, const Rotation& rotation, const Vector3& place) {
        const Vector3 half = Vector3(Location3D(model.Size->SizeX, model.Size->SizeY, model.Size->SizeZ)) / 2;
        action({Location3D(rotation.Turn(-half) + place), Location3D(rotation.Turn(half) + place)});
    });
}

void SceneGraph::ForEachVoxels(const CubeVisitor& action) const {
    Walk({}, [&](const Model& model, const Rotation& rotation, const Vector3& place) {
        // Voxels turn around their own centres.
        const Vector3 center(0.5F);
        const Vector3 half(
            Location3D(Vector3(Location3D(model.Size->SizeX, model.Size->SizeY, model.Size->SizeZ)) / 2));
        for (const Cube& cube : model.XYZI->Voxels) {
            const Vector3 local = Vector3(Location3D(cube.X, cube.Y, cube.Z)) - half + center;
            action({Location3D(rotation.Turn(local) + place - center), cube.ColorIndex, &model});
        }
    });
}

}  // namespace Varnis::Voxel::Models
