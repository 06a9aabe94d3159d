#include "app/game/StartClient.h"

#include "app/core/GameGlobal.h"
#include "app/core/HeldDevice.h"
#include "app/core/SceneComponents.h"
#include "app/core/UIRoot.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/AllWindows.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/UIPackageManager.h"
#include "app/ui/UIWindows.h"
#include "framework/core/CoreAssembly.h"
#include "framework/core/await/AwaiterManager.h"
#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EngineLogger.h"
#include "framework/io/IOAssembly.h"
#include "framework/reflect/ReflectionUtil.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

namespace Quen {

void StartClient(Engine::Scenes& scenes) {
    // Created here, so that coroutines of this thread go on in it, whichever thread completes what they wait
    // for.
    Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    // Before any log entry, since a logger chooses where it writes at its first one.
    Varnis::Log::LoggerFactory::SetFactory(Varnis::MakeRef<Varnis::Engine3D::EngineLoggerFactory>());
    for (const Varnis::Assembly* const assembly :
         {&Varnis::CoreAssembly(), &Varnis::IO::IOAssembly(), &Kavra::DataAssembly(),
          &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
        Varnis::ReflectionUtil::RegistAssembly(*assembly);
    scenes.Kinds().Add(Varnis::Engine3D::FrameworkComponents());
    scenes.Kinds().Add(CoreComponents());

    HeldDevice::Instance();
    ResidentPackages::Instance();
    UIDefine::Instance().Factories = AllWindows();
    UIWindows::Instance();
    ImvoSdkManager::Instance();

    scenes.Create("UIRoot")->AddComponent<UIRoot>();
    static_cast<void>(SceneManager::Instance().Load("Lobby", Engine::Layers::Default));
    const auto game = scenes.Create("GameGlobal");
    // Added before the game, so that it hears all of its log.
    if (Engine::Application::Current().IsDebugBuild())
        game->AddComponent<Kavra::Client::Engine::ConsoleLogOutput>();
    game->AddComponent<GameGlobal>();
}

}  // namespace Quen
