#pragma once

#include <map>
#include <optional>

#include "tools/art/SourceFile.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

// Reads what art/figures/parts describes. Blocks may use others from all files that were added.
class PartReader {
public:
    PartReader(const Skeleton& skeleton, const Palette& palette) : skeleton_(skeleton), palette_(palette) {}

    void Add(const std::filesystem::path& file);
    // All blocks that have a slot, in the order of the files.
    std::vector<Wardrobe::Part> Read() const;

private:
    struct Block {
        std::string File;
        Varnis::TextNode Node;
    };
    using Colours = std::map<std::string, std::string, std::less<>>;

    void AddSkins(const Block& block, Colours& colours, int depth, Shape& shape) const;
    void AddSkin(const Varnis::TextNode& node, const std::string& file, const Colours& colours,
                 Shape& shape) const;
    void AddSolid(const Varnis::TextNode& node, const std::string& file, Shape& shape) const;
    Engine::Colour ColourOf(std::string_view name, const Colours& colours, const Place& place) const;
    std::uint8_t BoneOf(std::string_view name, const Place& place) const;

    const Skeleton& skeleton_;
    const Palette& palette_;
    std::vector<Block> blocks_;
    std::map<std::string, std::size_t, std::less<>> names_;
};

}  // namespace Art
