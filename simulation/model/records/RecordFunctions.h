/*
 * Serializes, clears and prints records through VisitFields, so a new field only has to be visited
 * there to take part in all three. Each walk hands a field to an overload chosen by its type, and
 * nested records and lists lead back into the same functions.
 */
#pragma once

#include <stdexcept>

#include "platform/lockstep/stream/FrameSerializer.h"
#include "simulation/model/records/FramePrinter.h"
#include "simulation/model/records/HashCode.h"

// The functions of records that Record.h names, each by a walk through the fields.
namespace Simulation {

template <class T>
void SerializeFields(T& record, Lockstep::FrameSerializer& serializer);

template <class T>
void SerializeValue(T* value, Lockstep::FrameSerializer& serializer) {
    // A type's own Serialize goes first, then what the serializer knows itself; only the rest is
    // walked field by field.
    if constexpr (requires { T::Serialize(value, serializer); })
        T::Serialize(value, serializer);
    else if constexpr (requires { serializer.Serialize(*value); })
        serializer.Serialize(*value);
    else
        SerializeFields(*value, serializer);
}
template <class T>
void SerializeValue(Lockstep::ListHandle<T>* list, Lockstep::FrameSerializer& serializer) {
    serializer.Serialize(*list, &SerializeValue<T>);
}
template <class TKey, class TValue>
void SerializeValue(Lockstep::DictionaryHandle<TKey, TValue>* dictionary,
                    Lockstep::FrameSerializer& serializer) {
    serializer.Serialize(*dictionary, &SerializeValue<TKey>, &SerializeValue<TValue>);
}

template <class T>
void SerializeFields(T& record, Lockstep::FrameSerializer& serializer) {
    if constexpr (requires { record.Field(); }) {
        // The number of the member goes before its fields, because reading must select the member
        // before VisitFields can reach it. When writing, selecting the same number again changes
        // nothing.
        std::int32_t field = record.Field();
        serializer.Serialize(field);
        if (!record.Select(field)) throw std::invalid_argument("no such member of a union");
    }
    VisitFields(record, [&](const char*, auto& field) { SerializeValue(&field, serializer); });
}

template <class T>
void ClearHandle(T& field, Lockstep::FrameHeap& heap) {
    // Values without ClearPointers own nothing on the heap as far as this walk knows, and are left
    // as they are.
    if constexpr (requires { field.ClearPointers(heap); }) field.ClearPointers(heap);
}
template <class T>
void ClearHandle(Lockstep::ListHandle<T>& list, Lockstep::FrameHeap& heap) {
    // The elements are cleared first, since their handles lie in the memory that Free gives back.
    if (const auto values = heap.TryResolve(list))
        for (T& value : values) ClearHandle(value, heap);
    heap.Free(list);
    // Only this handle becomes zero; copies of the record keep the old one.
    list = {};
}
template <class TKey, class TValue>
void ClearHandle(Lockstep::DictionaryHandle<TKey, TValue>& dictionary, Lockstep::FrameHeap& heap) {
    // Only values are cleared, so keys must not hold lists.
    if (const auto entries = heap.TryResolve(dictionary))
        for (const auto [key, value] : entries) ClearHandle(value, heap);
    heap.Free(dictionary);
    dictionary = {};
}
template <class T>
void ClearHandles(T& record, Lockstep::FrameHeap& heap) {
    VisitFields(record, [&](const char*, auto& field) { ClearHandle(field, heap); });
}

template <class T>
void PrintFields(const T& record, FramePrinter& printer) {
    VisitFields(record, [&](const char* name, const auto& field) { printer.Print(name, field); });
}

}  // namespace Simulation
