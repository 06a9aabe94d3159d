#pragma once

#include <charconv>
#include <optional>

#include "framework/core/base/Text.h"
#include "framework/uikit/nodes/Root.h"

// For what lies over the runners of a race.
namespace Quen {

// A place on the screen, in units, as the children of `parent` have theirs.
inline Kui::Vector2 FromScreen(const Kui::Component& parent, const Kui::Vector2& place) {
    return parent.FromScreen(place * Kui::Root::Current().ContentScale());
}

// The number by which battles know a player. Nothing for what is no number.
inline std::optional<int> ToDigitId(const Varnis::Text& text) {
    const std::string_view digits = text.View();
    int id = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), id);
    if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return id;
}

}  // namespace Quen
