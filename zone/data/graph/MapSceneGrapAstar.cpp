/*
 * Builds a graph whose nodes are scenes and whose edges are the transports between them, and
 * answers route queries on it. The constructor does all the linking: it turns transport abilities
 * into links, resolves their targets and stores them in the nodes. A search then yields a chain of
 * nodes, which FindPath translates back into the stored links. The same nodes carry the records of
 * the overview, which can be saved and given new places.
 */
#include "zone/data/graph/MapSceneGrapAstar.h"

#include <algorithm>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Format.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data::SceneGraph {

namespace {

Varnis::Log::Logger& Log() {
    // Never deleted, so that it can still be used while static objects are destroyed at exit.
    static auto& log = *new Varnis::Log::LazyLogger("MapSceneGrapAstar");
    return log;
}

using Graph = Helper::KeyedGraph<std::int32_t, SceneGraphNode>;

// Works in two passes, because a link may lead to a scene that comes later in the cache. All nodes
// have to exist before the first GetNode.
Ref<Graph> GraphOf(ZoneEditor::EditorTemplates& dataRoot) {
    const auto graph = MakeRef<Graph>();
    for (const auto& [id, scene] : dataRoot.CacheAllScenes()) graph->Add(id, MakeRef<SceneGraphNode>(scene));
    graph->ForEachNodes([&](SceneGraphNode& node) {
        for (const auto& link : *node.NodeData->connect) {
            SceneGraphNode* const next = graph->GetNode(link->to_map_id);
            const auto region = next == nullptr
                                    ? nullptr
                                    : next->Data->GetFlagByName<ZoneEditor::RegionData>(link->to_flag_name);
            if (region == nullptr) {
                Log().Error(
                    Varnis::Format("Next Link Data Error : MapID={0} : {1}", node.MapID(), link->ToString()));
                continue;
            }
            // The link is the same object that NodeData lists, so the overview gets the position
            // too.
            link->to_flag_pos = region->Position();
            node.AddLink(*next, link);
        }
    });
    return graph;
}

}  // namespace

// Makes one link for each transport ability, so a region with two abilities gives two links with
// the same from_flag_name and from_flag_pos.
Ref<ArrayList<Ref<SceneNextLink>>> GetSceneNextLinks(const ZoneEditor::SceneData& scene) {
    auto links = MakeRef<ArrayList<Ref<SceneNextLink>>>();
    for (const auto& region : *scene.Regions) {
        for (const auto& transport : region->GetAbilitiesOf<ZoneEditor::SceneTransportAbilityData>()) {
            const auto link = MakeRef<SceneNextLink>();
            link->from_flag_name = region->Name;
            link->from_flag_pos = region->Position();
            link->to_map_id = transport->NextSceneID;
            link->to_flag_name = transport->NextScenePosition;
            links->Add(link);
        }
    }
    return links;
}

// ---- A scene

SceneGraphNode::SceneGraphNode(Ref<ZoneEditor::SceneData> scene)
    : Data(std::move(scene)), NodeData(MakeRef<SceneMapNode>()) {
    // Reads Data from here on, since `scene` has been moved from. The place, worldX and worldY, is
    // not derived from the scene; LoadSceneGraphData sets it.
    NodeData->id = Data->ID;
    NodeData->worldW = Data->Terrain->XCount;
    NodeData->worldH = Data->Terrain->YCount;
    NodeData->connect = GetSceneNextLinks(*Data);
}

void SceneGraphNode::AddLink(SceneGraphNode& next, const Ref<SceneNextLink>& link) {
    // TryAdd keeps the link that is already there, and AddNext ignores a known neighbour. Two
    // transports to scene 7 thus leave one link and one edge.
    links_.TryAdd(next.MapID(), link);
    AddNext(next);
}

Ref<SceneNextLink> SceneGraphNode::GetNearEntry(const Geometry::Vector3& pos) const {
    // Squared distances give the same order as real ones and save the root. On a tie the earlier
    // link wins, and an empty list yields end, hence null.
    const auto nearest = std::ranges::min_element(*NodeData->connect, {}, [&](const auto& link) {
        return Geometry::Vector3::DistanceSquared(link->from_flag_pos, pos);
    });
    return nearest != NodeData->connect->end() ? *nearest : nullptr;
}

// ---- The search

MapSceneGrapAstar::MapSceneGrapAstar(ZoneEditor::EditorTemplates& dataRoot) : KeyedAstar(GraphOf(dataRoot)) {}

std::optional<MapSceneGrapAstar::Links> MapSceneGrapAstar::FindPath(
    std::int32_t srcMapID, std::int32_t dstMapID, const std::optional<Geometry::Vector3>& dstMapNearPos) {
    Ref<SceneGraphPath> way;
    {
        // A search writes to TempNode of the shared nodes, so two searches must not overlap. The
        // lock can end here, because the loop below only reads links_, which were filled while the
        // graph was built.
        const std::lock_guard lock(searching_);
        way = FindWay(srcMapID, dstMapID);
    }
    if (way == nullptr) return std::nullopt;

    Links links;
    // The last step has no Next and adds nothing: the way 1, 2, 3 gives the links 1 to 2 and 2 to
    // 3.
    for (const SceneGraphPath& step : *way)
        if (step.Next() != nullptr) links.push_back(step.Node->GetNextInfo(step.Next()->Node->MapID()));
    // Without a transport on the way the list stays empty, even if a position is given.
    if (!links.empty() && dstMapNearPos) {
        const auto near = GetNearEntry(dstMapID, *dstMapNearPos);
        if (near != nullptr && near != links.back()) links.push_back(near);
    }
    return links;
}

Ref<SceneNextLink> MapSceneGrapAstar::GetNearEntry(std::int32_t mapID, const Geometry::Vector3& pos) const {
    const SceneGraphNode* const node = Nodes().GetNode(mapID);
    return node != nullptr ? node->GetNearEntry(pos) : nullptr;
}

Ref<SceneGraphData> MapSceneGrapAstar::SaveSceneGraphData() const {
    auto data = MakeRef<SceneGraphData>();
    // Hands out the records of the nodes themselves, so places loaded later also show in data
    // saved earlier.
    Nodes().ForEachNodes([&](const SceneGraphNode& node) { data->nodes->Add(node.MapID(), node.NodeData); });
    return data;
}

void MapSceneGrapAstar::LoadSceneGraphData(const SceneGraphData& data) {
    for (const auto& [id, place] : *data.nodes) {
        const SceneGraphNode* const node = Nodes().GetNode(id);
        if (node == nullptr) continue;
        // Sizes and connections stay as the constructor took them from the scenes, so an outdated
        // overview cannot replace them.
        node->NodeData->worldX = place->worldX;
        node->NodeData->worldY = place->worldY;
    }
}

}  // namespace Orbel::Data::SceneGraph
