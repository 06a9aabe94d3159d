#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/geometry/Vector3.h"
#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis::Game3D::Slave::Layer {
class LayerZone;
}

namespace Varnis::Game3D::Host {

// What is so in a zone at one moment, as texts. The host of a zone and whoever watches it fill one each, with
// the same names; then both are equal, or the first line in which their texts differ tells what went wrong.
//
// What passes by itself, as the time of a buff, is no part of it.
struct ZoneState {
    using Fields = std::map<std::string, std::string>;

    // Enumerations as numbers, floats so short that they read back as they are. Null and empty are one.
    static std::string TextOf(std::string_view text) { return "\"" + std::string(text) + "\""; }
    static std::string TextOf(const Text& text) { return TextOf(text.View()); }
    static std::string TextOf(const char* text) { return TextOf(std::string_view(text)); }
    static std::string TextOf(const Geometry::Vector3& position);
    static std::string TextOf(const Value& value);
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) static std::string TextOf(T value) {
        if constexpr (std::is_enum_v<T>)
            return std::to_string(static_cast<std::int64_t>(value));
        else if constexpr (std::floating_point<T>)
            return OfFloat(static_cast<float>(value));
        else
            return std::to_string(value);
    }

    struct Thing {
        std::string Kind;  // "unit", "item" or "spell"
        std::int32_t Template = 0;
        std::map<std::string, std::string> Fields;

        template <class T>
        void Set(const std::string& name, const T& value) {
            Fields[name] = TextOf(value);
        }
    };

    Thing& Add(std::uint32_t id, std::string_view kind, std::int32_t templateID) {
        return Things[id] = {std::string(kind), templateID, {}};
    }

    std::map<std::uint32_t, Thing> Things;
    // The tags of all flags, and "closed" in front of those of decorations that are.
    Fields Markers;
    Fields Variables;

    // A line for each field, in the order of ids and names.
    std::string ToString() const;
    // The lines that only one of them has, with "-" in front of those of `from` and "+" in front of those of
    // `to`. Empty when they are equal.
    static std::string Difference(const ZoneState& from, const ZoneState& to);

private:
    static std::string OfFloat(float value);
};

// What a client has heard of a zone. Behind a batch of messages it is the State of the host's Zone for that
// player, whatever the client shows at that moment.
ZoneState StateOf(const Slave::Layer::LayerZone& zone);

}  // namespace Varnis::Game3D::Host
