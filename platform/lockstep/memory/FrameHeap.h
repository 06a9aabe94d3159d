#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <type_traits>
#include <vector>

namespace Lockstep {

// What may lie in a frame: plain values without pointers and without padding, whose random bytes would make
// checksums differ. All zeros has to be a valid value.
template <class T>
concept FrameRecord = std::is_trivially_copyable_v<T> && std::has_unique_object_representations_v<T> &&
                      alignof(T) <= 8;

// A list of values in a frame, as records hold it: 4 bytes, 0 for none. Copies of a handle name the same
// list. FrameHeap::Resolve gives the list itself.
template <FrameRecord T>
struct ListHandle {
    std::uint32_t Value = 0;

    constexpr explicit operator bool() const noexcept { return Value != 0; }
    friend constexpr bool operator==(ListHandle, ListHandle) noexcept = default;
};

// Names a dictionary as a ListHandle names a list.
template <FrameRecord TKey, FrameRecord TValue>
struct DictionaryHandle {
    std::uint32_t Value = 0;

    constexpr explicit operator bool() const noexcept { return Value != 0; }
    friend constexpr bool operator==(DictionaryHandle, DictionaryHandle) noexcept = default;
};

template <class T>
class FrameList;
template <class TKey, class TValue>
class FrameDictionary;

// The one block of memory in which the records of a frame lie. They are named by offsets, so the block can be
// copied. It grows, up to MaxSize, but never moves: pointers into it stay valid.
//
// Equal calls in equal order give equal bytes, on every machine: memory is zero until somebody writes to it,
// and zero again once it is free.
class FrameHeap {
public:
    static constexpr std::uint32_t MaxSize = 1u << 28;

    FrameHeap();
    ~FrameHeap();
    FrameHeap(const FrameHeap&) = delete;
    FrameHeap& operator=(const FrameHeap&) = delete;

    // Returns the offset of zeros, aligned to 8 bytes. Raises std::bad_alloc when the block would grow beyond
    // MaxSize.
    std::uint32_t Allocate(std::uint32_t size);
    void Free(std::uint32_t offset) noexcept;
    // The size of an allocated piece in bytes, which can be more than was asked for.
    std::uint32_t SizeOf(std::uint32_t offset) const noexcept;

    // Does not check the offset, which has to come from Allocate.
    template <class T>
    T* At(std::uint32_t offset) noexcept {
        return reinterpret_cast<T*>(memory_ + offset);
    }
    template <class T>
    const T* At(std::uint32_t offset) const noexcept {
        return reinterpret_cast<const T*>(memory_ + offset);
    }
    std::uint32_t OffsetOf(const void* pointer) const noexcept {
        return static_cast<std::uint32_t>(static_cast<const std::byte*>(pointer) - memory_);
    }

    template <FrameRecord T>
    ListHandle<T> AllocateList(int capacity = 0) {
        return {AllocateCollection(0, sizeof(T), capacity)};
    }
    template <FrameRecord TKey, FrameRecord TValue>
    DictionaryHandle<TKey, TValue> AllocateDictionary(int capacity = 0) {
        return {AllocateCollection(sizeof(TKey), sizeof(TValue), capacity)};
    }
    // Does nothing when there is no such list any more.
    template <FrameRecord T>
    void Free(ListHandle<T> list) noexcept {
        FreeCollection(list.Value, 0, sizeof(T));
    }
    template <FrameRecord TKey, FrameRecord TValue>
    void Free(DictionaryHandle<TKey, TValue> dictionary) noexcept {
        FreeCollection(dictionary.Value, sizeof(TKey), sizeof(TValue));
    }

    // The result reads as false when the handle names nothing: 0, a freed list, or an invented number. After
    // a list was freed, its handle can come to name a new one. Lists of a constant heap are read-only.
    template <FrameRecord T>
    FrameList<T> TryResolve(ListHandle<T> list) noexcept;
    template <FrameRecord T>
    FrameList<const T> TryResolve(ListHandle<T> list) const noexcept;
    template <FrameRecord TKey, FrameRecord TValue>
    FrameDictionary<TKey, TValue> TryResolve(DictionaryHandle<TKey, TValue> dictionary) noexcept;
    template <FrameRecord TKey, FrameRecord TValue>
    FrameDictionary<TKey, const TValue> TryResolve(DictionaryHandle<TKey, TValue> dictionary) const noexcept;
    // Like TryResolve, but raises std::invalid_argument when the handle names nothing.
    template <class THandle>
    auto Resolve(THandle handle) {
        return Existing(TryResolve(handle));
    }
    template <class THandle>
    auto Resolve(THandle handle) const {
        return Existing(TryResolve(handle));
    }

    // All bytes in use, for snapshots and checksums. HeapInspection reads them back.
    std::span<const std::byte> Bytes() const noexcept;
    void CopyFrom(const FrameHeap& other);

private:
    template <class T>
    friend class FrameList;
    template <class TKey, class TValue>
    friend class FrameDictionary;
    friend class HeapInspection;

    struct Block;
    struct Root;

    // What a handle names. It never moves, so every FrameList of the same list sees it grow.
    struct Collection {
        std::uint32_t Data;  // while it is free, the handle of the next free one
        std::uint32_t Count;
        std::uint32_t Capacity;
        std::uint16_t KeySize;    // 0 for lists
        std::uint16_t ValueSize;  // 0 while it is free
    };

    template <class TCollection>
    static TCollection Existing(TCollection found) {
        return found ? found : throw std::invalid_argument("no such list or dictionary");
    }
    Root& GetRoot() const noexcept { return *reinterpret_cast<Root*>(memory_); }
    Block& BlockAt(std::uint32_t offset) const noexcept;
    void Commit(std::size_t size);
    void Assign(std::span<const std::byte> bytes);
    std::uint32_t AllocateCollection(std::uint32_t keySize, std::uint32_t valueSize, int capacity);
    void FreeCollection(std::uint32_t handle, std::uint32_t keySize, std::uint32_t valueSize) noexcept;
    static std::uint64_t ValuesOffset(const Collection& collection) noexcept;
    static std::uint64_t DataSize(const Collection& collection) noexcept;
    Collection& CollectionAt(std::uint32_t handle) const noexcept;
    // Null when there is no such collection.
    Collection* Find(std::uint32_t handle, std::uint32_t keySize, std::uint32_t valueSize) const noexcept;
    void Reserve(Collection& collection, std::uint32_t capacity);

    std::byte* memory_;
    std::size_t committed_ = 0;
};

// Checks the bytes of a heap that came from outside, before anybody uses them. The constructor checks the
// offsets and sizes of the heap itself; the owners of memory check their own, and claim their blocks. Each
// block must have exactly one owner: then no two values overlap, and no chain of offsets runs in a circle.
// Whatever is wrong raises std::invalid_argument.
class HeapInspection {
public:
    explicit HeapInspection(std::span<const std::byte> bytes);

    // For reading. Lists in it can be resolved already.
    const FrameHeap& Heap() const noexcept { return heap_; }
    // A block of at least `size` bytes has to begin at `offset`, and nobody may have claimed it before.
    void Claim(std::uint32_t offset, std::size_t size);
    // Every block has to be claimed by now.
    void Finish() const;

private:
    void FindBlocks();
    void CheckFreeBlocks();
    void CheckCollections();

    FrameHeap heap_;
    std::vector<bool> unclaimed_;  // by offset / 8
    std::size_t left_ = 0;
};

}  // namespace Lockstep

#include "platform/lockstep/memory/FrameDictionary.h"
#include "platform/lockstep/memory/FrameList.h"
