#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Loader.h"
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

}  // namespace Pictures
