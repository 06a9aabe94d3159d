/*
 * Converts between indented text and a tree of nodes. Reading takes two passes: the constructor of
 * the reader turns the lines into a flat list with a level for each, and Take then nests that list
 * by recursion. Writing is a single recursive walk in Append.
 */
#include "framework/core/util/TextNode.h"

#include <utility>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis {

namespace {

class NodeReader {
public:
    NodeReader(std::string_view file, std::string_view text) : file_(file) {
        int number = 0;
        while (!text.empty()) {
            const std::string_view line = text.substr(0, text.find('\n'));
            text.remove_prefix(std::min(line.size() + 1, text.size()));
            ReadLine(line, ++number);
        }
    }

    // Takes the run of lines at `level`. The calls for the parts move the shared next_ past them,
    // so the loop goes on at the next sibling; a line of a lower level ends the run and is left to
    // the caller. Levels 0, 1, 1, 0 give two nodes, the first with two parts.
    std::vector<TextNode> Take(int level = 0) {
        std::vector<TextNode> nodes;
        while (next_ < lines_.size() && lines_[next_].Level >= level) {
            Line& line = lines_[next_++];
            if (line.Level > level) Fail(line.Node.Line, "this line belongs to none, so it stands too deep");
            line.Node.Parts = Take(level + 1);
            nodes.push_back(std::move(line.Node));
        }
        return nodes;
    }

private:
    struct Line {
        int Level;
        TextNode Node;
    };

    void ReadLine(std::string_view line, int number) {
        const std::size_t indent = line.find_first_not_of(' ');
        std::string_view rest = CUtils::Trim(line);
        if (rest.empty()) return;
        if (line[indent] == '\t') Fail(number, "lines begin with spaces, not with tabs");
        if (indent % 2 != 0) Fail(number, "a level is two spaces wide");
        if (indent / 2 >= DepthLimit) Fail(number, NestingOverflow("levels"));
        int level = static_cast<int>(indent / 2);
        if (rest == "-" || rest.starts_with("- ")) {
            // An item with a name behind it makes two entries: "- time: 2" after four spaces gives
            // the item at level 2 and "time" at level 3, where further lines indented by six
            // spaces stand as well.
            lines_.push_back({level++, {{}, {}, number, {}}});
            rest = CUtils::Trim(rest.substr(1));
            if (rest.empty()) return;
        }
        // A colon ends a name only before a space or at the end of the line, so "- 10:30" is an
        // item with the value "10:30".
        const std::size_t colon = rest.find(':');
        const bool isNamed =
            colon != std::string_view::npos && (colon + 1 == rest.size() || rest[colon + 1] == ' ');
        // An empty name is refused, because it would mark the node as an item.
        if (isNamed && colon > 0)
            lines_.push_back({level,
                              {std::string(rest.substr(0, colon)),
                               std::string(CUtils::Trim(rest.substr(colon + 1))),
                               number,
                               {}}});
        else if (!isNamed && level > static_cast<int>(indent / 2))
            lines_.back().Node.Value = rest;
        else
            Fail(number, "a line is written \"name:\", \"name: value\" or \"- value\"");
    }

    [[noreturn]] void Fail(int line, const std::string& what) const {
        throw FormatException(file_ + ":" + std::to_string(line) + ": " + what);
    }

    std::string file_;
    std::vector<Line> lines_;
    std::size_t next_ = 0;
};

// `goesOn` is true when the first node continues the line that `text` ends with.
void Append(std::string& text, const std::vector<TextNode>& nodes, int level, bool goesOn) {
    for (const TextNode& node : nodes) {
        if (!std::exchange(goesOn, false)) text.append(level * 2, ' ');
        text += node.IsItem() ? "-" : node.Name + ":";
        if (!node.Value.empty()) text += " " + node.Value;
        // The "- " is as wide as one level, so the first part can follow it directly and still
        // line up with the later parts, which get the full indentation of level + 1.
        const bool sharesLine = node.IsItem() && !node.Parts.empty();
        text += sharesLine ? ' ' : '\n';
        Append(text, node.Parts, level + 1, sharesLine);
    }
}

}  // namespace

std::vector<TextNode> ReadNodes(std::string_view file, std::string_view text) {
    return NodeReader(file, text).Take();
}

std::string ToText(const std::vector<TextNode>& nodes) {
    std::string text;
    Append(text, nodes, 0, false);
    return text;
}

}  // namespace Varnis
