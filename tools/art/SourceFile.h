#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "platform/engine/scene/Space.h"
#include "tools/art/Place.h"

namespace Art {

// Helpers for source files that are written as names and values. Mistakes in a file raise FormatException
// with file and line.

std::vector<Varnis::TextNode> ReadSource(const std::filesystem::path& file);

// All ".txt" files of a folder, in the order of their names.
std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder);

// The parts of `text` between its spaces. They refer to `text`, which has to outlive them.
std::vector<std::string_view> WordsOf(std::string_view text);

// Takes the words of one line from the left to the right.
class Words {
public:
    Words(std::string_view text, Place place) : words_(WordsOf(text)), place_(std::move(place)) {}

    bool IsAtEnd() const noexcept { return next_ == words_.size(); }
    // Returns the next word. Refuses the line when no word is left; `what` names the missing word in the
    // error.
    std::string_view Next(std::string_view what);
    float NextNumber(std::string_view what);
    Engine::Vector3 NextVector(std::string_view what);
    // Refuses the line when words are left over.
    void End() const;

    const Art::Place& Where() const noexcept { return place_; }

private:
    std::vector<std::string_view> words_;
    Place place_;
    std::size_t next_ = 0;
};

}  // namespace Art
