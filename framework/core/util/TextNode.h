#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Varnis {

// One line of a text of names and values, with all lines that belong to it:
//
//     Carousel:
//       Transform3D:
//         Position: 0 1.5 12
//       ItemMove:
//         loop: true
//         moves:
//           - position: 0 0 5
//             time: 2
//           - position: 0 0 -5
//
// Each level is indented by two more spaces. Before the first line of an item, "- " stands in their place.
struct TextNode {
    std::string Name;  // empty for an item
    std::string Value;
    int Line = 0;
    std::vector<TextNode> Parts;

    bool IsItem() const noexcept { return Name.empty(); }
};

// The lines on the first level. Empty ones do not count. Raises FormatException with `file` and line.
std::vector<TextNode> ReadNodes(std::string_view file, std::string_view text);

std::string ToText(const std::vector<TextNode>& nodes);

}  // namespace Varnis
