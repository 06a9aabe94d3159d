#pragma once

#include <bit>
#include <cstdint>

#include "platform/lockstep/entities/ComponentRegistry.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {

template <class T>
class ComponentWalk;

// The entities of a frame and their components. Components never move in memory. A removed component is no
// longer found, but its memory stays readable until ReleaseRemoved, at the end of the tick.
class EntityStore {
public:
    // A list of components by their offsets in the heap. It is not one of the heap's own lists, so that no
    // handle in a component can name it.
    struct Offsets {
        std::uint32_t Data;
        std::int32_t Count;
        std::int32_t Capacity;
    };
    // Where the parts of the store lie. This record is part of the frame.
    struct Record {
        std::int32_t Capacity;
        std::int32_t Count;  // of entities that exist
        std::int32_t FirstFree;
        std::int32_t TypeCount;
        std::uint32_t Entities;
        std::uint32_t Pools;
        Offsets Removed;
    };

    enum class SetResult { NoSuchEntity = 0, Replaced = 1, Added = 2 };

    EntityStore(FrameHeap& heap, Record& record, int capacity);

    int Count() const noexcept { return record_.Count; }
    // Raises std::length_error when there is no room for another entity.
    EntityRef Create();
    // Gives false when there is no such entity.
    bool Destroy(EntityRef entity);
    bool Exists(EntityRef entity) const noexcept {
        return entity.Version % 2 != 0 &&
               static_cast<std::uint32_t>(entity.Index) < static_cast<std::uint32_t>(record_.Capacity) &&
               EntityAt(entity.Index)->Version == entity.Version;
    }

    // The id of the entity's next type of component after `after`, or 0. Begin with 0 to go through all of
    // them.
    int NextType(EntityRef entity, int after) const noexcept;
    // Null when the entity has no such component. Inline, because rules call this more often than anything
    // else.
    void* Find(EntityRef ref, int type) const noexcept {
        if (!Exists(ref)) return nullptr;
        const Entity& entity = *EntityAt(ref.Index);
        if (!Has(entity, type)) return nullptr;
        const std::uint32_t component = heap_.At<std::uint32_t>(entity.Components)[IndexOf(entity, type)];
        return heap_.At<std::byte>(component + sizeof(Header));
    }
    SetResult Set(EntityRef entity, int type, const void* value);
    // Returns the removed component, or null when there was none.
    void* Remove(EntityRef entity, int type);

    int CountOf(int type) const noexcept;
    // Goes through the components of type T in the order in which they were added. Leaves out those that are
    // added or removed after the walk began.
    template <class T>
    ComponentWalk<T> Walk() const noexcept {
        return ComponentWalk<T>(heap_, PoolOf(ComponentRegistry::IdOf<std::remove_const_t<T>>()).Order);
    }

    // Frees the memory of all removed components. Before that, each is handed to ComponentType::Removed.
    void ReleaseRemoved(FrameBase& frame);

    // Checks a store in bytes from outside, which has to be built like this one, and claims all its memory.
    // Raises std::invalid_argument when something is wrong.
    void Check(HeapInspection& inspection, const Record& record) const;

private:
    template <class T>
    friend class ComponentWalk;

    static constexpr std::int32_t NoPlace = -1;

    struct Entity {
        std::int32_t Version;      // odd while the entity exists
        std::uint32_t Components;  // offset of the list of its components; in a free place, the next free one
        std::uint64_t Types[ComponentRegistry::MaxCount / 64];
    };
    struct Pool {
        Offsets Order;  // 0 where a component was removed in this tick
        std::int32_t Count;
    };
    // Stands before each component.
    struct Header {
        EntityRef Owner;
        std::int32_t Type;
        std::int32_t Place;  // in Pool::Order; NoPlace once the component is removed
    };

    static bool Has(const Entity& entity, unsigned type) noexcept {
        return entity.Types[type / 64] >> type % 64 & 1;
    }
    // The place of a type among the entity's components.
    static int IndexOf(const Entity& entity, unsigned type) noexcept {
        static_assert(ComponentRegistry::MaxCount == 128);
        const std::uint64_t before = (std::uint64_t{1} << type % 64) - 1;
        return type < 64 ? std::popcount(entity.Types[0] & before)
                         : std::popcount(entity.Types[0]) + std::popcount(entity.Types[1] & before);
    }
    static int CountTypes(const Entity& entity) noexcept;

    Entity* EntityAt(std::int32_t index) const noexcept { return heap_.At<Entity>(record_.Entities) + index; }
    Pool& PoolOf(int type) const noexcept { return heap_.At<Pool>(record_.Pools)[type]; }
    std::uint32_t* DataOf(const Offsets& offsets) const noexcept {
        return heap_.At<std::uint32_t>(offsets.Data);
    }
    // Makes room for `count` more. Functions that change the store call it first, since memory may run out.
    void Reserve(Offsets& offsets, int count);
    // There has to be room already, see Reserve.
    void Add(Offsets& offsets, std::uint32_t component) noexcept;
    // Moves `count` offsets into a block of `size` bytes.
    std::uint32_t Enlarge(std::uint32_t offsets, int count, std::size_t size);
    void Detach(std::uint32_t component);

    FrameHeap& heap_;
    Record& record_;
};

// Usage: for (auto [entity, component] : walk). `component` is a pointer.
template <class T>
class ComponentWalk {
public:
    struct Item {
        EntityRef Entity;
        T* Component;
    };
    struct End {};

    class Iterator {
    public:
        Item operator*() const noexcept {
            const std::uint32_t offset = At(index_);
            return {heap_->At<EntityStore::Header>(offset)->Owner,
                    heap_->At<T>(offset + sizeof(EntityStore::Header))};
        }
        Iterator& operator++() noexcept {
            ++index_;
            Skip();
            return *this;
        }
        friend bool operator==(const Iterator& iterator, End) noexcept {
            return iterator.index_ >= iterator.end_;
        }

    private:
        friend class ComponentWalk;
        Iterator(FrameHeap& heap, const EntityStore::Offsets& order) noexcept
            : heap_(&heap), order_(&order), end_(order.Count) {
            Skip();
        }
        // Looks the list up each time, since it moves when components are added during the walk.
        std::uint32_t At(int index) const noexcept { return heap_->At<std::uint32_t>(order_->Data)[index]; }
        void Skip() noexcept {
            while (index_ < end_ && At(index_) == 0) ++index_;
        }

        FrameHeap* heap_;
        const EntityStore::Offsets* order_;
        int index_ = 0;
        int end_;
    };

    Iterator begin() const noexcept { return {heap_, order_}; }
    End end() const noexcept { return {}; }

private:
    friend class EntityStore;
    ComponentWalk(FrameHeap& heap, const EntityStore::Offsets& order) noexcept : heap_(heap), order_(order) {}

    FrameHeap& heap_;
    const EntityStore::Offsets& order_;
};

}  // namespace Lockstep
