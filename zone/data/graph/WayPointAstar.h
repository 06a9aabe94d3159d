#pragma once

#include "zone/data/Scenes.schema.h"
#include "zone/data/graph/KeyedAstar.h"

namespace Orbel::Data::Helper {

class FlagGraphNode : public NeighbourNode<FlagGraphNode> {
public:
    explicit FlagGraphNode(Ref<ZoneEditor::PointData> data) : Data(std::move(data)) {}

    const Ref<ZoneEditor::PointData> Data;

    bool TestCross(const Astar::IMapNode& other) const override { return HasNext(other); }
    // The distance in the plane, without heights.
    float GetFatherG(const Astar::IMapNode& father) const override;
    float GetTargetH(const Astar::IMapNode& target) const override { return GetFatherG(target); }
};

class FlagGraphPath : public Astar::IWayPoint<FlagGraphNode, FlagGraphPath> {
public:
    explicit FlagGraphPath(FlagGraphNode& node) : IWayPoint(node), Data(node.Data) {}

    const Ref<ZoneEditor::PointData> Data;

    float X() const { return Data->X; }
    float Y() const { return Data->Y; }
    bool PosEquals(const FlagGraphPath& w) const override { return X() == w.X() && Y() == w.Y(); }
};

// Finds ways between the points of a scene, along the links that designers drew. A link counts when both
// points name each other.
//
//     const auto ways = ZoneDataFactory::Factory().CreateWayPointAstar(*scene);
//     if (const auto way = ways->FindPath("gate", "well"))
//         for (FlagGraphPath& step : *way) WalkTo(step.X(), step.Y());
//
// The constructor raises an error of HashMap if a point has no name, or if two points have the same name.
class WayPointAstar : public KeyedAstar<Text, FlagGraphNode, FlagGraphPath> {
public:
    explicit WayPointAstar(const ZoneEditor::SceneData& map);

    // The first step of the way, which is the start. Null if there is no point with one of the names. If no
    // way leads to the target, the result ends at the last point that the search has visited.
    Ref<FlagGraphPath> FindPath(const Text& srcName, const Text& dstName);

protected:
    using KeyedAstar::FindPath;
};

}  // namespace Orbel::Data::Helper
