#pragma once

#include "framework/core/collections/Visitors.h"
#include "framework/core/types/Value.h"

namespace Varnis::Astar {

// A place in a graph, and what ways to it cost. It belongs to its graph.
class IMapNode {
public:
    IMapNode() = default;
    IMapNode(const IMapNode&) = delete;
    IMapNode& operator=(const IMapNode&) = delete;
    virtual ~IMapNode() = default;

    // The number of the node's area, given by Astar::InitCloseArea. Nodes with different numbers cannot reach
    // each other.
    virtual int CloseAreaIndex() const = 0;
    virtual void SetCloseAreaIndex(int index) = 0;

    // For the owner of the graph to use.
    virtual Value Tag() const = 0;
    virtual void SetTag(Value tag) = 0;

    // ForEachNext visits the neighbours, always in the same order, until `action` returns true. Returns
    // whether it did.
    virtual int NextCount() const = 0;
    virtual bool ForEachNext(VisitorRef<IMapNode&> action) const = 0;

    // Whether there is a way from `other` to this node. `other` has this node as a neighbour.
    virtual bool TestCross(const IMapNode& other) const = 0;
    // The cost of the step from `father` to this node.
    virtual float GetFatherG(const IMapNode& father) const = 0;
    // The least cost of the way from here to `target`. If this estimate is too high, searches are faster, but
    // ways may be longer than necessary.
    virtual float GetTargetH(const IMapNode& target) const = 0;

    virtual void Dispose() = 0;
};

}  // namespace Varnis::Astar
