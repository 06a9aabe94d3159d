/*
 * Starts an application with a launcher component, steps it once, and checks which component the
 * launcher added or with which error it ended the application.
 */
#include <gtest/gtest.h>

#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/EngineExeLauncher.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D {
namespace {

struct Launch {
    // The log callback holds this, so a Launch must stay where it was built.
    Launch(const std::string& mainClass, std::vector<std::string> arguments)
        : application({.log = [this](auto, const std::string& text) { log += text; },
                       .arguments = std::move(arguments)}) {
        // The launcher finds a class by its name, so the kinds have to be known before the step.
        application.Scenes().Kinds().Add(FrameworkComponents());
        const auto object = application.Scenes().Create("launcher");
        object->AddComponent<EngineExeLauncher>()->MainClass = mainClass;
        application.Loop().Step(std::chrono::milliseconds(10));
        // The launcher itself comes first, so a second component is the one it added.
        if (object->Components().size() > 1) {
            const auto* const kind = application.Scenes().Kinds().KindOf(*object->Components()[1]);
            started = kind->Name;
        }
    }

    std::string log;
    std::string started;
    ::Engine::Application application;
};

TEST(EngineExeLauncherTest, AddsTheComponentThatTheCommandLineNames) {
    EXPECT_EQ(Launch("Camera", {"MainClass=Animator", "level=3"}).started, "Animator");
    // The arguments are static and outlive the temporary Launch above. They have to be read before
    // the next Launch brings its own.
    EXPECT_EQ(EngineExeLauncher::CommandLineArgs.GetAsInt("level"), 3);
    EXPECT_EQ(Launch("Camera", {}).started, "Camera");
}

TEST(EngineExeLauncherTest, EndsTheApplicationWithoutAClass) {
    for (const auto& [arguments, error] :
         {std::pair(std::vector<std::string>(), "No Main Class"),
          std::pair(std::vector<std::string>{"MainClass=Nobody"}, "There is no component Nobody")}) {
        Launch launch("", arguments);
        EXPECT_EQ(launch.log, error);
        EXPECT_EQ(launch.application.ExitCode(), -1);
        launch.application.Quit(3);
        EXPECT_EQ(launch.application.ExitCode(), -1) << "The first failure counts";
    }
}

}  // namespace
}  // namespace Varnis::Engine3D
