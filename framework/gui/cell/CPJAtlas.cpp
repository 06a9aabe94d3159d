/*
 * Draws the clips of an ImagesSet from one of three picture layouts, which Create picks from the
 * fields of the set. Each layout loads its pictures while it is built and answers two questions
 * for a clip index: which picture holds the clip, and where in it. The shared render asks both and
 * draws that region; the layout with a picture per clip draws its picture whole instead. Vertices
 * work only with the single picture, where begin must come before the vertices are drawn so that
 * they use it.
 */
#include "framework/gui/cell/CPJAtlas.h"

#include "base/geometry/CMath.h"
#include "framework/gui/display/VertexUtils.h"

namespace Varnis::GUI::Cell {

namespace {

using Display::Image;
using Images = std::vector<Ref<Image>>;

// One picture for all clips.
class CPJAtlasGroup final : public CPJAtlas {
public:
    // Loads one file, such as "hero.png" for the name "hero" and the extension "png". images_ has
    // exactly one entry from then on, perhaps null, so front() is valid.
    CPJAtlasGroup(const Ref<ImagesSet>& set, const CPJLoader& loader)
        : CPJAtlas(set, {loader.LoadImage(set->Name + "." + set->Extention)}) {}

    Ref<Image> GetTile(int) const override { return images_.front(); }
    Geometry::Rectangle GetAtlasRegion(int index) const override {
        const auto& clip = Clip(index);
        return {clip.X, clip.Y, clip.W, clip.H};
    }
    void begin(Display::Graphics& g) const override { g.BeginImage(images_.front()); }
    void addVertex(Display::VertexBuffer& v, int index, float x, float y, Trans trans,
                   std::uint32_t color_rgba) const override {
        const Geometry::Rectangle clip = GetAtlasRegion(index);
        // An empty clip or a picture that did not load adds no vertices.
        if (clip.Width > 0 && images_.front())
            Display::VertexUtils::AddImageQuard(v, *images_.front(), color_rgba, clip.x(), clip.y(),
                                                clip.width(), clip.height(), trans, x, y);
    }
};

// One large picture, cut into squares. Each clip lies in one of them.
class CPJAtlasSplitGroup final : public CPJAtlas {
public:
    // The base is built first, so Load has refused a negative SplitSize before rows_ is
    // calculated. Create comes here only if SplitSize is not 0, which PartsIn needs for its
    // division.
    CPJAtlasSplitGroup(const Ref<ImagesSet>& set, const CPJLoader& loader)
        : CPJAtlas(set, Load(*set, loader)), rows_(PartsIn(set->TotalH, *set)) {}

    Ref<Image> GetTile(int index) const override {
        const auto& clip = Clip(index);
        const int side = Set()->SplitSize;
        // With squares of 256 and 4 rows, a clip at (600, 300) lies in column 2, row 1, so its
        // part is 2 * 4 + 1 = 9.
        const std::int64_t part = std::int64_t{clip.X / side} * rows_ + clip.Y / side;
        // Division cuts toward zero, so -5 / 256 is 0 and would pass for the first column without
        // the tests of the sign. A row past the end would otherwise land in the next column.
        const bool isThere =
            clip.X >= 0 && clip.Y >= 0 && clip.Y / side < rows_ && part < std::ssize(images_);
        return isThere ? images_[static_cast<std::size_t>(part)] : nullptr;
    }
    Geometry::Rectangle GetAtlasRegion(int index) const override {
        const auto& clip = Clip(index);
        const int side = Set()->SplitSize;
        // The place within the square: (600, 300) with squares of 256 gives (88, 44).
        return {clip.X % side, clip.Y % side, clip.W, clip.H};
    }

private:
    // Load and rows_ must use this same count, or GetTile would calculate other positions than
    // Load filled.
    static std::int64_t PartsIn(int length, const ImagesSet& set) {
        return CMath::NextPOT(length) / set.SplitSize;
    }
    // The parts follow each other column by column.
    static Images Load(const ImagesSet& set, const CPJLoader& loader) {
        // Static, because it runs before the base exists. The count is tested before the first
        // picture is loaded, so a broken set cannot ask for more than 4096.
        const auto refuse = [&set] { throw InvalidDataException("The parts of an atlas: " + set.Name); };
        if (set.SplitSize < 0) refuse();
        const std::int64_t columns = PartsIn(set.TotalW, set), rows = PartsIn(set.TotalH, set);
        if (columns < 0 || rows < 0 || columns * rows > 4096) refuse();
        Images parts;
        // With 0 rows the product above is 0 for any number of columns; the test of rows saves
        // counting through them.
        for (std::int64_t x = 0; rows > 0 && x < columns; ++x)
            for (std::int64_t y = 0; y < rows; ++y)
                parts.push_back(loader.LoadImage(set.Name + "_" + std::to_string(x) + "_" +
                                                 std::to_string(y) + "." + set.Extention));
        return parts;
    }

