#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "framework/gui/cell/CPJLoader.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::Cell {

// The clips of an ImagesSet with their pictures. What has no picture draws nothing; a clip that does not
// exist is an IndexOutOfRangeException.
class CPJAtlas : public Disposable {
public:
    using Trans = Display::Trans;

    // Loads the pictures: one for each clip, the squares of a large one, or one for all.
    static Ref<CPJAtlas> Create(const Ref<ImagesSet>& set, const CPJLoader& loader);

    const Ref<ImagesSet>& Set() const noexcept { return set_; }
    const ImagesSet::Clip& Clip(int index) const { return At(set_->Clips, index); }
    bool IsNullTile(int index) const { return Clip(index).W == 0; }
    // The last one of that key; -1 when there is none.
    int GetIndexByKey(std::string_view key) const;

    // The picture that holds a clip, null when there is none, and where it lies in there.
    virtual Ref<Display::Image> GetTile(int index) const = 0;
    virtual Geometry::Rectangle GetAtlasRegion(int index) const = 0;

    virtual void render(Display::Graphics& g, int index, float x, float y, Trans trans) const;
    // An unknown key draws nothing.
    void render(Display::Graphics& g, std::string_view key, float x, float y, Trans trans) const;

    // Clips as vertices, for which all have to be in one picture: begin makes it the present one. Others
    // raise NotSupportedException.
    virtual void begin(Display::Graphics& g) const;
    virtual void addVertex(Display::VertexBuffer& v, int index, float x, float y, Trans trans,
                           std::uint32_t color_rgba) const;

    // The pictures give their memory back, and load themselves again when they are drawn.
    void ReleaseTexture();

protected:
    CPJAtlas(Ref<ImagesSet> set, std::vector<Ref<Display::Image>> images);

    // Also the pictures.
    void Disposing() override;

    std::vector<Ref<Display::Image>> images_;  // some may be null

private:
    Ref<ImagesSet> set_;
    HashMap<std::string, int> keys_;
};

}  // namespace Varnis::GUI::Cell
