/*
 * Draws the tools of developers at work: the console over a small scene with figures, and the
 * object viewer with one thing of the course. Both functions build a studio with the debug font,
 * prepare the scene, let frames run so that the tool can react, and save a last frame in which no
 * time passes.
 */
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EngineLogger.h"
#include "framework/engine/tools/ObjectViewer.h"
#include "platform/window/ScriptedWindow.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/pictures/Cast.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;

// A scene with the font for the tools of developers.
struct ToolStudio : Studio {
    ToolStudio() { Application().DebugGui().SetFont(LoadFont()); }
};

}  // namespace

void DrawConsole(const std::filesystem::path& file) {
    ToolStudio studio;
    Cast cast(studio);
    cast.AddFloor("Leaf");
    // They stand 1.1 apart at x -5.3, -4.2, -3.1 and -2, left of the middle.
    for (int i = 0; i < 4; ++i) cast.Add("Pip", {static_cast<float>(i) * 1.1f - 5.3f, 0, 0}, 180);
    studio.Look({0, 2.2f, -8}, {0, 1, 0});
    const auto console =
        studio.Scenes().Create("console")->AddComponent<Varnis::Engine3D::ConsoleLogOutput>();
    console->isDrawGui = true;

    const auto log = Varnis::Engine3D::EngineLoggerFactory().CreateLogger("Pictures");
    log->Info("初始化本局战斗相关系统");
    for (int round = 1; round <= 3; ++round)
        log->InfoFormat("Round {0} begins with {1} players", round, 40 / round);
    log->Error("The bundle object/boulder.ab is broken: it ends in the middle of a mesh");
    log->Warn("There is no texture _MainTex for the shader Course");
    log->Info("The round is over");
    studio.Frame();
    // The error is the third row of the list.
    const Vector2 screen = studio.Application().ScreenSize();
    auto& window = dynamic_cast<Window::ScriptedWindow&>(studio.Application().Window());
    // Below a strip of 60 at the top, 2.5 rows of 30 reach the middle of the third row; 2 or 3
    // would hit its edge.
    window.Tap({0.3f * screen.X + 60, screen.Y - 60 - 2.5f * 30});
    // Gives the tap a frame to be handled in before the one that is drawn.
    studio.Frame(0.1);
    studio.Save(file);
}

void DrawViewer(const std::filesystem::path& file) {
    ToolStudio studio;
    const Art::Palette palette("art/palette.txt");
    const Lockstep::AssetDatabase assets = Simulation::LoadBattleData("data/battle");
    Art::CourseMaker maker(studio.Scenes(), palette, assets);
    const auto boulder = maker.MakeThing("Ball/Boulder");
    maker.Finish();
    studio.Application().Surroundings().HasFog = false;
    const auto viewer = studio.Camera().Object().AddComponent<Varnis::Engine3D::ObjectViewer>();
    viewer->Show(*boulder, "Boulder");
    // Thirty steps of 0.05 let 1.5 seconds pass undrawn.
    for (int i = 0; i < 30; ++i) studio.Frame(0.05);
    studio.Save(file);
}

}  // namespace Pictures
