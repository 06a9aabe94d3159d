#pragma once

#include "framework/core/collections/Visitors.h"
#include "framework/core/types/Value.h"

namespace Varnis::Astar {

// A place of a graph, and what it costs to come here. It belongs to its graph.
class IMapNode {
public:
    IMapNode() = default;
    IMapNode(const IMapNode&) = delete;
    IMapNode& operator=(const IMapNode&) = delete;
    virtual ~IMapNode() = default;

    // Nodes with different numbers cannot reach each other. Astar::InitCloseArea hands them out.
    virtual int CloseAreaIndex() const = 0;
    virtual void SetCloseAreaIndex(int index) = 0;

    // For the owner of the graph.
    virtual Value Tag() const = 0;
    virtual void SetTag(Value tag) = 0;

    // Its neighbours, always in the same order, until `action` answers true. Tells whether it did.
    virtual int NextCount() const = 0;
    virtual bool ForEachNext(VisitorRef<IMapNode&> action) const = 0;

    // Whether there is a way from `other`, which has this node as a neighbour.
    virtual bool TestCross(const IMapNode& other) const = 0;
    // What the step from `father` costs.
    virtual float GetFatherG(const IMapNode& father) const = 0;
    // What the rest of the way costs at least. An estimate that is too high makes searches faster, and ways
    // longer than they have to be.
    virtual float GetTargetH(const IMapNode& target) const = 0;

    virtual void Dispose() = 0;
};

}  // namespace Varnis::Astar
