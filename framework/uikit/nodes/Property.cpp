#include "framework/uikit/nodes/Property.h"

#include "framework/uikit/nodes/Node.h"

namespace Kui {

PropertyValue Get(const Node& node, Property property) {
    switch (property) {
        case Property::Position:
            return {.Numbers = node.Position() - node.Shift()};
        case Property::Size:
            return {.Numbers = node.Size() - node.Growth()};
        case Property::Scale:
            return {.Numbers = node.Scale()};
        case Property::Rotation:
            return {.Numbers = {node.Rotation(), 0}};
        case Property::Alpha:
            return {.Numbers = {node.Alpha(), 0}};
        case Property::Tint:
            return {.Colour = node.Tint()};
        case Property::Grey:
            return {.Numbers = {node.IsGrey() ? 1.0f : 0.0f, 0}};
        case Property::Touchable:
            return {.Numbers = {node.IsTouchable() ? 1.0f : 0.0f, 0}};
        case Property::Text:
            return {.Text = node.Text()};
        case Property::Icon:
            return {.Text = node.Icon()};
        case Property::Style:
            return {.Text = node.Style()};
        case Property::Count:
            break;
    }
    return {};
}

void Set(Node& node, Property property, const PropertyValue& value) {
    switch (property) {
        case Property::Position:
            return node.SetPosition(value.Numbers + node.Shift());
        case Property::Size:
            return node.SetSize(value.Numbers + node.Growth());
        case Property::Scale:
            return node.SetScale(value.Numbers);
        case Property::Rotation:
            return node.SetRotation(value.Numbers.X);
        case Property::Alpha:
            return node.SetAlpha(value.Numbers.X);
        case Property::Tint:
            return node.SetTint(value.Colour);
        case Property::Grey:
            return node.SetGrey(value.Numbers.X != 0);
        case Property::Touchable:
            return node.SetTouchable(value.Numbers.X != 0);
        case Property::Text:
            return node.SetText(value.Text);
        case Property::Icon:
            return node.SetIcon(value.Text);
        case Property::Style:
            return node.SetStyle(value.Text);
        case Property::Count:
            break;
    }
}

}  // namespace Kui
