#pragma once

#include "zone/data/Scenes.schema.h"
#include "zone/data/graph/KeyedAstar.h"

namespace Orbel::Data::Helper {

class FlagGraphNode : public NeighbourNode<FlagGraphNode> {
public:
    explicit FlagGraphNode(Ref<ZoneEditor::PointData> data) : Data(std::move(data)) {}

    const Ref<ZoneEditor::PointData> Data;

    bool TestCross(const Astar::IMapNode& other) const override { return HasNext(other); }
    // As the crow flies, seen from above.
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
// A point without a name, or with that of another, raises an error of HashMap when this is made.
class WayPointAstar : public KeyedAstar<Text, FlagGraphNode, FlagGraphPath> {
public:
    explicit WayPointAstar(const ZoneEditor::SceneData& map);

    // The first step, which is the start. Null when one of the names has no point. Where no way leads to the
    // target, it ends at the last point that was looked at.
    Ref<FlagGraphPath> FindPath(const Text& srcName, const Text& dstName);

protected:
    using KeyedAstar::FindPath;
};

}  // namespace Orbel::Data::Helper
