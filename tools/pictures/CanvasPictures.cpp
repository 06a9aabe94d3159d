#include "framework/engine/canvas/EngineCanvas.h"
#include "framework/engine/canvas/FileNode.h"
#include "framework/engine/canvas/FontPlatform.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/gui/scenegraph/DisplayRoot.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

void DrawCanvas(const std::filesystem::path& file, const std::string& shown) {
    using namespace Varnis;
    Studio studio({.size = {1280, 720}});
    Engine3D::Impl::EngineDriver::SetDirver(MakeRef<Engine3D::Canvas::FontPlatform>(studio.LoadFont()->Font));
    Engine3D::Impl::EngineDriver::EngineInstance();
    {
        Engine3D::Canvas::EngineCanvas canvas(studio.Application());
        GUI::SceneGraph::DisplayRoot root(canvas);
        root.AddChild(Engine3D::Canvas::ShowFile(shown));
        for (int i = 0; i < 4; ++i) studio.Frame(0.05);
        studio.Save(file);
    }
    Engine3D::Impl::EngineDriver::SetEngineDriver(nullptr);
}

}  // namespace Pictures
