/*
 * Makes one bundle for each effect, holding the template built from its text.
 */
#include "tools/art/effects/EffectBundles.h"

#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "tools/art/effects/Effects.h"

namespace Art {

Maker EffectBundles() {
    // The palette and the effects are read when the maker runs, not when it is created, so
    // creating it needs no files.
    const auto make = [](IOutput& output) {
        Engine::Application& application = Engine::Application::Current();
        const Palette palette("art/palette.txt");
        const Effects effects("art/effects", palette);
        for (const std::string& name : effects.All()) {
            const auto effect = std::make_shared<Engine::Template>(effects.Make(application.Scenes(), name));
            effect->SetName(name);
            // Only the path is in lower case; the template inside keeps the name as written.
            Engine::BundleWriter bundle(
                "effect/" + Varnis::ToLower(effects.FolderOf(name)) + "/" + Varnis::ToLower(name) + ".ab",
                application.Bundles().Kinds());
            bundle.Add(effect);
            output.Write(bundle);
        }
    };
    return {"effects",
            {"art/effects", "art/palette.txt", "tools/art/effects", "tools/art/solids",
             "framework/engine/TextFields.cpp", "platform/engine"},
            make};
}

}  // namespace Art
