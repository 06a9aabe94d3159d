/*
 * Keeps a frame's entities and components in its heap, tied together by offsets. An entity's type
 * bits match a list of component offsets sorted by type id, while each pool lists the components
 * of one type in the order they were added. Remove and Destroy leave a zero in the pool's order
 * and put the component on the Removed list; ReleaseRemoved later frees it and closes the gaps.
 * Room is reserved before anything is linked or unlinked, so that running out of memory leaves the
 * lists consistent.
 */
#include "platform/lockstep/entities/EntityStore.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace Lockstep {
namespace {

void Require(bool sound) {
    if (!sound) throw std::invalid_argument("the entities of this frame are broken");
}

}  // namespace

// The registry has to be complete by now, since the number of pools is fixed here, one for each
// id.
EntityStore::EntityStore(FrameHeap& heap, Record& record, int capacity) : heap_(heap), record_(record) {
    const int types = ComponentRegistry::Get().Count();
    record = {};
    record.Capacity = capacity;
    record.TypeCount = types;
    record.Entities = heap.Allocate(capacity * sizeof(Entity));
    record.Pools = heap.Allocate(types * sizeof(Pool));
    // The first entity gets the first place.
    for (int i = capacity; i > 0; --i) {
        // Free places are linked by index plus one, so that 0 can end the list. With a capacity of
        // 3, place 2 gets 0, place 1 gets 3, place 0 gets 2, and FirstFree ends as 1.
        EntityAt(i - 1)->Components = record.FirstFree;
        record.FirstFree = i;
    }
}

int EntityStore::CountTypes(const Entity& entity) noexcept {
    int count = 0;
    for (const std::uint64_t word : entity.Types) count += std::popcount(word);
    return count;
}

EntityRef EntityStore::Create() {
    if (record_.FirstFree == 0) throw std::length_error("no room for another entity");
    const std::int32_t index = record_.FirstFree - 1;
    Entity& entity = *EntityAt(index);
    record_.FirstFree = static_cast<std::int32_t>(entity.Components);
    entity.Components = 0;
    // Turns the even version odd, which marks the place as taken. From version 2 the new entity
    // gets 3, so a reference from before, with version 1, no longer matches.
    ++entity.Version;
    ++record_.Count;
    return {index, entity.Version};
}

bool EntityStore::Destroy(EntityRef ref) {
    if (!Exists(ref)) return false;
    Entity& entity = *EntityAt(ref.Index);
    const int count = CountTypes(entity);
    // Comes first because memory may run out: the entity is then still whole.
    Reserve(record_.Removed, count);
    for (int i = 0; i < count; ++i) Detach(heap_.At<std::uint32_t>(entity.Components)[i]);
    if (entity.Components) heap_.Free(entity.Components);
    // The version becomes even and the place goes to the front of the free list, so the place
    // freed last is used first.
    entity = {entity.Version + 1, static_cast<std::uint32_t>(record_.FirstFree), {}};
    record_.FirstFree = ref.Index + 1;
    --record_.Count;
    return true;
}

// Reads the type bits anew on each call, so the caller may remove the type it has just been given
// and go on from its id.
int EntityStore::NextType(EntityRef entity, int after) const noexcept {
    if (Exists(entity))
        for (int type = after + 1; type < record_.TypeCount; ++type)
            if (Has(*EntityAt(entity.Index), type)) return type;
    return 0;
}

