#pragma once

#include <iterator>
#include <list>
#include <utility>

#include "framework/engine/resource/pool/PoolSystem.h"

namespace Code::System::Pool {

// Keeps nodes of lists for their next use, so that a list that grows and shrinks all the time allocates no
// memory. A node is a list with one entry, which is spliced into another list:
//
//     std::list<int> node = LinkedListNodePool<int>::Get();
//     node.front() = 7;
//     numbers.splice(numbers.end(), node);
//     LinkedListNodePool<int>::Release(numbers, numbers.begin());
//
// Main thread only.
template <class T>
class LinkedListNodePool final : public ICleanable {
public:
    static LinkedListNodePool& Pool() {
        static auto& pool = PoolSystem::GetOrCreate<LinkedListNodePool>();
        return pool;
    }

    // The entry of the node is an empty T.
    static std::list<T> Get() {
        std::list<T>& idle = Pool().idle_;
        std::list<T> node;
        if (idle.empty()) {
            node.emplace_back();
        } else {
            node.splice(node.begin(), idle, idle.begin());
        }
        return node;
    }

    // Takes the node out of `list`.
    static void Release(std::list<T>& list, typename std::list<T>::iterator node) {
        std::list<T>& idle = Pool().idle_;
        idle.splice(idle.end(), list, node);
        // The old value is destroyed last, because that may call this pool again.
        const T former = std::exchange(*node, T());
    }

    void Clear() override { idle_.clear(); }
    void Dispose() override { Clear(); }

private:
    std::list<T> idle_;
};

}  // namespace Code::System::Pool
