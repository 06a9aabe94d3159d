#pragma once

#include "framework/gui/cell/game/CSpriteMeta.h"

namespace Varnis::GUI::Cell {

// A cell project ready for drawing. Disposing it also disposes everything that it has returned.
//
//     const auto toys = CPJResource::CreateResource("ui/toys.xml");
//     toys->GetSpriteMeta("top")->render(g, 0, 0, 100, 100);
class CPJResource : public Disposable {
public:
    // Loads all pictures.
    explicit CPJResource(Ref<CPJLoader> loader);

    // Opens the binary file beside the XML or, if there is none, the XML itself. Null if neither exists; a
    // broken file is an error.
    static Ref<CPJResource> CreateResource(const std::string& file_name);

    const Ref<CPJLoader>& Loader() const noexcept { return loader_; }

    // Found by name. Null if there is none.
    Ref<CPJAtlas> GetAtlas(std::string_view key) const { return images_.Get(key); }
    Ref<Game::CSpriteMeta> GetSpriteMeta(std::string_view key);

    // Frees the memory of all pictures. They are loaded again when they are drawn.
    void ReleaseTexture();

protected:
    void Disposing() override;

private:
    Ref<CPJLoader> loader_;
    HashMap<std::string, Ref<CPJAtlas>> images_;
    HashMap<std::string, Ref<Game::CSpriteMeta>> sprites_;  // those that were asked for
};

}  // namespace Varnis::GUI::Cell
