#include "tools/art/ui/UiBundles.h"

#include <iostream>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/PlainBytes.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/ui/UiSources.h"
#include "tools/art/ui/WantedPictures.h"

namespace Art {

namespace {

void Write(const std::string& package, const UiSources::PackageFiles& files, IOutput& output) {
    Engine::BundleWriter bundle("ui/" + Varnis::ToLower(package) + ".ab",
                                Engine::Application::Current().Bundles().Kinds());
    const auto bytes = std::as_bytes(std::span(files.Descriptor));
    const auto descriptor = std::make_shared<Engine::PlainBytes>(std::vector(bytes.begin(), bytes.end()));
    descriptor->SetName(package + "_fui.bytes");
    bundle.Add(descriptor);
    for (std::size_t i = 0; i < files.Sheets.size(); ++i) {
        files.Sheets[i]->SetName(package + "_atlas" + std::to_string(i) + ".png");
        bundle.Add(files.Sheets[i]);
    }
    output.Write(bundle);
}

void Make(IOutput& output) {
    const Palette palette("art/palette.txt");
    UiSources sources("art/ui", palette);
    const std::vector<std::string> missing = sources.AddPlaceholders(
        ReadWantedPictures("art/ui/wanted.txt", "data/templates/templates_lua"), "art/fonts/game.txt");
    if (!missing.empty()) std::cout << "Nobody has drawn these pictures yet, so they show their names:\n";
    for (const std::string& picture : missing) std::cout << "    " << picture << "\n";

    for (const std::string& package : sources.Packages()) Write(package, sources.Make(package), output);
    output.Write("ui/lang/zh_cn.xml", Varnis::BytesOf(Kui::WriteTexts(sources.Chinese())));
    output.Write("ui/lang/en.xml", Varnis::BytesOf(Kui::WriteTexts(sources.English())));
}

}  // namespace

Maker UiBundles() {
    return {"ui",
            {"art/ui", "art/palette.txt", "art/fonts", "data/templates", "tools/art/ui", "tools/art/drawings",
             "framework/uikit/packages"},
            Make};
}

}  // namespace Art
