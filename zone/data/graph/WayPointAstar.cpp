/*
 * Turns the named points of a scene into a graph and searches it by name. Edges come from
 * NextNames, and their cost is the distance between the points.
 */
#include "zone/data/graph/WayPointAstar.h"

#include "base/geometry/CMath.h"

namespace Orbel::Data::Helper {

namespace {

Ref<KeyedGraph<Text, FlagGraphNode>> GraphOf(const ZoneEditor::SceneData& map) {
    const auto graph = MakeRef<KeyedGraph<Text, FlagGraphNode>>();
    for (const auto& point : *map.Points) graph->Add(point->Name, MakeRef<FlagGraphNode>(point));
    // Runs after all points are added, since a point may name a later one. Names that are null or
    // unknown are skipped silently.
    graph->ForEachNodes([&](FlagGraphNode& node) {
        for (const Text& name : *node.Data->NextNames) {
            FlagGraphNode* const next = name.IsNull() ? nullptr : graph->GetNode(name);
            if (next != nullptr) node.AddNext(*next);
        }
    });
    return graph;
}

}  // namespace

float FlagGraphNode::GetFatherG(const Astar::IMapNode& father) const {
    const ZoneEditor::PointData& other = *static_cast<const FlagGraphNode&>(father).Data;
    // Points at (0, 0) and (3, 4) are 5 apart. GetTargetH uses this too; a straight line is never
    // longer than a chain of links.
    return Varnis::CMath::GetDistance(Data->X, Data->Y, other.X, other.Y);
}

WayPointAstar::WayPointAstar(const ZoneEditor::SceneData& map) : KeyedAstar(GraphOf(map)) {}

Ref<FlagGraphPath> WayPointAstar::FindPath(const Text& srcName, const Text& dstName) {
    return srcName.IsNull() || dstName.IsNull() ? nullptr : FindWay(srcName, dstName);
}

}  // namespace Orbel::Data::Helper
