#pragma once

#include <memory>

#include "base/geometry/Vector2.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/spatial/astar/Astar.h"

namespace Varnis {

class WayMap;

// A free square of the map. There are ways to all eight squares around it, but none over the corner of a
// wall.
class WayPlace : public Astar::IMapNode {
public:
    WayPlace(const WayMap& map, int x, int y);

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Value Tag() const override { return {}; }
    void SetTag(Value) override {}
    int NextCount() const override;
    bool ForEachNext(VisitorRef<IMapNode&> action) const override;
    bool TestCross(const IMapNode&) const override { return true; }
    float GetFatherG(const IMapNode& father) const override { return GetTargetH(father); }
    float GetTargetH(const IMapNode& target) const override {
        return Geometry::Vector2::Distance(Center, static_cast<const WayPlace&>(target).Center);
    }
    void Dispose() override {}

    const Geometry::Vector2 Center;
    Astar::ITempMapNode* Record = nullptr;

private:
    const WayMap& map_;
    const int x_;
    const int y_;
    int area_ = 0;
};

class WayMap : public Astar::IAstarGraph<WayPlace> {
public:
    // The length of a square's side.
    static constexpr int Size = 2;

    WayMap();

    int TotalNodeCount() const override { return count_; }
    void ForEachNodes(VisitorRef<WayPlace&> action) const override;
    void Dispose() override {}

    // Null at a wall and outside the map.
    WayPlace* PlaceAt(int x, int y) const;
    // Where the way begins and ends.
    WayPlace& From() const { return *from_; }
    WayPlace& To() const { return *to_; }

private:
    Array2D<std::unique_ptr<WayPlace>> places_;
    int count_ = 0;
    WayPlace* from_ = nullptr;
    WayPlace* to_ = nullptr;
};

struct WayStep : Astar::IWayPoint<WayPlace, WayStep> {
    using IWayPoint::IWayPoint;
    bool PosEquals(const WayStep& w) const override { return Node == w.Node; }
};

class WaySearch : public Astar::Astar<WayPlace, WayStep> {
public:
    explicit WaySearch(Ref<WayMap> map);

    Ref<WayStep> Find();
    Ref<WayStep> GenWayPoint(WayPlace& node) override { return MakeRef<WayStep>(node); }

protected:
    void SetTempNode(::Varnis::Astar::IMapNode& node, ::Varnis::Astar::ITempMapNode& temp) override {
        static_cast<WayPlace&>(node).Record = &temp;
    }
    ::Varnis::Astar::ITempMapNode* GetTempNode(const ::Varnis::Astar::IMapNode& node) const override {
        return static_cast<const WayPlace&>(node).Record;
    }

private:
    Ref<WayMap> map_;
};

}  // namespace Varnis
