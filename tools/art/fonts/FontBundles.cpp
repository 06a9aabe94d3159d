/*
 * Packs the font described by art/fonts/game.txt into one bundle; the text is read only when the
 * returned function runs.
 */
#include "tools/art/fonts/FontBundles.h"

#include "platform/engine/Application.h"
#include "platform/engine/assets/FontAsset.h"
#include "tools/art/fonts/FontSource.h"

namespace Art {

Maker FontBundles() {
    const auto make = [](IOutput& output) {
        const auto font = std::make_shared<Engine::FontAsset>(ReadFontSource("art/fonts/game.txt"));
        // PlaceBundles.cpp repeats this name and the path below, so change them together.
        font->SetName("game");
        Engine::BundleWriter bundle("font/game.ab", Engine::Application::Current().Bundles().Kinds());
        bundle.Add(font);
        output.Write(bundle);
    };
    return {"fonts", {"art/fonts", "tools/art/fonts", "platform/fonts"}, make};
}

}  // namespace Art
