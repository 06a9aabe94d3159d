#pragma once

#include <memory>

#include "framework/spatial/astar/OpenHeap.h"

namespace Varnis::Astar {

// Changes to a cheaper way when one is found.
class LinkTempMapNode : public ITempMapNode {
public:
    class TempMapNodeList;

    using ITempMapNode::ITempMapNode;

    bool CheckNearly(const ITempMapNode& near) const override {
        return G + near.MapNode.GetFatherG(MapNode) < near.G;
    }
};

// Among equals, the record that came first is taken first, whatever happened to its F since.
class LinkTempMapNode::TempMapNodeList : public OpenHeap {
public:
    TempMapNodeList() : OpenHeap(true) {}

    std::unique_ptr<ITempMapNode> GenTempNode(IMapNode& node) const override {
        return std::make_unique<LinkTempMapNode>(node);
    }
    void Cleanup() override {}
};

}  // namespace Varnis::Astar
