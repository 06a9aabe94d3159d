#include "framework/rooms/wire/Properties.h"

#include <bit>
#include <stdexcept>
#include <utility>

namespace Varnis::Rooms {

using Lockstep::BitStream;

namespace {

void SerializeValue(BitStream& stream, std::int32_t& value) {
    stream.Serialize(value);
}
void SerializeValue(BitStream& stream, bool& value) {
    stream.Serialize(value);
}
void SerializeValue(BitStream& stream, float& value) {
    auto bits = std::bit_cast<std::uint32_t>(value);
    stream.Serialize(bits);
    value = std::bit_cast<float>(bits);
}
void SerializeValue(BitStream& stream, std::vector<std::int32_t>& values) {
    auto count = static_cast<std::uint32_t>(values.size());
    stream.Serialize(count);
    if (stream.IsReading()) {
        if (count > stream.BitsLeft() / 32) throw std::out_of_range("the list ends early");
        values.resize(count);
    }
    for (std::int32_t& value : values) stream.Serialize(value);
}

template <std::size_t Index = 0>
void MakeKind(Property& value, std::size_t kind) {
    if constexpr (Index < std::variant_size_v<Property>) {
        if (kind == Index)
            value.emplace<Index>();
        else
            MakeKind<Index + 1>(value, kind);
    } else {
        throw std::out_of_range("a property of no known kind");
    }
}

}  // namespace

void Serialize(BitStream& stream, std::string& text) {
    std::optional<std::string> sent = std::move(text);
    stream.Serialize(sent);
    text = std::move(sent).value_or("");
}

void Serialize(BitStream& stream, Property& value) {
    auto kind = static_cast<std::uint8_t>(value.index());
    stream.Serialize(kind);
    if (stream.IsReading()) MakeKind(value, kind);
    std::visit([&](auto& content) { SerializeValue(stream, content); }, value);
}

void Serialize(BitStream& stream, Properties& properties) {
    auto count = static_cast<std::uint8_t>(properties.size());
    stream.Serialize(count);
    if (stream.IsReading()) {
        properties.clear();
        for (int i = 0; i < count; ++i) {
            std::string key;
            Serialize(stream, key);
            Serialize(stream, properties[key]);
        }
        return;
    }
    for (auto& [key, value] : properties) {
        std::string name = key;
        Serialize(stream, name);
        Serialize(stream, value);
    }
}

std::size_t SizeOf(const std::string& key, const Property& value) {
    const auto* const list = std::get_if<std::vector<std::int32_t>>(&value);
    return key.size() + (list ? list->size() * sizeof(std::int32_t) : sizeof(std::int32_t));
}

}  // namespace Varnis::Rooms
