/*
 * Turns a state into lines of text, and two states into the lines that set them apart. ToString
 * and Difference both build on LinesOf, so a value that gets no line there is missing from both.
 */
#include "zone/host/ZoneState.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "framework/core/util/NumberText.h"

namespace Varnis::Game3D::Host {

namespace {

// Each line repeats the full name, as in "unit 7: HP 90", because Difference sorts the lines and
// tears those of one thing apart.
std::vector<std::string> LinesOf(const ZoneState& state) {
    std::vector<std::string> lines;
    for (const auto& [id, thing] : state.Things) {
        const std::string name = thing.Kind + " " + std::to_string(id);
        lines.push_back(name + ": template " + std::to_string(thing.Template));
        for (const auto& [field, value] : thing.Fields) lines.push_back(name + ": " + field + " " + value);
    }
    for (const auto& [marker, value] : state.Markers) lines.push_back("marker " + marker + ": " + value);
    for (const auto& [variable, value] : state.Variables)
        lines.push_back("variable " + variable + ": " + value);
    return lines;
}

}  // namespace

std::string ZoneState::OfFloat(float value) {
    // 0 and -0 are the same place.
    return ToText(value == 0 ? 0.0F : value);
}
std::string ZoneState::TextOf(const Geometry::Vector3& position) {
    return OfFloat(position.X) + " " + OfFloat(position.Y) + " " + OfFloat(position.Z);
}
std::string ZoneState::TextOf(const Value& value) {
    return value.ToString();
}

std::string ZoneState::ToString() const {
    std::string text;
    for (const std::string& line : LinesOf(*this)) text += line + "\n";
    return text;
}

std::string ZoneState::Difference(const ZoneState& from, const ZoneState& to) {
    std::vector<std::string> before = LinesOf(from);
    std::vector<std::string> after = LinesOf(to);
    // set_difference needs sorted input, and LinesOf goes by number: unit 9 comes before unit 10,
    // but after it as text.
    std::ranges::sort(before);
    std::ranges::sort(after);
    std::string text;
    const auto add = [&](char sign, const auto& lines, const auto& others) {
        std::vector<std::string> alone;
        std::ranges::set_difference(lines, others, std::back_inserter(alone));
        // The brackets make a string first; a char plus a literal would only move a pointer.
        for (const std::string& line : alone) text += sign + (" " + line) + "\n";
    };
    add('-', before, after);
    add('+', after, before);
    return text;
}

}  // namespace Varnis::Game3D::Host
