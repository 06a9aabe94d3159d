#pragma once

#include <array>
#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Asset;

// Visits the fields of a component or an asset, which one function describes:
//
//     void Lamp::Describe(Fields& fields) {
//         fields("range", range_);
//         fields("colour", colour_);
//         fields("switch", switch_);
//     }
//
// The same function serves reading, writing and copying. Fields can be numbers, texts, vectors, colours,
// enumerations, handles of objects and components, shared assets, structs that have such a function
// themselves, and lists of all these. Handles refer to objects of the same tree; in a copy they refer to the
// copied objects. An enumeration without names can get any value from a file.
class Fields {
public:
    virtual ~Fields() = default;

    template <class T>
    void operator()(std::string_view name, T& value) {
        Begin(name);
        Visit(value);
        End();
    }

    // An enumeration with the names of its values, from 0 on. Text files use the names.
    template <class Enum>
    requires std::is_enum_v<Enum>
    void operator()(std::string_view name, Enum& value, std::span<const std::string_view> names) {
        Begin(name);
        auto number = static_cast<std::int32_t>(value);
        Choice(number, names);
        value = static_cast<Enum>(number);
        End();
    }

    // A long list of values, as in a mesh or a sound. Stored as they lie in memory, without a call for each,
    // so they must consist of numbers only. Text files cannot contain them.
    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Block(std::string_view name, std::vector<T>& values) {
        Begin(name);
        Bytes(values);
        End();
    }

protected:
    // The list of a block, independent of its type.
    class Row {
    public:
        virtual std::span<std::byte> Bytes() = 0;
        virtual void Resize(std::size_t count) = 0;
        const std::size_t ItemSize;

    protected:
        explicit Row(std::size_t itemSize) : ItemSize(itemSize) {}
        ~Row() = default;
    };

    // Called before and after each field, and each item of a list.
    virtual void Begin(std::string_view) {}
    virtual void BeginItem(std::size_t) {}
    virtual void End() {}

    virtual void Value(bool& value) = 0;
    virtual void Value(std::int32_t& value) = 0;
    virtual void Value(std::uint32_t& value) = 0;
    virtual void Value(float& value) = 0;
    virtual void Value(std::string& value) = 0;
    // The floats of a vector or matrix.
    virtual void Value(std::span<float> values) = 0;
    virtual void Choice(std::int32_t& value, std::span<const std::string_view> names) = 0;
    // Text files of art/ name colours, so they override this. By default, a colour is stored as a number.
    virtual void Paint(Colour& colour);
    virtual void Bytes(Row& row) = 0;

    // References to an object or asset; may be null.
    virtual void Reference(Handle<GameObject>& object) = 0;
    virtual void Reference(std::shared_ptr<Asset>& asset) = 0;

    // Called before the items of a list, with their number. Returns how many there will be.
    virtual std::size_t Count(std::size_t count) = 0;

    // Called for a value that the field cannot have. Throws.
    [[noreturn]] virtual void Fail(const std::string& what) = 0;

private:
    template <class T>
    void Visit(T& value);
    template <class T>
    void Visit(std::vector<T>& list) {
        const std::size_t count = Count(list.size());
        // The list grows item by item, in case the count in a broken file is too large.
        if (count < list.size()) list.resize(count);
        for (std::size_t i = 0; i < count; ++i) {
            if (i == list.size()) list.emplace_back();
            BeginItem(i);
            Visit(list[i]);
            End();
        }
    }
    template <class T, std::size_t Size>
    void Visit(std::array<T, Size>& list) {
        for (T& item : list) Visit(item);
    }
    void Visit(std::vector<std::byte>& bytes) { Bytes(bytes); }
    void Visit(Handle<GameObject>& object) { Reference(object); }
    template <std::derived_from<Component> T>
    void Visit(Handle<T>& component);
    template <std::derived_from<Asset> T>
    void Visit(std::shared_ptr<T>& asset);

    template <class T>
    void Bytes(std::vector<T>& values);
};

inline void Fields::Paint(Colour& colour) {
    auto number = std::bit_cast<std::uint32_t>(colour);
    Value(number);
    colour = std::bit_cast<Colour>(number);
}

template <class T>
void Fields::Visit(T& value) {
    if constexpr (std::same_as<T, Colour>) {
        Paint(value);
    } else if constexpr (std::is_enum_v<T>) {
        auto number = static_cast<std::int32_t>(value);
        Value(number);
        value = static_cast<T>(number);
    } else if constexpr (std::same_as<T, Vector2> || std::same_as<T, Vector3> || std::same_as<T, Vector4> ||
                         std::same_as<T, Quaternion> || std::same_as<T, Matrix>) {
        static_assert(sizeof(T) % sizeof(float) == 0);
        Value(std::span(reinterpret_cast<float*>(&value), sizeof(T) / sizeof(float)));
    } else if constexpr (requires { value.Describe(*this); }) {
        value.Describe(*this);
    } else {
        Value(value);
    }
}

template <class T>
void Fields::Bytes(std::vector<T>& values) {
    class RowOf final : public Row {
    public:
        explicit RowOf(std::vector<T>& values) : Row(sizeof(T)), values_(values) {}
        std::span<std::byte> Bytes() override { return std::as_writable_bytes(std::span(values_)); }
        void Resize(std::size_t count) override { values_.resize(count); }

    private:
        std::vector<T>& values_;
    };
    RowOf row(values);
    Bytes(static_cast<Row&>(row));
}

// A component is stored as its object; reading takes the first component of the class there.
template <std::derived_from<Component> T>
void Fields::Visit(Handle<T>& component) {
    Handle<GameObject> object;
    if (component) object = component->Object();
    Reference(object);
    component = object ? object->template GetComponent<T>() : nullptr;
}

template <std::derived_from<Asset> T>
void Fields::Visit(std::shared_ptr<T>& asset) {
    std::shared_ptr<Asset> any = std::const_pointer_cast<std::remove_const_t<T>>(asset);
    Reference(any);
    asset = std::dynamic_pointer_cast<T>(any);
    if (any && !asset) Fail("the asset is of another kind");
}

}  // namespace Engine
