#include "tools/art/ui/UiBundles.h"

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/PlainBytes.h"
#include "tools/art/clothes/ClothesPictures.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/ui/UiSources.h"
#include "tools/art/wanted/WantedArt.h"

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
    WantedArt wanted;
    std::erase_if(wanted.Names, [](const auto& package) { return !package.first.ends_with("Package"); });
    const std::string icons = "Common2Package";
    for (const auto& [name, picture] : DrawClothes(wanted.Names[icons], palette))
        sources.Add(icons, name, picture);
    const std::set<std::string> missing = sources.AddPlaceholders(wanted.Names, "art/fonts/game.txt");
    WriteNames(output, "ui", sources.Names(), missing);

    for (const std::string& package : sources.Packages()) Write(package, sources.Make(package), output);
    output.Write("ui/lang/zh_cn.xml", Varnis::BytesOf(Kui::WriteTexts(sources.Chinese())));
    output.Write("ui/lang/en.xml", Varnis::BytesOf(Kui::WriteTexts(sources.English())));
}

}  // namespace

Maker UiBundles() {
    return {
        "ui",
        {"art/ui", "art/figures", "art/palette.txt", "art/fonts", "data/templates", "schema/tables/sheets",
         "tools/art/ui", "tools/art/wanted", "tools/art/clothes", "tools/art/drawings", "tools/art/figures",
         "tools/art/solids", "framework/engine/TextFields.cpp", "framework/uikit/packages"},
        Make};
}

}  // namespace Art
