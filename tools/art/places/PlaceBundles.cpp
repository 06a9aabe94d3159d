/*
 * Builds all places with one PlaceMaker, which share its meshes and one font, and writes each
 * place into its own bundle.
 */
#include "tools/art/places/PlaceBundles.h"

#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

void Make(IOutput& output) {
    Engine::Application& application = Engine::Application::Current();
    const Palette palette("art/palette.txt");
    PlaceMaker maker(application.Scenes(), palette);
    const auto font = std::make_shared<Engine::FontAsset>(ReadFontSource("art/fonts/game.txt"));
    font->SetName("game");
    const std::array places = {maker.MakeLobby(), maker.MakePlanet(), maker.MakeShadow(), maker.MakeCrown(),
                               maker.MakeKnockout(font)};
    // Has to come after the last place and before the first bundle, since the meshes are empty
    // until then.
    maker.Finish();
    for (const Handle<GameObject>& place : places) {
        const auto asset = std::make_shared<Engine::Template>(place);
        asset->SetName(place->Name());
        // "WeakOutScence" becomes "object/weakoutscence.ab".
        Engine::BundleWriter bundle("object/" + Varnis::ToLower(place->Name()) + ".ab",
                                    application.Bundles().Kinds());
        // The board of the knockout place uses this font; it stays in the bundle that FontBundles
        // writes, so the path must match the one there.
        bundle.LeaveIn("font/game.ab", font);
        bundle.Add(asset);
        output.Write(bundle);
    }
}

}  // namespace

Maker PlaceBundles() {
    return {"places",
            {"art/palette.txt", "art/fonts", "tools/art/fonts", "tools/art/places", "tools/art/course",
             "tools/art/solids", "platform/engine"},
            Make};
}

}  // namespace Art