    const std::int64_t rows_;
};

// A picture for each clip.
class CPJAtlasTiles final : public CPJAtlas {
public:
    CPJAtlasTiles(const Ref<ImagesSet>& set, const CPJLoader& loader) : CPJAtlas(set, Load(*set, loader)) {}

    Ref<Image> GetTile(int index) const override { return At(images_, index); }
    Geometry::Rectangle GetAtlasRegion(int index) const override {
        return {0, 0, Clip(index).W, Clip(index).H};
    }
    // Needs no test of the clip's size, since Load stores null for an empty clip.
    void render(Display::Graphics& g, int index, float x, float y, Trans trans) const override {
        const Ref<Image> tile = GetTile(index);
        if (!tile) return;
        g.BeginImage(tile);
        g.DrawImageTrans(x, y, trans);
    }

private:
    static Images Load(const ImagesSet& set, const CPJLoader& loader) {
        Images tiles;
        for (const auto& clip : set.Clips) {
            const std::string name = std::to_string(tiles.size());
            // An empty clip still takes an entry, so the index of a picture stays that of its
            // clip. The clip with index 3 of "hero" is loaded from "hero/3.png".
            tiles.push_back(clip.W > 0 && clip.H > 0
                                ? loader.LoadImage(set.Name + "/" + name + "." + set.Extention)
                                : nullptr);
        }
        return tiles;
    }
};

[[noreturn]] void RefuseVertices() {
    throw NotSupportedException("切块图集不支持精灵");
}

}  // namespace

Ref<CPJAtlas> CPJAtlas::Create(const Ref<ImagesSet>& set, const CPJLoader& loader) {
    // IsTiles goes first, so a set with tiles ignores its SplitSize. A SplitSize of 0 means one
    // picture.
    if (set->IsTiles) return MakeRef<CPJAtlasTiles>(set, loader);
    if (set->SplitSize != 0) return MakeRef<CPJAtlasSplitGroup>(set, loader);
    return MakeRef<CPJAtlasGroup>(set, loader);
}

CPJAtlas::CPJAtlas(Ref<ImagesSet> set, Images images) : images_(std::move(images)), set_(std::move(set)) {
    int index = 0;
    // Reads set_, since the parameter of nearly the same name has been moved from. The index also
    // counts clips without a key, because it must be the position in Clips.
    for (const auto& clip : set_->Clips) {
        if (!clip.Key.empty()) keys_.Put(clip.Key, index);
        ++index;
    }
}

int CPJAtlas::GetIndexByKey(std::string_view key) const {
    const int* const index = keys_.Find(key);
    return index != nullptr ? *index : -1;
}

void CPJAtlas::render(Display::Graphics& g, int index, float x, float y, Trans trans) const {
    const Ref<Image> tile = GetTile(index);
    const Geometry::Rectangle region = GetAtlasRegion(index);
    if (region.Width <= 0 || !tile) return;
    g.BeginImage(tile);
    g.DrawImageRegion(region.x(), region.y(), region.width(), region.height(), trans, x, y);
}

void CPJAtlas::render(Display::Graphics& g, std::string_view key, float x, float y, Trans trans) const {
    const int index = GetIndexByKey(key);
    if (index >= 0) render(g, index, x, y, trans);
}

void CPJAtlas::begin(Display::Graphics&) const {
    RefuseVertices();
}

void CPJAtlas::addVertex(Display::VertexBuffer&, int, float, float, Trans, std::uint32_t) const {
    RefuseVertices();
}

Images CPJAtlas::Textures() const {
    // Works on a copy: erasing from images_ itself would shift the indexes that GetTile uses.
    Images textures = images_;
    std::erase(textures, nullptr);
    return textures;
}

void CPJAtlas::ReleaseTexture() {
    for (const Ref<Image>& image : Textures()) image->ReleaseTexture();
}

void CPJAtlas::Disposing() {
    // Each entry is emptied before its picture is disposed, so a second pass finds nothing to
    // dispose. The entries themselves stay, and GetTile then returns null.
    for (Ref<Image>& image : images_)
        if (const Ref<Image> gone = std::exchange(image, nullptr)) gone->Dispose();
}

}  // namespace Varnis::GUI::Cell