EntityStore::SetResult EntityStore::Set(EntityRef ref, int type, const void* value) {
    // An id beyond the registry already throws std::out_of_range here; id 0 and reserved ids have
    // size 0.
    const int size = ComponentRegistry::Get()[type].Size;
    if (size == 0) throw std::invalid_argument("no such type of component");
    if (!Exists(ref)) return SetResult::NoSuchEntity;
    if (void* const there = Find(ref, type)) {
        // The component keeps its address and its place in the pool's order. The value may overlap
        // it, even be the component itself.
        std::memmove(there, value, size);
        return SetResult::Replaced;
    }
    Entity& entity = *EntityAt(ref.Index);
    Pool& pool = PoolOf(type);

    const int count = CountTypes(entity), index = IndexOf(entity, type);
    const std::size_t needed = (count + 1) * sizeof(std::uint32_t);
    // Leaves room to grow: for a third component, 12 bytes are needed and 18 requested, so a
    // fourth fits as well.
    if (!entity.Components || heap_.SizeOf(entity.Components) < needed)
        entity.Components = Enlarge(entity.Components, count, needed * 3 / 2);
    Reserve(pool.Order, 1);
    // Each new component reserves the room that its removal will need, so that no frame grows when a round
    // ends.
    int all = 1;
    // Order.Count still includes components removed in this tick, so the sum covers what is on
    // Removed already. With 5 in the orders, 2 of them removed, all is 6 and Reserve is asked for
    // 4 more.
    for (int i = 1; i < record_.TypeCount; ++i) all += PoolOf(i).Order.Count;
    Reserve(record_.Removed, all - record_.Removed.Count);
    // The last step that needs memory. What follows only links the component in.
    const std::uint32_t component = heap_.Allocate(sizeof(Header) + size);

    *heap_.At<Header>(component) = {ref, type, pool.Order.Count};
    std::memcpy(heap_.At<std::byte>(component + sizeof(Header)), value, size);
    Add(pool.Order, component);
    ++pool.Count;
    auto* const offsets = heap_.At<std::uint32_t>(entity.Components);
    // Keeps the list sorted by type. When an entity with types 2 and 70 gets type 5, index is 1
    // and one offset moves up.
    std::memmove(offsets + index + 1, offsets + index, (count - index) * sizeof *offsets);
    offsets[index] = component;
    entity.Types[type / 64] |= std::uint64_t{1} << type % 64;
    return SetResult::Added;
}

void* EntityStore::Remove(EntityRef ref, int type) {
    void* const found = Find(ref, type);
    if (!found) return nullptr;
    Entity& entity = *EntityAt(ref.Index);
    const int count = CountTypes(entity), index = IndexOf(entity, type);
    auto* const offsets = heap_.At<std::uint32_t>(entity.Components);
    Reserve(record_.Removed, 1);
    Detach(offsets[index]);
    std::memmove(offsets + index, offsets + index + 1, (count - index - 1) * sizeof *offsets);
    offsets[count - 1] = 0;
    entity.Types[type / 64] &= ~(std::uint64_t{1} << type % 64);
    return found;
}

void EntityStore::Detach(std::uint32_t component) {
    Header& header = *heap_.At<Header>(component);
    Pool& pool = PoolOf(header.Type);
    // A zero instead of closing the gap keeps the indexes of walks under way right.
    DataOf(pool.Order)[header.Place] = 0;
    header.Place = NoPlace;
    --pool.Count;
    Add(record_.Removed, component);
}

void EntityStore::Reserve(Offsets& offsets, int count) {
    if (offsets.Count + count <= offsets.Capacity) return;
    const std::int32_t capacity = std::max({8, offsets.Capacity * 2, offsets.Count + count});
    offsets.Data = Enlarge(offsets.Data, offsets.Count, capacity * sizeof(std::uint32_t));
    offsets.Capacity = capacity;
}

void EntityStore::Add(Offsets& offsets, std::uint32_t component) noexcept {
    DataOf(offsets)[offsets.Count++] = component;
}

std::uint32_t EntityStore::Enlarge(std::uint32_t offsets, int count, std::size_t size) {
    const std::uint32_t larger = heap_.Allocate(static_cast<std::uint32_t>(size));
    if (offsets) {
        std::copy_n(heap_.At<std::uint32_t>(offsets), count, heap_.At<std::uint32_t>(larger));
        heap_.Free(offsets);
    }
    return larger;
}

int EntityStore::CountOf(int type) const noexcept {
    return PoolOf(type).Count;
}

