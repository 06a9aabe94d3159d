#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "framework/gui/cell/CPJLoader.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::Cell {

// The clips of an ImagesSet with their pictures. A clip without a picture draws nothing; a clip that does not
// exist raises IndexOutOfRangeException.
class CPJAtlas : public Disposable {
public:
    using Trans = Display::Trans;

    // Loads the pictures of the set: one for each clip, one for each square of a large picture, or a single
    // one for all clips.
    static Ref<CPJAtlas> Create(const Ref<ImagesSet>& set, const CPJLoader& loader);

    const Ref<ImagesSet>& Set() const noexcept { return set_; }
    const ImagesSet::Clip& Clip(int index) const { return At(set_->Clips, index); }
    bool IsNullTile(int index) const { return Clip(index).W == 0; }
    // The last clip with this key, or -1.
    int GetIndexByKey(std::string_view key) const;

    // All pictures that are there.
    std::vector<Ref<Display::Image>> Textures() const;
    // The picture that contains a clip, or null, and the place of the clip in that picture, in pixels.
    virtual Ref<Display::Image> GetTile(int index) const = 0;
    virtual Geometry::Rectangle GetAtlasRegion(int index) const = 0;

    virtual void render(Display::Graphics& g, int index, float x, float y, Trans trans) const;
    // An unknown key draws nothing.
    void render(Display::Graphics& g, std::string_view key, float x, float y, Trans trans) const;

    // Draw clips as vertices. This needs an atlas with a single picture, which begin makes the current one;
    // others raise NotSupportedException.
    virtual void begin(Display::Graphics& g) const;
    virtual void addVertex(Display::VertexBuffer& v, int index, float x, float y, Trans trans,
                           std::uint32_t color_rgba) const;

    // Frees the memory of the pictures. They are loaded again when they are drawn.
    void ReleaseTexture();

protected:
    CPJAtlas(Ref<ImagesSet> set, std::vector<Ref<Display::Image>> images);

    // Also disposes the pictures.
    void Disposing() override;

    std::vector<Ref<Display::Image>> images_;  // some may be null

private:
    Ref<ImagesSet> set_;
    HashMap<std::string, int> keys_;
};

}  // namespace Varnis::GUI::Cell
