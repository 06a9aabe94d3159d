#pragma once

#include <mutex>
#include <optional>

#include "zone/data/SceneGraph.schema.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/graph/KeyedAstar.h"

namespace Orbel::Data::ZoneEditor {
class EditorTemplates;
}

namespace Orbel::Data::SceneGraph {

namespace Astar = Varnis::Astar;

// The transports of a scene to other scenes, region by region. Their to_flag_pos stays zero, since only the
// target scene knows it.
Ref<ArrayList<Ref<SceneNextLink>>> GetSceneNextLinks(const ZoneEditor::SceneData& scene);

class SceneGraphNode : public Helper::NeighbourNode<SceneGraphNode> {
public:
    explicit SceneGraphNode(Ref<ZoneEditor::SceneData> scene);

    const Ref<ZoneEditor::SceneData> Data;
    // The entry of this scene in the overview, with all its transports.
    const Ref<SceneMapNode> NodeData;

    std::int32_t MapID() const { return Data->ID; }
    // The transport to a neighbouring scene. Null for any other scene.
    Ref<SceneNextLink> GetNextInfo(std::int32_t mapID) const { return links_.Get(mapID); }
    // The transport whose region is nearest to `pos`. Null if the scene has none.
    Ref<SceneNextLink> GetNearEntry(const Geometry::Vector3& pos) const;
    // Of several transports to the same scene, GetNextInfo returns the first.
    void AddLink(SceneGraphNode& next, const Ref<SceneNextLink>& link);

    // Whether a transport leads from `other` to this scene. There may be none back.
    bool TestCross(const Astar::IMapNode& other) const override {
        return static_cast<const SceneGraphNode&>(other).HasNext(*this);
    }
    // Every transport costs the same, however far it leads.
    float GetFatherG(const Astar::IMapNode& /*father*/) const override { return 1; }
    float GetTargetH(const Astar::IMapNode& /*target*/) const override { return 1; }

private:
    HashMap<std::int32_t, Ref<SceneNextLink>> links_;
};

class SceneGraphPath : public Astar::IWayPoint<SceneGraphNode, SceneGraphPath> {
public:
    using IWayPoint::IWayPoint;
    bool PosEquals(const SceneGraphPath& w) const override { return Node->MapID() == w.Node->MapID(); }
};

// Finds a chain of transports from one scene to another, with as few transports as possible. Changes that are
// made to the scenes later have no effect on it.
class MapSceneGrapAstar : public Helper::KeyedAstar<std::int32_t, SceneGraphNode, SceneGraphPath> {
public:
    using Links = std::vector<Ref<SceneNextLink>>;

    // Uses the scenes in the cache of `dataRoot`, and first loads all scenes if the cache is empty. A
    // transport to a scene or region that does not exist is logged and left out.
    explicit MapSceneGrapAstar(ZoneEditor::EditorTemplates& dataRoot);

    // The graph in which it searches.
    const Graph& MapNodes() const { return Nodes(); }

    // One link for each transport on the way. `dstMapNearPos` is a position in the target scene; the
    // transport of that scene which is nearest to it is added at the end. If no way leads to the target, the
    // links end at the last scene that the search has visited. Without a value if one of the scenes is not
    // known. Several threads may call this at once.
    std::optional<Links> FindPath(std::int32_t srcMapID, std::int32_t dstMapID,
                                  const std::optional<Geometry::Vector3>& dstMapNearPos = {});
    // See SceneGraphNode::GetNearEntry. Null also for an unknown scene.
    Ref<SceneNextLink> GetNearEntry(std::int32_t mapID, const Geometry::Vector3& pos) const;

    // The overview of all scenes.
    Ref<SceneGraphData> SaveSceneGraphData() const;
    // Takes over the places of the scenes in the overview, nothing else. Unknown scenes are ignored.
    void LoadSceneGraphData(const SceneGraphData& data);

protected:
    using KeyedAstar::FindPath;

private:
    std::mutex searching_;
};

}  // namespace Orbel::Data::SceneGraph