void EntityStore::ReleaseRemoved(FrameBase& frame) {
    Offsets& removed = record_.Removed;
    if (removed.Count == 0) return;
    // Count is read anew each time, so components that a Removed callback removes are handled in
    // this run too.
    for (int i = 0; i < removed.Count; ++i) {
        const std::uint32_t component = std::exchange(DataOf(removed)[i], 0);
        const Header header = *heap_.At<Header>(component);
        const ComponentType& type = ComponentRegistry::Get()[header.Type];
        if (type.Removed) type.Removed(frame, header.Owner, heap_.At<std::byte>(component + sizeof(Header)));
        heap_.Free(component);
    }
    removed.Count = 0;

    for (int type = 1; type < record_.TypeCount; ++type) {
        Offsets& order = PoolOf(type).Order;
        // Equal counts mean that no zeros are in the order.
        if (order.Count == PoolOf(type).Count) continue;
        int place = 0;
        for (int i = 0; i < order.Count; ++i) {
            // Emptying each place before filling the next free one turns a, 0, b into a, b, 0,
            // with no old offsets left behind Count. Places shift here, so no walk may be under
            // way.
            const std::uint32_t component = std::exchange(DataOf(order)[i], 0);
            if (component == 0) continue;
            heap_.At<Header>(component)->Place = place;
            DataOf(order)[place++] = component;
        }
        order.Count = place;
    }
}

void EntityStore::Check(HeapInspection& inspection, const Record& record) const {
    const FrameHeap& heap = inspection.Heap();
    Require(record.Capacity == record_.Capacity && record.TypeCount == record_.TypeCount);
    inspection.Claim(record.Entities, record.Capacity * sizeof(Entity));
    inspection.Claim(record.Pools, record.TypeCount * sizeof(Pool));
    const auto* const pools = heap.At<Pool>(record.Pools);
    const auto claim = [&](const Offsets& offsets) {
        Require(offsets.Count >= 0 && offsets.Count <= offsets.Capacity);
        Require((offsets.Data == 0) == (offsets.Capacity == 0));
        if (offsets.Data)
            inspection.Claim(offsets.Data, std::size_t(offsets.Capacity) * sizeof(std::uint32_t));
    };
    claim(record.Removed);
    // A store passes only after ReleaseRemoved, before anything else is removed.
    Require(record.Removed.Count == 0);
    for (int type = 0; type < record.TypeCount; ++type) claim(pools[type].Order);

    const auto* const entities = heap.At<Entity>(record.Entities);
    std::vector<int> counts(record.TypeCount);
    int free = 0;
    for (int i = 0; i < record.Capacity; ++i) {
        const Entity& entity = entities[i];
        const int count = CountTypes(entity);
        if (entity.Version % 2 == 0) {
            Require(count == 0);
            ++free;
            continue;
        }
        if (entity.Components) inspection.Claim(entity.Components, count * sizeof(std::uint32_t));
        Require(entity.Components || count == 0);
        const auto* component = heap.At<std::uint32_t>(entity.Components);
        for (int type = 0; type < ComponentRegistry::MaxCount; ++type) {
            if (!Has(entity, type)) continue;
            Require(type < record.TypeCount && ComponentRegistry::Get()[type].Size > 0);
            inspection.Claim(*component, sizeof(Header) + ComponentRegistry::Get()[type].Size);
            const Header& header = *heap.At<Header>(*component);
            const Offsets& order = pools[type].Order;
            Require(header.Owner == EntityRef{i, entity.Version} && header.Type == type);
            Require(header.Place >= 0 && header.Place < order.Count);
            // The header and the order have to name each other.
            Require(heap.At<std::uint32_t>(order.Data)[header.Place] == *component);
            ++counts[type];
            ++component;
        }
    }
    Require(record.Count == record.Capacity - free);
    // Each component found above has a place of its own, so equal counts also rule out zeros and
    // strays in the order.
    for (int type = 0; type < record.TypeCount; ++type)
        Require(pools[type].Count == counts[type] && pools[type].Order.Count == counts[type]);
    // Takes exactly as many steps as there are free places and must then be at 0. A loop would
    // never get there, so the list holds each free place once. A next of 0 too early wraps around
    // and fails the range check.
    std::uint32_t next = record.FirstFree;
    for (; free > 0; --free) {
        Require(next - 1 < static_cast<std::uint32_t>(record.Capacity) &&
                entities[next - 1].Version % 2 == 0);
        next = entities[next - 1].Components;
    }
    Require(next == 0);
}

}  // namespace Lockstep
