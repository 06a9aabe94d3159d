#pragma once

#include <concepts>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/FixedQuaternion.h"
#include "platform/lockstep/numbers/FixedVector2.h"
#include "platform/lockstep/stream/BitStream.h"
#include "platform/lockstep/systems/ButtonState.h"

namespace Lockstep {

// Reads or writes the records of a frame field by field, for inputs, dumps and tests; a snapshot copies
// memory instead. Lists and dictionaries are written with their records. Reading makes new ones in the heap.
class FrameSerializer {
public:
    // For players' inputs: a button takes one bit, and there are no lists or dictionaries.
    explicit FrameSerializer(BitStream& stream) noexcept : Stream(stream), heap_(nullptr) {}
    FrameSerializer(BitStream& stream, FrameHeap& heap) noexcept : Stream(stream), heap_(&heap) {}

    BitStream& Stream;

    template <class T>
    requires requires(BitStream& stream, T& value) { stream.Serialize(value); }
    void Serialize(T& value) { Stream.Serialize(value); }
    template <class T>
    requires std::is_enum_v<T>
    void Serialize(T& value) {
        auto number = static_cast<std::underlying_type_t<T>>(value);
        Serialize(number);
        value = static_cast<T>(number);
    }
    void Serialize(FixedVector2& value);
    void Serialize(FixedVector3& value);
    void Serialize(FixedQuaternion& value);
    void Serialize(EntityRef& value);
    void Serialize(AssetGuid& value) { Stream.Serialize(value.Value); }
    void Serialize(ButtonState& value);
    // Takes one bit.
    void Serialize(Bool32& value);

    // `element` reads or writes a single element.
    template <FrameRecord T>
    void Serialize(ListHandle<T>& handle, void (*element)(T*, FrameSerializer&)) {
        FrameList<T> list = Heap().TryResolve(handle);
        std::uint32_t count = list ? list.Count() : 0;
        bool exists = static_cast<bool>(list);
        if (!Begin(exists, count)) {
            if (Stream.IsReading()) handle = {};
            return;
        }
        if (Stream.IsReading()) list = Heap().Resolve(handle = Heap().template AllocateList<T>());
        for (std::uint32_t i = 0; i < count; ++i) {
            T value{};
            if (!Stream.IsReading()) value = list[i];
            element(&value, *this);
            if (Stream.IsReading()) list.Add(value);
        }
    }
    template <FrameRecord TKey, FrameRecord TValue>
    void Serialize(DictionaryHandle<TKey, TValue>& handle, void (*key)(TKey*, FrameSerializer&),
                   void (*value)(TValue*, FrameSerializer&)) {
        FrameDictionary<TKey, TValue> dictionary = Heap().TryResolve(handle);
        std::uint32_t count = dictionary ? dictionary.Count() : 0;
        bool exists = static_cast<bool>(dictionary);
        if (!Begin(exists, count)) {
            if (Stream.IsReading()) handle = {};
            return;
        }
        if (!Stream.IsReading()) {
            for (const auto [oldKey, oldValue] : dictionary) {
                TKey keyCopy = oldKey;
                TValue valueCopy = oldValue;
                key(&keyCopy, *this);
                value(&valueCopy, *this);
            }
            return;
        }
        dictionary = Heap().Resolve(handle = Heap().template AllocateDictionary<TKey, TValue>());
        for (std::uint32_t i = 0; i < count; ++i) {
            TKey newKey{};
            TValue newValue{};
            key(&newKey, *this);
            value(&newValue, *this);
            dictionary.Add(newKey, newValue);
        }
    }

private:
    // Raises std::logic_error when there is no heap, as for inputs.
    FrameHeap& Heap() const;
    bool Begin(bool& exists, std::uint32_t& count);

    FrameHeap* heap_;
};

}  // namespace Lockstep
