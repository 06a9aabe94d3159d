#include "tools/art/wanted/StandIns.h"

#include <algorithm>

#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "tools/art/SourceFile.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Moves.h"
#include "tools/art/puppets/Puppets.h"
#include "tools/art/sound/SoundBundles.h"
#include "tools/art/sound/Studio.h"
#include "tools/art/wanted/WantedArt.h"

namespace Art {

namespace {

bool IsAmong(const auto& named, const std::string& name, const auto& nameOf) {
    return std::ranges::find(named, name, nameOf) != std::ranges::end(named);
}

class StandInMaker {
public:
    explicit StandInMaker(IOutput& output) : output_(output) {}

    void DressFigures() {
        const Wardrobe wardrobe("art/figures", palette_);
        const Moves moves("art/figures", wardrobe.Skeleton());
        std::set<std::string> missing;
        for (const WantedArt::Wear& wear : wanted_.Wears) {
            if (wear.Name.empty() || wear.Name == "skeleton" ||
                IsAmong(wardrobe.Parts(), wear.Name, &Wardrobe::Part::Name) ||
                IsAmong(wardrobe.Outfits(), wear.Name, &Wardrobe::Outfit::Name))
                continue;
            for (const Detail detail : {Detail::High, Detail::Low}) {
                const std::string name = AssetName(wear.Name, detail);
                if (!missing.insert("avatar/" + name).second) continue;
                const auto part =
                    std::ranges::find(wardrobe.Parts(), Wardrobe::Slots[static_cast<std::size_t>(wear.Part)],
                                      &Wardrobe::Part::Slot);
                const FigureMaker maker(engine_.Scenes(), wardrobe, moves.For(detail));
                Write("avatar", name, maker.MakePart(*part, wardrobe.MakeMesh(*part, detail)), &moves);
            }
        }
        WriteNames(output_, "avatar", missing, missing);
    }

    void MovePuppets() {
        const std::vector<std::filesystem::path> puppets = SourcesIn("art/puppets");
        std::set<std::string> missing;
        for (const std::string& name : wanted_.Names["skelo"]) {
            if (IsAmong(puppets, name, [](const auto& file) { return file.stem().string(); })) continue;
            missing.insert("skelo/" + name);
            Write("skelo", name, MakePuppet(engine_.Scenes(), puppets.front(), palette_), nullptr);
        }
        WriteNames(output_, "skelo", missing, missing);
    }

    void PlaySounds() {
        const Score score = ReadScore(SourcesIn("art/sound"));
        const std::vector<Take> takes = TakesOf(score);
        const auto click = std::ranges::find(takes, "button", &Take::name);
        std::set<std::string> missing;
        for (const std::string& name : wanted_.Names["audio"]) {
            const auto take = std::ranges::find(takes, name, &Take::name);
            if (take == takes.end())
                missing.insert("audio/" + name);
            else if (!IsOfCourse(*take->piece))
                continue;
            const std::shared_ptr<Engine::AudioClip> clip =
                Record(score, {take == takes.end() ? *click : *take}).front().clip;
            clip->SetName(name);
            Engine::BundleWriter bundle("audio/" + Varnis::ToLower(name) + ".ab", engine_.Bundles().Kinds());
            bundle.Add(clip);
            output_.Write(bundle);
        }
        WriteNames(output_, "audio", missing, missing);
    }

private:
    void Write(const std::string& folder, const std::string& name, const Handle<GameObject>& root,
               const Moves* moves) {
        root->SetName(name);
        const auto made = std::make_shared<Engine::Template>(root);
        made->SetName(name);
        Engine::BundleWriter bundle(folder + "/" + Varnis::ToLower(name) + ".ab", engine_.Bundles().Kinds());
        if (moves) moves->LeaveOut(bundle);
        bundle.Add(made);
        output_.Write(bundle);
    }

    IOutput& output_;
    Engine::Application& engine_ = Engine::Application::Current();
    const Palette palette_{"art/palette.txt"};
    WantedArt wanted_;
};

void Make(IOutput& output) {
    StandInMaker maker(output);
    maker.DressFigures();
    maker.MovePuppets();
    maker.PlaySounds();
}

}  // namespace

Maker StandIns() {
    return {"standins",
            {"data/templates", "schema/tables/sheets", "art/figures", "art/puppets", "art/sound",
             "art/palette.txt", "tools/art", "platform/engine"},
            Make};
}

}  // namespace Art
