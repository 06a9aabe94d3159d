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

// The transports of a scene to others, region by region. Where they end is not known here: to_flag_pos is
// zero.
Ref<ArrayList<Ref<SceneNextLink>>> GetSceneNextLinks(const ZoneEditor::SceneData& scene);

class SceneGraphNode : public Helper::NeighbourNode<SceneGraphNode> {
public:
    explicit SceneGraphNode(Ref<ZoneEditor::SceneData> scene);

    const Ref<ZoneEditor::SceneData> Data;
    // The scene in the overview, with all transports that it has.
    const Ref<SceneMapNode> NodeData;

    std::int32_t MapID() const { return Data->ID; }
    // The transport to a neighbour; null for other scenes.
    Ref<SceneNextLink> GetNextInfo(std::int32_t mapID) const { return links_.Get(mapID); }
    // The transport whose region is nearest; null when there is none.
    Ref<SceneNextLink> GetNearEntry(const Geometry::Vector3& pos) const;
    // Of several to one scene, the first one counts.
    void AddLink(SceneGraphNode& next, const Ref<SceneNextLink>& link);

    // There are transports in one direction only.
    bool TestCross(const Astar::IMapNode& other) const override {
        return static_cast<const SceneGraphNode&>(other).HasNext(*this);
    }
    // Transports count, not distances.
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

// Finds the transports that lead from scene to scene, as few as there can be. It knows the scenes as they
// were when it was made.
class MapSceneGrapAstar : public Helper::KeyedAstar<std::int32_t, SceneGraphNode, SceneGraphPath> {
public:
    using Links = std::vector<Ref<SceneNextLink>>;

    // Over the scenes that are in the root's cache, or over all that it lists as long as there are none. A
    // transport to a scene or region that is not there is logged and left out.
    explicit MapSceneGrapAstar(ZoneEditor::EditorTemplates& dataRoot);

    // One link for each transport on the way. With a position in the target scene, the transport there that
    // is nearest to it follows. Where no way leads to the target, it ends at the last scene that was looked
    // at. Nothing when one of the scenes is not known. Several threads may ask.
    std::optional<Links> FindPath(std::int32_t srcMapID, std::int32_t dstMapID,
                                  const std::optional<Geometry::Vector3>& dstMapNearPos = {});
    // See SceneGraphNode. Null for a scene that is not known.
    Ref<SceneNextLink> GetNearEntry(std::int32_t mapID, const Geometry::Vector3& pos) const;

    // The overview of all scenes,
    Ref<SceneGraphData> SaveSceneGraphData() const;
    // and their places in it. Nothing else is taken over, and scenes that are not known are left out.
    void LoadSceneGraphData(const SceneGraphData& data);

protected:
    using KeyedAstar::FindPath;

private:
    std::mutex searching_;
};

}  // namespace Orbel::Data::SceneGraph
