#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Loader.h"
#include "platform/engine/puppets/Puppet.h"
#include "tools/art/effects/Effects.h"
#include "tools/art/puppets/Puppets.h"
#include "tools/pictures/Cast.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using namespace Kui;

void DrawMotion(const std::filesystem::path& file) {
    UiScreen screen({.size = {1920, 1080}});
    const auto page = screen.Show("ui://GalleryPackage/motion");
    page->Child<Graph>("chart/attrGraph")->SetDistances({0.85f, 0.6f, 0.75f, 1});
    page->Child<Loader>("skill/rest")->SetAmount(0.35f);

    Cast cast(screen.Studio());
    Engine::GameObject& figure = cast.Add("Mona", {}, 200);
    figure.Transform().SetLocalScale(Vector3(270));
    page->Child<Graph>("stage/figure")->Show(Engine::Handle<Engine::GameObject>(figure));
    screen.Studio().Frame();
    screen.Studio().Frame(0.5);
    screen.Studio().Save(file);
}

void DrawWindowEffects(const std::filesystem::path& file) {
    UiScreen screen({.size = {1920, 1080}});
    const Art::Palette palette("art/palette.txt");
    const Art::Effects effects("art/effects", palette);
    struct Moment {
        const char* Effect;
        float Seconds;
        Vector2 Place;
    };
    Engine::Scenes& scenes = screen.Studio().Scenes();
    for (const Moment& moment : {Moment{"商城_恭喜获得", 0.45f, {960, 400}},
                                 {"点击", 0.15f, {320, 860}},
                                 {"商城获得_道具框_品质", 1.5f, {760, 860}},
                                 {"loading", 5.2f, {1400, 860}}}) {
        const auto graph = MakeRef<Graph>();
        graph->SetPosition(moment.Place);
        screen.Root().AddChild(graph);
        const auto effect = scenes.Copy(*effects.Make(scenes, moment.Effect));
        graph->Show(effect);
        for (const auto& system : effect->FindComponents<Engine::ParticleSystem>())
            system->Advance(moment.Seconds);
    }
    screen.Studio().Frame(0);
    screen.Studio().Save(file);
}

void DrawCurtain(const std::filesystem::path& file) {
    struct Moment {
        const char* Animation;
        float Seconds;
    };
    constexpr Vector2 quarter(960, 540);
    UiScreen screen({.size = {1920, 1080}});
    const Art::Palette palette("art/palette.txt");
    Engine::Scenes& scenes = screen.Studio().Scenes();
    const auto curtain = Art::MakePuppet(scenes, "art/puppets/turnround.txt", palette);
    int index = 0;
    for (const Moment& moment : {Moment{"enter", 0.3f}, {"enter", 0.62f}, {"idle", 0.4f}, {"out", 0.35f}}) {
        const auto stage = MakeRef<Component>();
        stage->SetSize(quarter);
        stage->SetClipped(true);
        stage->SetPosition(quarter * Vector2(static_cast<float>(index % 2), static_cast<float>(index / 2)));
        ++index;
        const auto graph = MakeRef<Graph>();
        graph->SetSize(quarter);
        stage->AddChild(graph);
        screen.Root().AddChild(stage);
        const auto object = scenes.Copy(*curtain);
        object->Transform().SetLocalScale(Vector3(53));
        const auto puppet = object->GetComponent<Engine::Puppet>();
        puppet->Play(0, moment.Animation, false);
        puppet->Advance(moment.Seconds);
        graph->Show(object);
    }
    screen.Studio().Frame(0);
    screen.Studio().Save(file);
}

void DrawLoading(const std::filesystem::path& file) {
    UiScreen screen({.size = {1920, 1080}});
    const auto window = screen.Show("ui://LoadingPackage/LoadingWnd");
    const Art::Palette palette("art/palette.txt");
    Engine::Scenes& scenes = screen.Studio().Scenes();
    const auto toys = scenes.Copy(*Art::MakePuppet(scenes, "art/puppets/skelo_update_egui.txt", palette));
    toys->Transform().SetLocalScale(Vector3(100));
    const auto puppet = toys->GetComponent<Engine::Puppet>();
    puppet->Play(0, "idle", true);
    puppet->Advance(0.5f);
    window->Child<Graph>("fullscreen_bg_Graph")->Show(toys);
    screen.Studio().Frame(0);
    screen.Studio().Save(file);
}

}  // namespace Pictures
