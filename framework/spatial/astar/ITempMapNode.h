#pragma once

#include <cstdint>

#include "framework/spatial/astar/IMapNode.h"

namespace Varnis::Astar {

class IOpenList;

// What a search knows about one node. Every search uses the same record again.
class ITempMapNode {
public:
    explicit ITempMapNode(IMapNode& node) noexcept : MapNode(node) {}
    ITempMapNode(const ITempMapNode&) = delete;
    ITempMapNode& operator=(const ITempMapNode&) = delete;
    virtual ~ITempMapNode() = default;

    IMapNode& MapNode;
    // The previous node on the best way known. The first node is its own father.
    ITempMapNode* Father = nullptr;
    // G is the cost of that way, H the estimate for the rest, and F their sum.
    float F = 0;
    float G = 0;
    float H = 0;

    virtual void SetFather(ITempMapNode& father, const ITempMapNode& target) {
        Father = &father;
        G = father.G + MapNode.GetFatherG(father.MapNode);
        H = MapNode.GetTargetH(target.MapNode);
        F = G + H;
    }
    // Forgets the father, and the list that this record is in.
    virtual void Dispose() {
        Father = nullptr;
        list_ = nullptr;
    }
    // Whether the way to `near`, which still waits, would be cheaper through this node. Kinds of records that
    // always return false keep the first way found.
    virtual bool CheckNearly(const ITempMapNode& /*near*/) const { return false; }

private:
    friend class IOpenList;
    friend class OpenHeap;

    const IOpenList* list_ = nullptr;
    // The position in that list.
    std::uint32_t place_ = 0;
};

}  // namespace Varnis::Astar
