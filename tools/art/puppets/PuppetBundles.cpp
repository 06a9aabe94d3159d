/*
 * Turns each puppet source in art/puppets into a template and writes it as a bundle of its own.
 * The work sits in a function that the returned Maker carries along with a list of paths, and it
 * needs a current Application for the scenes and the bundle kinds.
 */
#include "tools/art/puppets/PuppetBundles.h"

#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "tools/art/SourceFile.h"
#include "tools/art/puppets/Puppets.h"

namespace Art {

Maker PuppetBundles() {
    const auto make = [](IOutput& output) {
        Engine::Application& application = Engine::Application::Current();
        const Palette palette("art/palette.txt");
        for (const std::filesystem::path& file : SourcesIn("art/puppets")) {
            const auto puppet =
                std::make_shared<Engine::Template>(MakePuppet(application.Scenes(), file, palette));
            puppet->SetName(file.stem().string());
            // Only the path is in lower case: Duck.txt gives skelo/duck.ab with the template Duck.
            Engine::BundleWriter bundle("skelo/" + Varnis::ToLower(puppet->Name()) + ".ab",
                                        application.Bundles().Kinds());
            bundle.Add(puppet);
            output.Write(bundle);
        }
    };
    return {"puppets",
            {"art/puppets", "art/palette.txt", "tools/art/puppets", "tools/art/drawings",
             "framework/engine/TextFields.cpp", "platform/engine"},
            make};
}

}  // namespace Art
