/*
 * Shows the input as a user interface file on a canvas without a window, then paints and clicks it
 * for a few frames. The platform and its font are set up once, before the first input, and are
 * shared by all later ones, while the canvas and the root are new for each attempt. Last, the
 * input is read as binary editor data and written again for CheckRewriting.
 */
#include <string_view>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/canvas/FileNode.h"
#include "framework/engine/canvas/FontPlatform.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/gui/data/UIEditorMeta.h"
#include "framework/gui/display/CountingGraphics.h"
#include "framework/gui/scenegraph/DisplayRoot.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Varnis::GUI;

namespace {

class Canvas : public SceneGraph::IDisplayCanvas {
public:
    Geometry::Vector2 Size() const override { return {800, 600}; }
    // Lies inside the 800 by 600 area, ten units right of and below its centre, so clicks land
    // near the middle.
    Geometry::Vector2 MouseLocation() const override { return {410, 310}; }
    void RequestRepaint() override {}
    // Drops the action, so whatever is handed over here does not run.
    void Invoke(std::function<void()>) override {}
};

// Prepares a platform with a small font.
void SetUp() {
    static auto& application = *new Engine::Application({.log = [](const auto&...) {}});
    static_cast<void>(application);
    // The font path is relative, so the program has to be started in the folder that contains
    // tests/files.
    Engine3D::Impl::EngineDriver::SetDirver(MakeRef<Engine3D::Canvas::FontPlatform>(
        std::make_shared<Fonts::Font>(Fonts::ReadFont(IO::ReadAllBytes("tests/files/Small.font")))));
    Engine3D::Impl::EngineDriver::EngineInstance();
}

// Everything that can be read can also be drawn, clicked and played.
void Show(const char* name, std::string_view input) {
    Canvas canvas;
    SceneGraph::DisplayRoot root(canvas);
    Display::CountingGraphics graphics;
    try {
        root.AddChild(Engine3D::Canvas::ShowFile(name, BytesOf(input)));
        // The click comes after the painting, so what it changes is first painted in the next
        // frame. The click of the third frame is not painted any more.
        for (int frame = 0; frame < 3; ++frame) {
            canvas.Update(canvas);
            canvas.Paint(canvas, graphics);
            const SceneGraph::MouseArgs click{.Location = canvas.MouseLocation(),
                                              .Button = Display::MouseButtons::Left};
            canvas.MouseDown(canvas, click);
            canvas.MouseUp(canvas, click);
        }
    } catch (const Exception&) {
    }
}

}  // namespace

void Try(std::string_view input) {
    // A static initialiser runs SetUp once, however often Try is called.
    static const bool isReady = (SetUp(), true);
    static_cast<void>(isReady);
    for (const char* const name : {"a.gui.xml", "a.gui.bin", "a.xml", "a.bin"}) Show(name, input);
    CheckRewriting(input, [](std::string_view bytes) {
        return std::string(
            AsText(Data::UIEditorMeta::SaveToBin(Data::UIEditorMeta::CreateFromBin(BytesOf(bytes)))));
    });
}
