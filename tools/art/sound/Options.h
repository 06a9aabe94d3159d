#pragma once

#include <map>
#include <span>
#include <string>
#include <string_view>

#include "tools/art/Place.h"
#include "tools/art/sound/Curve.h"

namespace Art {

// Pairs of a name and a value in a line of a source.
class Options {
public:
    // Refuses names that `known` does not hold and values that are none. Names that begin with a "$" in
    // `known` have texts, all others curves.
    void Read(std::span<const std::string> words, const Place& place,
              std::initializer_list<std::string_view> known);

    // Null when the line has no such option.
    const Curve* Find(std::string_view name) const;
    // The first value of the curve, or `otherwise` when the line has no such option.
    double Number(std::string_view name, double otherwise) const;
    std::string Text(std::string_view name, std::string_view otherwise) const;

private:
    std::map<std::string, Curve, std::less<>> curves_;
    std::map<std::string, std::string, std::less<>> texts_;
};

}  // namespace Art
