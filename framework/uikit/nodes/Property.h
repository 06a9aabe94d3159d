#pragma once

#include <cstdint>
#include <string>

#include "framework/uikit/Basics.h"

namespace Kui {

class Node;

// What pages of controllers and transitions change about a node.
enum class Property : std::uint8_t {
    Position,
    Size,
    Scale,
    Rotation,
    Alpha,
    Tint,
    Grey,
    Touchable,
    Text,
    Icon,  // the address of a picture
    Style,
    Count,
};

// Each property uses one field: Position, Size and Scale both Numbers; Rotation, Alpha, Grey and Touchable
// the first of them; Tint the Colour; all others the Text.
struct PropertyValue {
    Vector2 Numbers;
    Kui::Colour Colour;
    std::string Text;
};

PropertyValue Get(const Node& node, Property property);
void Set(Node& node, Property property, const PropertyValue& value);

}  // namespace Kui
