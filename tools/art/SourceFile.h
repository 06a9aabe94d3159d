#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "platform/engine/scene/Space.h"
#include "tools/art/Place.h"

namespace Art {

// What sources written as names and values share. Mistakes raise FormatException with file and line.

std::vector<Varnis::TextNode> ReadSource(const std::filesystem::path& file);

// All ".txt" files of a folder, in the order of their names.
std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder);

// Of a value, between its spaces. They stay good as long as the text.
std::vector<std::string_view> WordsOf(std::string_view text);

// Takes the words of one line from the left to the right.
class Words {
public:
    Words(std::string_view text, Place place) : words_(WordsOf(text)), place_(std::move(place)) {}

    bool IsAtEnd() const noexcept { return next_ == words_.size(); }
    // Refuses the line when there is none left.
    std::string_view Next(std::string_view what);
    float NextNumber(std::string_view what);
    Engine::Vector3 NextVector(std::string_view what);
    // Refuses what is left over.
    void End() const;

    const Art::Place& Where() const noexcept { return place_; }

private:
    std::vector<std::string_view> words_;
    Place place_;
    std::size_t next_ = 0;
};

}  // namespace Art
