/*
 * Builds the indented text of a frame and finds where two such texts part. The printing functions
 * all end in PrintLine, which indents by the current depth. FirstDifference relies on that
 * indentation alone to recover the scopes around a line.
 */
#include "simulation/model/records/FramePrinter.h"

#include <algorithm>

#include "simulation/model/records/FixedText.h"

namespace Simulation {
namespace {

constexpr int Indent = 2;

// The line that begins at `place`, without its end.
std::string_view LineAt(std::string_view text, std::size_t place) {
    return text.substr(place, text.find('\n', place) - place);
}

}  // namespace

void FramePrinter::ScopeBegin(std::string_view name) {
    // The heading stands at the outer depth, so depth_ grows only after it is printed.
    PrintLine(name, {});
    ++depth_;
}

void FramePrinter::PrintLine(std::string_view name, std::string_view value) {
    text_.append(depth_ * Indent, ' ').append(name);
    // An empty value leaves the bare name, which is also how a scope's heading looks.
    if (!value.empty()) text_.append(": ").append(value);
    text_ += '\n';
}

void FramePrinter::Print(std::string_view name, Lockstep::Fixed value) {
    PrintLine(name, ToText(value));
}

void FramePrinter::Print(std::string_view name, Lockstep::EntityRef value) {
    PrintLine(name, value ? std::to_string(value.Index) + '.' + std::to_string(value.Version) : "none");
}

void FramePrinter::PrintEnum(std::string_view name, std::int64_t value, const Varnis::TypeInfo& type) {
    const Varnis::EnumMember* const member = type.MemberOf(value);
    PrintLine(name, member ? member->Name : std::to_string(value));
}

void FramePrinter::PrintHandle(std::string_view name, std::uint32_t handle) {
    PrintLine(name, handle ? "at " + std::to_string(handle) : "none");
}

std::string FirstDifference(std::string_view one, std::string_view other) {
    const auto [end, otherEnd] = std::mismatch(one.begin(), one.end(), other.begin(), other.end());
    if (end == one.end() && otherEnd == other.end()) return "";
    // Both texts are equal up to here, and so are the scopes around it.
    std::size_t place = end - one.begin();
    // The search starts before `place`, so a line end lying right there is not taken for the start
    // of the line. Without an earlier one, npos + 1 gives 0.
    place = place == 0 ? 0 : one.rfind('\n', place - 1) + 1;
    const auto depthOf = [](std::string_view line) {
        return std::min(line.find_first_not_of(' '), line.size());
    };
    const std::string_view line = LineAt(one, place), otherLine = LineAt(other, place);

    std::string scopes;
    // The deeper line counts, since one text may have left a scope that the other is still in.
    std::size_t depth = std::max(depthOf(line), depthOf(otherLine));
    for (std::size_t outer = place; outer > 0 && depth > 0;) {
        // The character at outer - 1 ends the previous line, so the search for that line's start
        // begins one before it.
        outer = outer == 1 ? 0 : one.rfind('\n', outer - 2) + 1;
        const std::string_view scope = LineAt(one, outer);
        // Only a line with less indentation than the last scope found encloses it; siblings are
        // passed over.
        if (depthOf(scope) >= depth) continue;
        depth = depthOf(scope);
        scopes.insert(0, std::string(scope.substr(depth)) + " / ");
    }
    const auto shown = [&](std::string_view text) {
        // An empty line here usually means that this text has ended.
        return text.empty() ? "nothing" : std::string(text.substr(depthOf(text)));
    };
    return scopes + shown(line) + " | " + shown(otherLine);
}

}  // namespace Simulation
