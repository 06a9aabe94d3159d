#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "tools/art/Palette.h"

namespace Art {

// What exists in several colours is drawn and written once. "Sky Leaf Coral" says: this is the version in
// Sky, and the same exists in Leaf and Coral.
//
// In names and values "sky" and "Sky" become "leaf" and "Leaf". A file whose name has no colour ends with a
// number, which counts the versions: icon_bg0, icon_bg1 and so on.
struct ColourVersion {
    std::string From;
    std::string To;
    int Number = 0;

    std::string NameOf(const std::string& path) const;
    std::string InColour(std::string text) const;
    // Leaves out the line that tells of the colours.
    std::vector<Varnis::TextNode> InColour(std::vector<Varnis::TextNode> lines) const;
    // A palette in which the three shades of `From` are those of `To`.
    Palette InColour(const Palette& palette) const;
};

// `colours` is what a drawing says; empty for a single version.
std::vector<ColourVersion> VersionsOf(std::string_view colours);
// The same for a text, which says it in a line: "Colours: Sky Leaf Coral".
std::vector<ColourVersion> VersionsOf(const std::vector<Varnis::TextNode>& lines);

}  // namespace Art
