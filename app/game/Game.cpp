#include "app/game/Game.h"

#include <memory>
#include <span>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/core/HeldDevice.h"
#include "app/core/SceneComponents.h"
#include "app/core/UIRoot.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/AllWindows.h"
#include "app/game/Languages.h"
#include "app/game/PlayMoney.h"
#include "app/game/Types.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/UIPackageManager.h"
#include "app/ui/UIWindows.h"
#include "framework/core/await/AwaiterManager.h"
#include "framework/core/stream/FileStream.h"
#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "framework/engine/tools/EngineLogger.h"
#include "framework/net/http/EngineWebClient.h"
#include "gate/client/KeyPassport.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/publisher/SdkStandIn.h"

namespace Quen {

namespace {

std::shared_ptr<Fonts::Font> PhoneFont() {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/font/game.ab");
    const auto bundle =
        Engine::Application::Current().Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    return bundle->Find<Engine::FontAsset>("game")->Font;
}

Engine::Application::Settings AsPlayersHaveIt(Engine::Application::Settings machine) {
    machine.platform = Engine::Platform::Android;
    if (!machine.webClient) machine.webClient = std::make_shared<Varnis::Http::EngineWebClient>();
    if (!machine.java) machine.java = std::make_shared<Publisher::SdkStandIn>(AnswerPublisher, PhoneFont);
    return machine;
}

void StartClient(Engine::Scenes& scenes) {
    // Created here, so that coroutines of this thread go on in it, whichever thread completes what they wait
    // for.
    Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    // Before any log entry, since a logger chooses where it writes at its first one.
    Varnis::Log::LoggerFactory::SetFactory(Varnis::MakeRef<Varnis::Engine3D::EngineLoggerFactory>());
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

}  // namespace

Game::Game(const Settings& settings) : application_(AsPlayersHaveIt(settings.Machine)) {
    RegisterTypes();
    Gate::Client::GateClientConfig::MakePassport = &Gate::Client::KeyPassport::Make;
    Languages::Choose(settings.Language);
    if (!settings.Machine.packagedData.empty()) return;
    if (settings.Server.empty()) lobby_.emplace(settings.Lobby);
    data_.emplace(settings.Lobby.Folder, lobby_ ? lobby_->Server().Info()->address.Str() : settings.Server);
}

void Game::Start() {
    StartClient(application_.Scenes());
}

}  // namespace Quen
