#pragma once

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/Visitors.h"

namespace Varnis::Astar {

// The nodes in which an Astar searches.
template <class N>
class IAstarGraph {
public:
    virtual ~IAstarGraph() = default;

    virtual int TotalNodeCount() const = 0;
    // Visits every node once, always in the same order.
    virtual void ForEachNodes(VisitorRef<N&> action) const = 0;

    virtual void Dispose() = 0;
};

namespace Utils {

template <class N>
ArrayList<N*> GetAllNodes(const IAstarGraph<N>& graph) {
    ArrayList<N*> nodes(graph.TotalNodeCount());
    graph.ForEachNodes([&](N& node) { nodes.Add(&node); });
    return nodes;
}

}  // namespace Utils

}  // namespace Varnis::Astar
