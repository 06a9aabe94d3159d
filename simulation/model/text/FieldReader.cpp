/*
 * Holds the checks on the form of a node and builds the message for the first mistake from the
 * places that Within has gathered.
 */
#include "simulation/model/text/FieldReader.h"

namespace Simulation {

void FieldReader::CheckName(const std::vector<TextNode>& nodes, const TextNode& node) {
    if (node.IsItem()) throw Varnis::FormatException("a name has to stand here, not an item");
    // Compares addresses, so the node has to be an element of this very list.
    for (const TextNode* other = nodes.data(); other != &node; ++other)
        if (other->Name == node.Name)
            throw Varnis::FormatException("this stands already in line " + std::to_string(other->Line));
}

void FieldReader::CheckValue(const TextNode& node) {
    if (!node.Parts.empty()) throw Varnis::FormatException("the value has to stand on the same line");
    if (node.Value.empty()) throw Varnis::FormatException("there is no value");
}

void FieldReader::CheckParts(const TextNode& node) {
    if (!node.Value.empty()) throw Varnis::FormatException("the fields have to stand on lines of their own");
}

void FieldReader::Fail(const TextNode& node, const std::string& what) {
    std::string message = file_ + ":" + std::to_string(node.Line) + ": ";
    // Gives paths like "Mill.Points[2].X": no dot before the first place or an index.
    for (const std::string& place : places_)
        message += (place.starts_with('[') || &place == places_.data() ? "" : ".") + place;
    // Tells the outer calls of Within to pass the finished message on unchanged.
    hasFailed_ = true;
    throw Varnis::FormatException(message + ": " + what);
}

}  // namespace Simulation
