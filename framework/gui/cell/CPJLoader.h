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

// The sets of a cell project, by their names and in the order of its file. CPJResource.h opens one for
// drawing.
//
// What is broken raises an error. The sets that came before it are there, but nobody should use them.
class CPJLoader : public Disposable {
public:
    HashMap<std::string, Ref<ImagesSet>> ImgTable;
    HashMap<std::string, Ref<SpriteSet>> SprTable;
    HashMap<std::string, Ref<MapSet>> MapTable;
    HashMap<std::string, Ref<WorldSet>> WorldTable;

    // From a resource. One that does not exist leaves the loader empty.
    void Load(const std::string& file);
    // From the position of a stream to its end. The path tells where the pictures are.
    void Load(const std::string& path, IO::Stream& stream);

    const std::string& FileName() const noexcept { return path_; }
    // From beside the project's file; null when the driver finds none.
    virtual Ref<Display::Image> LoadImage(const std::string& img) const;

    // The first of each kind; null when there is none.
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

// From its XML. A set or an object that is there twice is an error.
class CPJLoaderXML final : public CPJLoader {
public:
    // Lists of texts stand in one attribute, each behind its length: "3,abc,2,de,". The first empty or broken
    // one ends the list.
    static std::vector<std::string> GetArray1D(std::string_view text);
    // The same as lines.
    static std::string GetArray1DLines(std::string_view text);

protected:
    void Read(std::span<const std::uint8_t> file) override;
};

// From its binary form. The last set or object of a name counts.
class CPJLoaderBIN final : public CPJLoader {
public:
    // The present one. Older files have less in them.
    static constexpr std::uint32_t VERSION_VALUE_2001 = 0x02000001;
    static constexpr std::uint32_t VERSION_VALUE_2000 = 0x02000000;
    static constexpr std::uint32_t VERSION_VALUE_1002 = 0x01000002;
    static constexpr std::uint32_t VERSION_VALUE_1001 = 0x01000001;

protected:
    void Read(std::span<const std::uint8_t> file) override;
};

}  // namespace Varnis::GUI::Cell
