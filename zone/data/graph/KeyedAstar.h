#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "framework/spatial/astar/Astar.h"
#include "zone/data/Basics.h"

// Searches for ways in small graphs whose nodes have names or ids.
namespace Orbel::Data::Helper {

namespace Astar = Varnis::Astar;

// A node with a list of its neighbours, and with the data that a search attaches to it. All nodes of a graph
// count as one area.
template <class Node>
class NeighbourNode : public Astar::IMapNode {
public:
    int CloseAreaIndex() const override { return 0; }
    void SetCloseAreaIndex(int /*index*/) override {}
    Value Tag() const override { return tag_; }
    void SetTag(Value tag) override { tag_ = std::move(tag); }

    int NextCount() const override { return static_cast<int>(nexts_.size()); }
    bool ForEachNext(Varnis::VisitorRef<Astar::IMapNode&> action) const override {
        return std::ranges::any_of(nexts_, [&](Node* next) { return action(*next); });
    }
    bool HasNext(const Astar::IMapNode& node) const {
        return std::ranges::find(nexts_, &node) != nexts_.end();
    }
    // Adding a neighbour again changes nothing.
    void AddNext(Node& next) {
        if (!HasNext(next)) nexts_.push_back(&next);
    }
    void Dispose() override { nexts_.clear(); }

    Astar::ITempMapNode* TempNode = nullptr;

private:
    std::vector<Node*> nexts_;
    Value tag_;
};

template <class Key, class Node>
class KeyedGraph : public Astar::IAstarGraph<Node> {
public:
    // Raises an error of HashMap if the key is null or already there.
    void Add(const Key& key, Ref<Node> node) { nodes_.Add(key, std::move(node)); }
    // Null if there is no such node.
    Node* GetNode(const Key& key) const { return nodes_.Get(key).Get(); }

    int TotalNodeCount() const override { return nodes_.Count(); }
    // Visits the nodes in the order in which they were added.
    void ForEachNodes(Varnis::VisitorRef<Node&> action) const override {
        for (const auto& node : nodes_.Values()) action(*node);
    }
    void Dispose() override {
        for (const auto& node : nodes_.Values()) node->Dispose();
        nodes_.Clear();
    }

private:
    HashMap<Key, Ref<Node>> nodes_;
};

template <class Key, class Node, class Way>
class KeyedAstar : public Astar::Astar<Node, Way> {
public:
    Ref<Way> GenWayPoint(Node& node) override { return MakeRef<Way>(node); }

protected:
    using Graph = KeyedGraph<Key, Node>;

    explicit KeyedAstar(Ref<Graph> graph) : graph_(graph) { this->InitGraph(std::move(graph)); }

    // The graph. It is empty after Dispose.
    const Graph& Nodes() const { return *graph_; }
    // Null if `from` or `to` is not in the graph. If no way leads to the target, the result ends at the last
    // node that the search has visited.
    Ref<Way> FindWay(const Key& from, const Key& to) {
        Node* const source = graph_->GetNode(from);
        Node* const target = graph_->GetNode(to);
        return source != nullptr && target != nullptr ? this->FindPath(*source, *target, nullptr) : nullptr;
    }

    void SetTempNode(Astar::IMapNode& node, Astar::ITempMapNode& temp) override {
        static_cast<Node&>(node).TempNode = &temp;
    }
    Astar::ITempMapNode* GetTempNode(const Astar::IMapNode& node) const override {
        return static_cast<const Node&>(node).TempNode;
    }

private:
    const Ref<Graph> graph_;
};

}  // namespace Orbel::Data::Helper
