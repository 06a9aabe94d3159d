#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/stream/Stream.h"
#include "framework/gui/cell/CellSets.h"
#include "framework/gui/display/Image.h"

namespace Varnis::GUI::Cell {

// The sets of a cell project: pictures, sprites, maps and worlds of a 2D game, by name and in the order of
// the file. CPJResource.h opens a set for drawing.
//
// A broken file raises an error. The sets in front of the fault are in the tables then, but must not be used.
class CPJLoader : public Disposable {
public:
    HashMap<std::string, Ref<ImagesSet>> ImgTable;
    HashMap<std::string, Ref<SpriteSet>> SprTable;
    HashMap<std::string, Ref<MapSet>> MapTable;
    HashMap<std::string, Ref<WorldSet>> WorldTable;

    // Loads a resource. If it does not exist, the loader stays empty.
    void Load(const std::string& file);
    // Loads from the stream's position to its end. `path` tells where the pictures are.
    void Load(const std::string& path, IO::Stream& stream);

    const std::string& FileName() const noexcept { return path_; }
    // Loads a picture from the folder of the project's file. Null if the driver finds none.
    virtual Ref<Display::Image> LoadImage(const std::string& img) const;

    // The name of the first set of each kind, or null.
    Text DefaultImageName() const { return FirstOf(ImgTable); }
    Text DefaultSpriteName() const { return FirstOf(SprTable); }
    Text DefaultMapName() const { return FirstOf(MapTable); }
    Text DefaultWorldName() const { return FirstOf(WorldTable); }

protected:
    void Disposing() override;

    virtual void Read(std::span<const std::uint8_t> file) = 0;

private:
    static Text FirstOf(const auto& table) {
        for (const auto& [name, set] : table) return name;
        return nullptr;
    }

    std::string path_;
};

// Reads a project in XML. A set or an object that comes twice is an error.
class CPJLoaderXML final : public CPJLoader {
public:
    // Splits an attribute with several texts, each behind its length: "3,abc,2,de,". The first empty or
    // broken one ends the list.
    static std::vector<std::string> GetArray1D(std::string_view text);
    // The same texts as lines.
    static std::string GetArray1DLines(std::string_view text);

protected:
    void Read(std::span<const std::uint8_t> file) override;
};

// Reads a project in binary form. If a set or an object comes twice, the last one counts.
class CPJLoaderBIN final : public CPJLoader {
public:
    // The first is the current version of the format. Older files have less data.
    static constexpr std::uint32_t VERSION_VALUE_2001 = 0x02000001;
    static constexpr std::uint32_t VERSION_VALUE_2000 = 0x02000000;
    static constexpr std::uint32_t VERSION_VALUE_1002 = 0x01000002;
    static constexpr std::uint32_t VERSION_VALUE_1001 = 0x01000001;

    // The version of the file that was read.
    std::uint32_t VersionValue = 0;

protected:
    void Read(std::span<const std::uint8_t> file) override;
};

}  // namespace Varnis::GUI::Cell
