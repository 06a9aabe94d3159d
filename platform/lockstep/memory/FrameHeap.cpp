/*
 * Hands out memory from one growing mapping and keeps its bookkeeping inside as offsets and
 * handles, so copying the used bytes copies the heap. Root lies at offset 0, followed by blocks,
 * each behind a Block header; freed blocks form one chain per size. Lists and dictionaries build
 * on this: a handle leads through a segment to a Collection, whose Data names a block.
 * HeapInspection loads bytes into a heap of its own and checks them in steps that rely on the
 * steps before.
 */
#include "platform/lockstep/memory/FrameHeap.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <new>
#include <sys/mman.h>

namespace Lockstep {
namespace {

// Twenty doubling segments of 16-byte collections would take more than MaxSize, so the heap is
// full before the segments run out.
constexpr std::uint32_t SegmentCount = 20;
constexpr std::uint32_t FirstSegmentBits = 6;

// Blocks come in sizes of 8, 16, 24, 32 and then four to each doubling, so that a freed block fits many
// requests.
constexpr std::uint32_t SizeCount = 4 + 4 * 23;

// For 100 bytes, shift is 4 and the index 4 + 4 + 6 - 4 = 10, which SizeOfIndex turns into 7 << 4
// = 112. Subtracting 1 first keeps exact sizes such as 64 in their own class.
constexpr std::uint32_t SizeIndex(std::uint32_t size) noexcept {
    if (size <= 32) return (std::max(size, 1u) - 1) / 8;
    const std::uint32_t shift = std::bit_width(size - 1) - 3;
    return 4 + (shift - 3) * 4 + ((size - 1) >> shift) - 4;
}
constexpr std::uint32_t SizeOfIndex(std::uint32_t index) noexcept {
    if (index < 4) return (index + 1) * 8;
    return (5 + index % 4) << (2 + index / 4);
}
static_assert(SizeOfIndex(SizeIndex(33)) == 40 && SizeOfIndex(SizeIndex(64)) == 64);
static_assert(SizeOfIndex(SizeIndex(65)) == 80 && SizeIndex(FrameHeap::MaxSize) == SizeCount - 1);

constexpr std::uint64_t Align(std::uint64_t size) noexcept {
    return (size + 7) & ~std::uint64_t{7};
}

void Require(bool sound) {
    if (!sound) throw std::invalid_argument("these are not the bytes of a frame");
}

}  // namespace

// Stands before each piece of memory that Allocate gives.
struct FrameHeap::Block {
    std::uint32_t Size;
    std::uint32_t NextFree;
};

struct FrameHeap::Root {
    std::uint32_t Size;  // of all memory in use, in bytes
    std::uint32_t CollectionCount;
    std::uint32_t FirstFreeCollection;
    // With this field Root takes 480 bytes, a multiple of 8, so the blocks behind it start
    // aligned.
    std::uint32_t Unused;
    std::uint32_t Segments[SegmentCount];  // of collections; each has twice the room of the one before
    std::uint32_t FirstFree[SizeCount];
};

FrameHeap::FrameHeap() {
    // Reserves addresses only; Commit opens them later, so the heap can grow without moving. Fresh
    // pages read as zero, which is why only Size has to be set.
    void* const memory =
        mmap(nullptr, MaxSize, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    memory_ = static_cast<std::byte*>(memory);
    Commit(sizeof(Root));
    GetRoot().Size = sizeof(Root);
}

FrameHeap::~FrameHeap() {
    munmap(memory_, MaxSize);
}

// Opens memory in powers of two from 1 MiB up, so that mprotect runs seldom: a need of 1.5 MiB
// opens 2 MiB.
void FrameHeap::Commit(std::size_t size) {
    if (size <= committed_) return;
    if (size > MaxSize) throw std::bad_alloc();
    const std::size_t wanted =
        std::min<std::size_t>(MaxSize, std::bit_ceil(std::max(size, std::size_t{1} << 20)));
    if (mprotect(memory_, wanted, PROT_READ | PROT_WRITE) != 0) throw std::bad_alloc();
    committed_ = wanted;
}

FrameHeap::Block& FrameHeap::BlockAt(std::uint32_t offset) const noexcept {
    return *reinterpret_cast<Block*>(memory_ + offset - sizeof(Block));
}

// Takes the block of this size class that was freed last, or else extends the heap. Offset 0
// belongs to Root, so 0 can mean "none".
std::uint32_t FrameHeap::Allocate(std::uint32_t size) {
    if (size > MaxSize) throw std::bad_alloc();
    const std::uint32_t index = SizeIndex(size);
    Root& root = GetRoot();
    if (const std::uint32_t free = root.FirstFree[index]) {
        Block& block = BlockAt(free);
        root.FirstFree[index] = block.NextFree;
        // Free has cleared the contents, so only this field still differs from a new block.
        block.NextFree = 0;
        return free;
    }
    const std::uint32_t rounded = SizeOfIndex(index);
    const std::uint32_t offset = root.Size + sizeof(Block);
    // Comes before the change of Root.Size, so a full heap throws and keeps its state.
    Commit(std::size_t{offset} + rounded);
    root.Size = offset + rounded;
    BlockAt(offset).Size = rounded;
    return offset;
}

// `offset` must name a block in use; nothing here checks it.
void FrameHeap::Free(std::uint32_t offset) noexcept {
    Block& block = BlockAt(offset);
    std::memset(memory_ + offset, 0, block.Size);
    std::uint32_t& first = GetRoot().FirstFree[SizeIndex(block.Size)];
    block.NextFree = first;
    first = offset;
}

std::uint32_t FrameHeap::SizeOf(std::uint32_t offset) const noexcept {
    return BlockAt(offset).Size;
}

// Lists have KeySize 0, so their values start at 0. Three keys of 4 bytes put the values at 16.
std::uint64_t FrameHeap::ValuesOffset(const Collection& collection) noexcept {
    return Align(std::uint64_t{collection.Capacity} * collection.KeySize);
}

std::uint64_t FrameHeap::DataSize(const Collection& collection) noexcept {
    return ValuesOffset(collection) + std::uint64_t{collection.Capacity} * collection.ValueSize;
}

// Handle 100 gives place 163: its highest bit, 128, selects segment 1, and 163 - 128 = 35 is the
// index. The handle must lie between 1 and CollectionCount.
FrameHeap::Collection& FrameHeap::CollectionAt(std::uint32_t handle) const noexcept {
    const std::uint32_t place = handle - 1 + (1u << FirstSegmentBits);
    const std::uint32_t segment = std::bit_width(place) - 1 - FirstSegmentBits;
    const std::uint32_t index = place - (1u << (segment + FirstSegmentBits));
    return reinterpret_cast<Collection*>(memory_ + GetRoot().Segments[segment])[index];
}

FrameHeap::Collection* FrameHeap::Find(std::uint32_t handle, std::uint32_t keySize,
                                       std::uint32_t valueSize) const noexcept {
    // Handle 0 wraps to the largest number.
    if (handle - 1 >= GetRoot().CollectionCount) return nullptr;
    Collection& found = CollectionAt(handle);
    return found.KeySize == keySize && found.ValueSize == valueSize ? &found : nullptr;
}

std::uint32_t FrameHeap::AllocateCollection(std::uint32_t keySize, std::uint32_t valueSize, int capacity) {
    Root& root = GetRoot();
    std::uint32_t handle = root.FirstFreeCollection;
    if (handle == 0) {
        handle = root.CollectionCount + 1;
        const std::uint32_t place = handle - 1 + (1u << FirstSegmentBits);
        // True just for the first handle of a segment. The segment can exist already when Reserve
        // threw in an earlier call.
        if (std::has_single_bit(place)) {
            std::uint32_t& segment = root.Segments[std::bit_width(place) - 1 - FirstSegmentBits];
            if (segment == 0) segment = Allocate(place * sizeof(Collection));
        }
    }
    Collection made{0, 0, 0, static_cast<std::uint16_t>(keySize), static_cast<std::uint16_t>(valueSize)};
    // Done before the handle is taken, so a throw leaves the free chain and the count as they
    // were.
    if (capacity > 0) Reserve(made, capacity);
    Collection& collection = CollectionAt(handle);
    // Data of a free collection holds the next free handle, so it is read before `made` overwrites
    // it.
    if (handle == root.FirstFreeCollection)
        root.FirstFreeCollection = collection.Data;
    else
        root.CollectionCount = handle;
    collection = made;
    return handle;
}

void FrameHeap::FreeCollection(std::uint32_t handle, std::uint32_t keySize,
                               std::uint32_t valueSize) noexcept {
    Collection* const collection = Find(handle, keySize, valueSize);
    if (!collection) return;
    // Must precede the reuse of Data as a link in the free chain.
    if (collection->Data) Free(collection->Data);
    Root& root = GetRoot();
    *collection = {root.FirstFreeCollection, 0, 0, 0, 0};
    root.FirstFreeCollection = handle;
}

void FrameHeap::Reserve(Collection& collection, std::uint32_t capacity) {
    // A FrameList that is used after its list was freed finds it empty and without capacity, and ends here.
    if (collection.ValueSize == 0) throw std::invalid_argument("this list or dictionary was freed");
    Collection grown = collection;
    // At least doubling keeps copies rare when entries are added one by one.
    grown.Capacity = std::max(capacity, collection.Capacity * 2);
    const std::uint64_t size = DataSize(grown);
    if (size > MaxSize) throw std::bad_alloc();
    // The old block is still untouched here, so a throw leaves the collection usable.
    grown.Data = Allocate(static_cast<std::uint32_t>(size));
    if (collection.Data) {
        std::memcpy(memory_ + grown.Data, memory_ + collection.Data,
                    std::size_t{collection.Count} * collection.KeySize);
        // Values are copied apart from the keys, because their offset grows with the capacity.
        std::memcpy(memory_ + grown.Data + ValuesOffset(grown),
                    memory_ + collection.Data + ValuesOffset(collection),
                    std::size_t{collection.Count} * collection.ValueSize);
        Free(collection.Data);
    }
    collection = grown;
}

std::span<const std::byte> FrameHeap::Bytes() const noexcept {
    return {memory_, GetRoot().Size};
}

void FrameHeap::CopyFrom(const FrameHeap& other) {
    Assign(other.Bytes());
}

void FrameHeap::Assign(std::span<const std::byte> bytes) {
    // Read first, since the copy overwrites Root and its Size.
    const std::size_t before = GetRoot().Size;
    Commit(bytes.size());
    std::memcpy(memory_, bytes.data(), bytes.size());
    // Memory beyond Size has to stay zero, as Allocate hands it out without clearing it.
    if (before > bytes.size()) std::memset(memory_ + bytes.size(), 0, before - bytes.size());
}

HeapInspection::HeapInspection(std::span<const std::byte> bytes) {
    Require(bytes.size() >= sizeof(FrameHeap::Root) && bytes.size() <= FrameHeap::MaxSize);
    heap_.Assign(bytes);
    // The following steps take Root.Size as the end of memory.
    Require(heap_.GetRoot().Size == bytes.size());
    FindBlocks();
    CheckFreeBlocks();
    CheckCollections();
}

void HeapInspection::FindBlocks() {
    const std::size_t end = heap_.GetRoot().Size;
    unclaimed_.resize(end / 8 + 1);
    std::size_t offset = sizeof(FrameHeap::Root);
    while (offset < end) {
        offset += sizeof(FrameHeap::Block);
        Require(offset < end);
        const std::uint32_t size = heap_.BlockAt(static_cast<std::uint32_t>(offset)).Size;
        // Size 0 fails too, as it rounds to 8, so the loop moves forward each time.
        Require(size <= end - offset && size == SizeOfIndex(SizeIndex(size)));
        unclaimed_[offset / 8] = true;
        ++left_;
        offset += size;
    }
}

void HeapInspection::CheckFreeBlocks() {
    for (std::uint32_t index = 0; index < SizeCount; ++index) {
        std::uint32_t offset = heap_.GetRoot().FirstFree[index];
        while (offset != 0) {
            // Checks the offset before the block is read. A chain that runs in a circle fails at
            // its second claim of a block.
            Claim(offset, 0);
            const FrameHeap::Block& block = heap_.BlockAt(offset);
            const std::byte* const memory = heap_.At<std::byte>(offset);
            Require(SizeIndex(block.Size) == index);
            // Allocate promises zeros.
            Require(std::all_of(memory, memory + block.Size,
                                [](std::byte byte) { return byte == std::byte{0}; }));
            offset = block.NextFree;
        }
    }
}

void HeapInspection::CheckCollections() {
    const FrameHeap::Root& root = heap_.GetRoot();
    std::uint64_t room = 0;
    for (std::uint32_t i = 0; i < SegmentCount; ++i) {
        const std::uint64_t size = std::uint64_t{1} << (FirstSegmentBits + i);
        if (root.Segments[i] == 0) {
            // Segments follow each other without a gap.
            Require(
                std::all_of(root.Segments + i, std::end(root.Segments), [](auto next) { return next == 0; }));
            break;
        }
        Claim(root.Segments[i], size * sizeof(FrameHeap::Collection));
        room += size;
    }
    // From here on, CollectionAt reaches only claimed segments. Two segments, for example, have
    // room for 64 + 128 = 192.
    Require(root.CollectionCount <= room);

    std::uint32_t free = 0;
    for (std::uint32_t handle = 1; handle <= root.CollectionCount; ++handle) {
        const FrameHeap::Collection& collection = heap_.CollectionAt(handle);
        if (collection.ValueSize == 0) {
            ++free;
            continue;
        }
        Require(collection.Count <= collection.Capacity);
        Require((collection.Capacity == 0) == (collection.Data == 0));
        if (collection.Data) Claim(collection.Data, FrameHeap::DataSize(collection));
    }
    // Follows as many links as there are free collections and must then arrive at 0. A repeated
    // handle would mean a circle, which never gets there, so each free collection is in the chain
    // once.
    std::uint32_t handle = root.FirstFreeCollection;
    for (; free > 0; --free) {
        Require(handle - 1 < root.CollectionCount && heap_.CollectionAt(handle).ValueSize == 0);
        handle = heap_.CollectionAt(handle).Data;
    }
    Require(handle == 0);
}

void HeapInspection::Claim(std::uint32_t offset, std::size_t size) {
    // Bits are set only where blocks begin, after Root, so offset 0 is refused as well.
    Require(offset % 8 == 0 && offset / 8 < unclaimed_.size() && unclaimed_[offset / 8]);
    Require(size <= heap_.BlockAt(offset).Size);
    unclaimed_[offset / 8] = false;
    --left_;
}

void HeapInspection::Finish() const {
    // The constructor has claimed free blocks, segments and the data of collections; what is left
    // belongs to direct callers of Allocate.
    Require(left_ == 0);
}

}  // namespace Lockstep
