#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

// What a pool keeps, from the first use to the end of the process.
template <class TItem>
struct PoolItems {
    std::mutex Lock;
    std::vector<TItem> Free;

    static PoolItems& Instance() {
        static auto& items = *new PoolItems;
        return items;
    }
};

// Objects that are used again, for code outside of the rules. Any thread may take and return them.
template <class T>
class Pool {
public:
    // The object that was returned last, as it was left, or a new one.
    static std::unique_ptr<T> Get() {
        {
            const std::scoped_lock lock(Items().Lock);
            if (!Items().Free.empty()) {
                std::unique_ptr<T> item = std::move(Items().Free.back());
                Items().Free.pop_back();
                return item;
            }
        }
        return std::make_unique<T>();
    }
    static void Return(std::unique_ptr<T> item) {
        if (item == nullptr) return;
        const std::scoped_lock lock(Items().Lock);
        Items().Free.push_back(std::move(item));
    }
    static int Count() {
        const std::scoped_lock lock(Items().Lock);
        return static_cast<int>(Items().Free.size());
    }

private:
    static auto& Items() { return PoolItems<std::unique_ptr<T>>::Instance(); }
};

// The same for lists, which keep their memory.
template <class T>
class ListPool {
public:
    // An empty list with room for `capacity` elements.
    static std::vector<T> Get(int capacity) {
        std::vector<T> list;
        const std::scoped_lock lock(Items().Lock);
        auto& free = Items().Free;
        if (free.empty()) {
            list.reserve(static_cast<std::size_t>(capacity < 1 ? 16 : capacity));
            return list;
        }
        const auto room = static_cast<std::size_t>(std::max(capacity, 0));
        const int fitting =
            IListExtensions::FindIndex(free, [&](const auto& one) { return one.capacity() >= room; });
        const int chosen = fitting >= 0 ? fitting : static_cast<int>(free.size()) - 1;
        list = std::move(free[static_cast<std::size_t>(chosen)]);
        IListExtensions::RemoveBySwap(free, chosen);
        list.reserve(room);
        return list;
    }
    static void Return(std::vector<T> list) {
        list.clear();
        const std::scoped_lock lock(Items().Lock);
        Items().Free.push_back(std::move(list));
    }

private:
    static auto& Items() { return PoolItems<std::vector<T>>::Instance(); }
};

}  // namespace Simulation
