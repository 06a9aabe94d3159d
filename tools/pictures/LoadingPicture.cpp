#include "framework/uikit/nodes/Graph.h"
#include "platform/engine/puppets/Puppet.h"
#include "tools/art/puppets/Puppets.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

void DrawLoading(const std::filesystem::path& file) {
    UiScreen screen({.size = {1920, 1080}});
    Engine::Scenes& scenes = screen.Studio().Scenes();
    const auto graph = Kui::MakeRef<Kui::Graph>();
    graph->SetSize({1920, 1080});
    screen.Root().AddChild(graph);
    const auto blocks = scenes.Copy(
        *Art::MakePuppet(scenes, "art/puppets/skelo_update_egui.txt", Art::Palette("art/palette.txt")));
    blocks->Transform().SetLocalScale(Engine::Vector3(100));
    const auto puppet = blocks->GetComponent<Engine::Puppet>();
    puppet->Play(0, "idle", true);
    puppet->Advance(0.5f);
    graph->Show(blocks);
    screen.Studio().Frame(0);
    screen.Studio().Save(file);
}

}  // namespace Pictures
