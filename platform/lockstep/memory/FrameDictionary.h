#pragma once

#include <cstring>
#include <iterator>

#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {

// A dictionary that lies in a frame, found by FrameHeap::Resolve and valid until it is freed. Entries come in
// the order in which their keys were added. A search compares one key after the other, so a dictionary should
// hold some dozens at most. Values move when the dictionary grows, and when an earlier entry is removed.
template <class TKey, class TValue>
class FrameDictionary {
public:
    struct Entry {
        const TKey& Key;
        TValue& Value;
    };

    class Iterator {
    public:
        using difference_type = std::ptrdiff_t;
        using value_type = Entry;

        Entry operator*() const noexcept { return {*key_, *value_}; }
        Iterator& operator++() noexcept {
            ++key_, ++value_;
            return *this;
        }
        friend bool operator==(const Iterator&, const Iterator&) noexcept = default;

    private:
        friend class FrameDictionary;
        Iterator(const TKey* key, TValue* value) noexcept : key_(key), value_(value) {}

        const TKey* key_;
        TValue* value_;
    };

    explicit operator bool() const noexcept { return entries_ != nullptr; }

    int Count() const noexcept { return static_cast<int>(entries_->Count); }
    Iterator begin() const noexcept { return {Keys(), Values()}; }
    Iterator end() const noexcept { return {Keys() + entries_->Count, Values() + entries_->Count}; }

    // Null when the key is missing.
    TValue* Find(TKey key) const noexcept {
        const int index = IndexOf(key);
        return index < 0 ? nullptr : Values() + index;
    }
    bool Contains(TKey key) const noexcept { return IndexOf(key) >= 0; }

    // Returns false and changes nothing when the key is there already.
    bool Add(TKey key, std::remove_const_t<TValue> value) const {
        if (Contains(key)) return false;
        const std::uint32_t count = entries_->Count;
        if (count == entries_->Capacity) heap_->Reserve(*entries_, count + 1);
        std::memcpy(Keys() + count, &key, sizeof(TKey));
        std::memcpy(Values() + count, &value, sizeof(TValue));
        ++entries_->Count;
        return true;
    }
    void Set(TKey key, std::remove_const_t<TValue> value) const {
        if (TValue* const found = Find(key))
            *found = value;
        else
            Add(key, value);
    }
    // Returns whether the key was there.
    bool Remove(TKey key) const noexcept {
        const int index = IndexOf(key);
        if (index < 0) return false;
        std::memmove(Keys() + index, Keys() + index + 1, (Count() - index - 1) * sizeof(TKey));
        std::memmove(Values() + index, Values() + index + 1, (Count() - index - 1) * sizeof(TValue));
        Cut(entries_->Count - 1);
        return true;
    }
    void Clear() const noexcept { Cut(0); }

private:
    friend class FrameHeap;
    using Heap = std::conditional_t<std::is_const_v<TValue>, const FrameHeap, FrameHeap>;

    FrameDictionary(Heap* heap, FrameHeap::Collection* entries) noexcept : heap_(heap), entries_(entries) {}

    TKey* Keys() const noexcept {
        return const_cast<TKey*>(static_cast<const FrameHeap*>(heap_)->At<TKey>(entries_->Data));
    }
    TValue* Values() const noexcept {
        return heap_->template At<TValue>(entries_->Data + FrameHeap::ValuesOffset(*entries_));
    }
    int IndexOf(TKey key) const noexcept {
        const TKey* const keys = Keys();
        for (int i = 0; i < Count(); ++i)
            if (std::memcmp(keys + i, &key, sizeof(TKey)) == 0) return i;
        return -1;
    }
    void Cut(std::uint32_t count) const noexcept {
        std::memset(static_cast<void*>(Keys() + count), 0, (entries_->Count - count) * sizeof(TKey));
        std::memset(static_cast<void*>(Values() + count), 0, (entries_->Count - count) * sizeof(TValue));
        entries_->Count = count;
    }

    Heap* heap_;
    FrameHeap::Collection* entries_;
};

template <FrameRecord TKey, FrameRecord TValue>
FrameDictionary<TKey, TValue> FrameHeap::TryResolve(DictionaryHandle<TKey, TValue> dictionary) noexcept {
    return {this, Find(dictionary.Value, sizeof(TKey), sizeof(TValue))};
}
template <FrameRecord TKey, FrameRecord TValue>
FrameDictionary<TKey, const TValue> FrameHeap::TryResolve(
    DictionaryHandle<TKey, TValue> dictionary) const noexcept {
    return {this, Find(dictionary.Value, sizeof(TKey), sizeof(TValue))};
}

}  // namespace Lockstep
