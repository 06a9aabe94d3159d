#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <random>
#include <vector>

#include "framework/spatial/astar/Astar.h"

// A map with walls as a graph of nodes. `Costs::Between(node, other)` is the cost of a step between
// neighbours, and the estimate for a longer way.
namespace Varnis {

constexpr int kSize = 1000;

struct Place {
    int x;
    int y;
};
inline constexpr Place kSteps[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

inline std::size_t IndexOf(Place place) {
    return static_cast<std::size_t>(place.y) * kSize + static_cast<std::size_t>(place.x);
}

// One place in four is a wall.
struct Map {
    Map() : isFree(static_cast<std::size_t>(kSize) * kSize) {
        std::mt19937 random(1);
        for (std::size_t i = 0; i < isFree.size(); ++i) isFree[i] = random() % 4 != 0;
        isFree.front() = isFree.back() = true;
    }
    bool IsFree(Place place) const {
        return place.x >= 0 && place.y >= 0 && place.x < kSize && place.y < kSize && isFree[IndexOf(place)];
    }

    std::vector<char> isFree;
};

template <class Costs>
class MapNode : public Astar::IMapNode {
public:
    MapNode(const std::vector<std::unique_ptr<MapNode>>& nodes, Place place) : place(place), nodes_(nodes) {}

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Value Tag() const override { return {}; }
    void SetTag(Value) override {}
    int NextCount() const override {
        int count = 0;
        ForEachNext([&](IMapNode&) { ++count; });
        return count;
    }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override {
        for (const Place& step : kSteps) {
            const Place next{place.x + step.x, place.y + step.y};
            if (next.x < 0 || next.y < 0 || next.x >= kSize || next.y >= kSize) continue;
            MapNode* const node = nodes_[IndexOf(next)].get();
            if (node != nullptr && action(*node)) return true;
        }
        return false;
    }
    bool TestCross(const IMapNode&) const override { return true; }
    float GetFatherG(const IMapNode& father) const override { return GetTargetH(father); }
    float GetTargetH(const IMapNode& target) const override {
        return Costs::Between(*this, static_cast<const MapNode&>(target));
    }
    void Dispose() override {}

    const Place place;
    // Used only by some `Costs`.
    float weight = 1;
    Astar::ITempMapNode* record = nullptr;

private:
    // Null where a wall stands.
    const std::vector<std::unique_ptr<MapNode>>& nodes_;
    int area_ = 0;
};

template <class Costs>
class MapGraph : public Astar::IAstarGraph<MapNode<Costs>> {
public:
    using Node = MapNode<Costs>;

    explicit MapGraph(const Map& map) : nodes_(map.isFree.size()) {
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                if (!map.IsFree({x, y})) continue;
                nodes_[IndexOf({x, y})] = std::make_unique<Node>(nodes_, Place{x, y});
                ++count_;
            }
        }
    }

    int TotalNodeCount() const override { return count_; }
    void ForEachNodes(VisitorRef<Node&> action) const override {
        for (const auto& node : nodes_)
            if (node != nullptr && action(*node)) return;
    }
    void Dispose() override {}

    Node& At(Place place) const { return *nodes_[IndexOf(place)]; }

private:
    std::vector<std::unique_ptr<Node>> nodes_;
    int count_ = 0;
};

template <class Costs>
struct MapStep : Astar::IWayPoint<MapNode<Costs>, MapStep<Costs>> {
    using Astar::IWayPoint<MapNode<Costs>, MapStep>::IWayPoint;
    bool PosEquals(const MapStep& w) const override { return this->Node == w.Node; }
};

template <class Costs>
class MapSearch : public Astar::Astar<MapNode<Costs>, MapStep<Costs>> {
public:
    using Node = MapNode<Costs>;

    explicit MapSearch(const Ref<MapGraph<Costs>>& graph) {
        this->InitGraph(graph);
        this->InitCloseArea(*graph, nullptr);
    }
    Ref<MapStep<Costs>> GenWayPoint(Node& node) override { return MakeRef<MapStep<Costs>>(node); }
    Ref<MapStep<Costs>> Find(Node& from, Node& to) { return this->FindPath(from, to, nullptr); }

protected:
    void SetTempNode(::Varnis::Astar::IMapNode& node, ::Varnis::Astar::ITempMapNode& temp) override {
        static_cast<Node&>(node).record = &temp;
    }
    ::Varnis::Astar::ITempMapNode* GetTempNode(const ::Varnis::Astar::IMapNode& node) const override {
        return static_cast<const Node&>(node).record;
    }
};

}  // namespace Varnis
