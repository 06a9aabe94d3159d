#pragma once

#include "framework/gui/cell/game/CSpriteMeta.h"

namespace Varnis::GUI::Cell {

// A cell project ready for drawing. Whoever made it disposes of it, with all that it gave.
//
//     const auto toys = CPJResource::CreateResource("ui/toys.xml");
//     toys->GetSpriteMeta("top")->render(g, 0, 0, 100, 100);
class CPJResource : public Disposable {
public:
    // Loads all pictures.
    explicit CPJResource(Ref<CPJLoader> loader);

    // The binary form beside the XML, or else that. Null when there is neither; a broken one is an error.
    static Ref<CPJResource> CreateResource(const std::string& file_name);

    const Ref<CPJLoader>& Loader() const noexcept { return loader_; }

    // By their names; null when there is none.
    Ref<CPJAtlas> GetAtlas(std::string_view key) const { return images_.Get(key); }
    Ref<Game::CSpriteMeta> GetSpriteMeta(std::string_view key);

    // Pictures load themselves again when they are drawn.
    void ReleaseTexture();

protected:
    void Disposing() override;

private:
    Ref<CPJLoader> loader_;
    HashMap<std::string, Ref<CPJAtlas>> images_;
    HashMap<std::string, Ref<Game::CSpriteMeta>> sprites_;  // those that were asked for
};

}  // namespace Varnis::GUI::Cell
