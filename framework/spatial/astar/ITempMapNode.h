#pragma once

#include <cstdint>

#include "framework/spatial/astar/IMapNode.h"

namespace Varnis::Astar {

class IOpenList;

// What a search knows of one node. Made once, and used again by every search.
class ITempMapNode {
public:
    explicit ITempMapNode(IMapNode& node) noexcept : MapNode(node) {}
    ITempMapNode(const ITempMapNode&) = delete;
    ITempMapNode& operator=(const ITempMapNode&) = delete;
    virtual ~ITempMapNode() = default;

    IMapNode& MapNode;
    // The node before it on the best way known. The first one is its own father.
    ITempMapNode* Father = nullptr;
    // The cost of that way, the estimate for the rest, and their sum.
    float F = 0;
    float G = 0;
    float H = 0;

    virtual void SetFather(ITempMapNode& father, const ITempMapNode& target) {
        Father = &father;
        G = father.G + MapNode.GetFatherG(father.MapNode);
        H = MapNode.GetTargetH(target.MapNode);
        F = G + H;
    }
    // Forgets the father, and the list that holds it.
    virtual void Dispose() {
        Father = nullptr;
        list_ = nullptr;
    }
    // Whether the way to `near`, which is open, would be cheaper through this node. Kinds that always answer
    // false keep the first way found.
    virtual bool CheckNearly(const ITempMapNode& /*near*/) const { return false; }

private:
    friend class IOpenList;
    friend class OpenHeap;

    const IOpenList* list_ = nullptr;
    // Where in the list.
    std::uint32_t place_ = 0;
};

}  // namespace Varnis::Astar
