#include "framework/engine/tools/EngineExeLauncher.h"

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Varnis::Engine3D {

using ::Engine::Application;

void EngineExeLauncher::OnStart() {
    try {
        Launch();
    } catch (const std::exception& error) {
        Application::Current().Log().Error(error.what());
        Application::Current().Quit(-1);
    }
}

void EngineExeLauncher::Launch() {
    CommandLineArgs = Properties::ParseArgs(Application::Current().Arguments(), "=");
    if (const Text* const named = CommandLineArgs.Find("MainClass")) MainClass = *named;
    if (MainClass.empty()) throw Exception("No Main Class");
    MainType = Object().Home().Kinds().Find(MainClass);
    if (MainType == nullptr) throw Exception("There is no component " + MainClass);
    Object().AddComponent(*MainType);
}

void EngineExeLauncher::Describe(::Engine::Fields& fields) {
    fields("mainClass", MainClass);
}

}  // namespace Varnis::Engine3D
