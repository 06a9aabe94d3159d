#pragma once

#include <bit>
#include <cstdint>

#include "platform/lockstep/entities/ComponentRegistry.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {

template <class T>
class ComponentWalk;

// The entities of a frame and their components, which never move. What is removed is gone at once for every
// question; its memory stays readable until ReleaseRemoved, at the end of the tick.
class EntityStore {
public:
    // Components by their offsets. This is no list of the heap's, so that no handle in a component can name
    // it.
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
    // Raises std::length_error when there is no room for another one.
    EntityRef Create();
    // Gives false when there is no such entity.
    bool Destroy(EntityRef entity);
    bool Exists(EntityRef entity) const noexcept {
        return entity.Version % 2 != 0 &&
               static_cast<std::uint32_t>(entity.Index) < static_cast<std::uint32_t>(record_.Capacity) &&
               EntityAt(entity.Index)->Version == entity.Version;
    }

    // The id of the first component after `after`, 0 when there is none: all components of an entity.
    int NextType(EntityRef entity, int after) const noexcept;
    // Rules ask this more often than anything else.
    void* Find(EntityRef ref, int type) const noexcept {
        if (!Exists(ref)) return nullptr;
        const Entity& entity = *EntityAt(ref.Index);
        if (!Has(entity, type)) return nullptr;
        const std::uint32_t component = heap_.At<std::uint32_t>(entity.Components)[IndexOf(entity, type)];
        return heap_.At<std::byte>(component + sizeof(Header));
    }
    SetResult Set(EntityRef entity, int type, const void* value);
    // Gives the memory of the component, or null when there was none.
    void* Remove(EntityRef entity, int type);

    int CountOf(int type) const noexcept;
    // In the order in which they were added, without those that were added since the walk began, and without
    // those that are removed meanwhile.
    template <class T>
    ComponentWalk<T> Walk() const noexcept {
        return ComponentWalk<T>(heap_, PoolOf(ComponentRegistry::IdOf<std::remove_const_t<T>>()).Order);
    }

    // Ends the lives of all removed components. Each is handed to its type's callback before its memory goes.
    void ReleaseRemoved(FrameBase& frame);

    // Whether the store in bytes from outside is sound, and built like this one. Claims all its memory.
    void Check(HeapInspection& inspection, const Record& record) const;

private:
    template <class T>
    friend class ComponentWalk;

    static constexpr std::int32_t NoPlace = -1;

    struct Entity {
        std::int32_t Version;      // odd while it exists
        std::uint32_t Components;  // their offsets, by type; while it is free, the next free one
        std::uint64_t Types[ComponentRegistry::MaxCount / 64];
    };
    struct Pool {
        Offsets Order;  // 0 where one was removed in this tick
        std::int32_t Count;
    };
    // Stands before each component.
    struct Header {
        EntityRef Owner;
        std::int32_t Type;
        std::int32_t Place;  // in the order; NoPlace once it is removed
    };

    static bool Has(const Entity& entity, unsigned type) noexcept {
        return entity.Types[type / 64] >> type % 64 & 1;
    }
    // Among the entity's components.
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
    // Makes room for `count` more. Whatever changes the store does so first, since memory may run out.
    void Reserve(Offsets& offsets, int count);
    // Where there is room.
    void Add(Offsets& offsets, std::uint32_t component) noexcept;
    // Moves `count` offsets into a block of `size` bytes.
    std::uint32_t Enlarge(std::uint32_t offsets, int count, std::size_t size);
    void Detach(std::uint32_t component);

    FrameHeap& heap_;
    Record& record_;
};

// for (auto [entity, component] : walk). The component is a pointer.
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
        // The offsets move when others are added during the walk.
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
