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

// The state of a zone at one moment, as texts. The host and a client of a zone each fill one with the same
// names. Either both are equal, or the first line in which they differ shows what went wrong.
//
// Values that change by themselves, like the time of a buff, are not included.
struct ZoneState {
    using Fields = std::map<std::string, std::string>;

    // Enumerations are numbers, and floats have just enough digits to be read back exactly. Null and empty
    // texts are equal.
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
    // The tags of all markers, with "closed" before those of closed decorations.
    Fields Markers;
    Fields Variables;

    // A line for each field, in the order of ids and names.
    std::string ToString() const;
    // The lines that only one of the states has, with "-" before those of `from` and "+" before those of
    // `to`. Empty if both are equal.
    static std::string Difference(const ZoneState& from, const ZoneState& to);

private:
    static std::string OfFloat(float value);
};

// What a client has been told about a zone, whatever it shows at the moment. After each batch of messages it
// equals Zone::State for that player.
ZoneState StateOf(const Slave::Layer::LayerZone& zone);

}  // namespace Varnis::Game3D::Host
