#pragma once

#include <memory>

#include "framework/spatial/astar/ITempMapNode.h"

namespace Varnis::Astar {

// The records of a search that wait for their turn, or those that are done. The list does not own them.
class IOpenList {
public:
    IOpenList() = default;
    IOpenList(const IOpenList&) = delete;
    IOpenList& operator=(const IOpenList&) = delete;
    virtual ~IOpenList() = default;

    // Makes a record of the kind that this list takes.
    virtual std::unique_ptr<ITempMapNode> GenTempNode(IMapNode& node) const = 0;
    // Makes room for `count` records, so that searches allocate no memory.
    virtual void Reserve(int count) = 0;

    virtual void Push(ITempMapNode& node) = 0;
    // Takes out the record with the lowest F. Null if there is none with a finite F.
    virtual ITempMapNode* Pop() = 0;
    bool Contains(const ITempMapNode& node) const noexcept { return node.list_ == this; }
    // Call this after the F of a record in this list has changed.
    virtual void ReSort(ITempMapNode& changed) = 0;
    virtual bool IsEmpty() const = 0;

    // Called before and after each search.
    virtual void Clear() = 0;
    virtual void Cleanup() = 0;
};

}  // namespace Varnis::Astar
