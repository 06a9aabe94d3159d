/*
 * Lets tests check the io functions of messages without a real byte format. Write runs an object's
 * io function with an archive that notes each operation and its value, and Read runs the same
 * function with an archive that plays those notes back in order. Nested values add their
 * operations to the same flat list, and containers and objects put a count or a type name in front
 * of their content. ToText turns the list into one line for comparison.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// The operations that an io function called, with their values.
using Recording = std::vector<std::pair<std::string, Value>>;

// An archive that writes a recording, or plays one back. A reader throws FormatException if it asks for
// another operation than the writer made.
template <bool Writes>
class RecordingArchive {
public:
    static constexpr bool IsWriting = Writes;

    explicit RecordingArchive(Recording& recording) : recording_(recording) {}

// The name of the operation is also the text that is recorded, so a value written with S32 cannot
// be read with VS32.
#define OPERATION(NAME)     \
    template <class T>      \
    void NAME(T& value) {   \
        Pass(#NAME, value); \
    }
    OPERATION(Bool)
    OPERATION(U8)
    OPERATION(S32)
    OPERATION(U32)
    OPERATION(S64)
    OPERATION(VS32)
    OPERATION(VU32)
    OPERATION(F32)
    OPERATION(UTF)
    OPERATION(Enum)
    OPERATION(DateTime)
    OPERATION(TimeSpan)
    OPERATION(RawData)
#undef OPERATION

    template <class T>
    void Body(T& value) {
        // Records nothing of its own. The operations of the value follow directly in the list.
        value.io(*this);
    }
    template <class T>
    void Optional(Ref<T>& object) {
        Object("Optional", object);
    }
    template <class T>
    void Obj(Ref<T>& object) {
        Object("Obj", object);
    }
    template <class T>
    void ObjAny(Ref<T>& object) {
        Object("ObjAny", object);
    }
    template <class T>
    void Fields(T& object) {
        for (const FieldInfo* field : object.GetType().Fields()) {
            if (field->Has(FieldFlags::Local)) continue;
            Value value = field->Get(&object);
            // The field's name serves as the operation, so a reader that meets the fields in
            // another order fails. The value is a copy, and Set stores it back into the object.
            Pass(std::string(field->Name).c_str(), value);
            field->Set(&object, value);
        }
    }

    void Bytes(Ref<ArrayND<std::uint8_t, 1>>& bytes) {
        Array(bytes, [this](std::uint8_t& byte) { U8(byte); });
    }
    template <class T, class Each>
    void List(Ref<ArrayList<T>>& list, Each each) {
        const std::int32_t count = Count("List", list);
        if constexpr (!Writes) {
            // The elements have to exist before each can fill them through a reference. For null
            // the count is -1, so neither loop runs.
            for (std::int32_t i = 0; i < count; ++i) list->Add(T());
        }
        for (std::int32_t i = 0; i < count; ++i) each((*list)[i]);
    }
    template <class T, std::size_t Rank, class Each>
    void Array(Ref<ArrayND<T, Rank>>& array, Each each) {
        const std::int32_t count = Count("Array", array);
        if constexpr (!Writes) {
            // Count made an array without elements. It is replaced by one of the recorded length,
            // since an array does not grow like a list.
            if (count >= 0) array = MakeRef<ArrayND<T, Rank>>(std::array<int, Rank>{count});
        }
        for (std::int32_t i = 0; i < count; ++i) each(array->AsSpan()[i]);
    }
    template <class K, class V, class EachKey, class EachValue>
    void Map(Ref<HashMap<K, V>>& map, EachKey eachKey, EachValue eachValue) {
        const std::int32_t count = Count("Map", map);
        if constexpr (Writes) {
            if (map == nullptr) return;
            for (auto [key, value] : *map) {
                // The keys in the map must not be changed, but eachKey takes a reference that it
                // could write to, so it gets a copy.
                K copy = key;
                eachKey(copy);
                eachValue(value);
            }
        } else {
            for (std::int32_t i = 0; i < count; ++i) {
                K key{};
                V value{};
                eachKey(key);
                eachValue(value);
                // Added after both parts are read, since the key decides the entry's place in the
                // map.
                map->Add(std::move(key), std::move(value));
            }
        }
    }

private:
    template <class T>
    void Pass(const std::string& operation, T& value) {
        if constexpr (Writes) {
            recording_.emplace_back(operation, Value(value));
        } else {
            // Moves on by one entry per operation. Reading beyond the end throws std::out_of_range
            // from at, not FormatException.
            const auto& [recorded, content] = recording_.at(next_++);
            if (recorded != operation) throw FormatException(recorded + " is read as " + operation);
            value = content.template As<T>();
        }
    }

    // Passes the number of elements, or -1 for null. When reading, makes an empty container.
    template <class T>
    std::int32_t Count(const char* operation, Ref<T>& container) {
        std::int32_t count = container != nullptr ? container->Count() : -1;
        Pass(operation, count);
        // Null and empty stay different: -1 gives null, and 0 gives a container without elements.
        if constexpr (!Writes) container = count >= 0 ? MakeRef<T>() : nullptr;
        return count;
    }

    // Passes the name of the object's type. Its body follows if T has an io function.
    template <class T>
    void Object(const char* operation, Ref<T>& object) {
        // Takes the type of the object itself, which may be derived from T, so that a reader can
        // make the same class again. Null is recorded as a null text.
        Text type = object != nullptr ? Text(Value(object).Type().FullName()) : Text();
        Pass(operation, type);
        if constexpr (!Writes) {
            object = nullptr;
            if (!type.IsNull()) object = ReflectionUtil::GetType(type)->Create().template As<Ref<T>>();
        }
        // Decided when compiling. For a T without io, the type name is all that is recorded.
        if constexpr (requires { object->io(*this); }) {
            if (object != nullptr) object->io(*this);
        }
    }

    // Held by reference, so the recording has to outlive the archive.
    Recording& recording_;
    std::size_t next_ = 0;
};

// value is not const because io is the same function for both directions and takes its fields by
// reference.
template <class T>
Recording Write(T& value) {
    Recording recording;
    RecordingArchive<true> archive(recording);
    value.io(archive);
    return recording;
}

// Takes the recording by value, so the caller's copy can be read again or compared afterwards.
template <class T>
void Read(Recording recording, T& value) {
    RecordingArchive<false> archive(recording);
    value.io(archive);
}

// Returns the operations with their values, such as "S32 200; UTF; Obj Player".
inline std::string ToText(const Recording& recording) {
    std::string text;
    for (const auto& [operation, value] : recording) {
        if (!text.empty()) text += "; ";
        text += operation;
        // A null value leaves the name alone, so a null text gives "UTF" and an empty one gives
        // "UTF " with a space.
        if (!value.IsNull()) text += ' ' + value.ToString();
    }
    return text;
}

}  // namespace Varnis
