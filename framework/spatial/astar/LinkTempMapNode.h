#pragma once

#include <memory>

#include "framework/spatial/astar/OpenHeap.h"

namespace Varnis::Astar {

// The record of a node that changes to a cheaper way when one is found.
class LinkTempMapNode : public ITempMapNode {
public:
    class TempMapNodeList;

    using ITempMapNode::ITempMapNode;

    bool CheckNearly(const ITempMapNode& near) const override {
        return G + near.MapNode.GetFatherG(MapNode) < near.G;
    }
};

// Among records with the same F, the one that was added first is taken first, even if its F has changed
// since.
class LinkTempMapNode::TempMapNodeList : public OpenHeap {
public:
    TempMapNodeList() : OpenHeap(true) {}

    std::unique_ptr<ITempMapNode> GenTempNode(IMapNode& node) const override {
        return std::make_unique<LinkTempMapNode>(node);
    }
    void Cleanup() override {}
};

}  // namespace Varnis::Astar
