#pragma once

#include <memory>

#include "framework/spatial/astar/OpenHeap.h"

namespace Varnis::Astar {

// The record of a node that keeps the first way found. Searches are faster, but ways may be longer than
// necessary.
class FastTempMapNode : public ITempMapNode {
public:
    class FastOpenList;

    using ITempMapNode::ITempMapNode;
};

class FastTempMapNode::FastOpenList : public OpenHeap {
public:
    FastOpenList() : OpenHeap(false) {}

    std::unique_ptr<ITempMapNode> GenTempNode(IMapNode& node) const override {
        return std::make_unique<FastTempMapNode>(node);
    }
    void Cleanup() override { Clear(); }
};

}  // namespace Varnis::Astar
