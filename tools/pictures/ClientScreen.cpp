#include "tools/pictures/ClientScreen.h"

#include <algorithm>
#include <atomic>
#include <unistd.h>

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "framework/core/util/Clock.h"
#include "gate/server/Lobby.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "platform/window/ScriptedWindow.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using Quen::UIManager;
using Quen::UITag;

namespace {

// The time that pictures have taken. It is hidden from the game, which would otherwise miss its heartbeats on
// a slow machine.
std::atomic<std::int64_t> drawnMS = 0;

std::int64_t NowMS() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

Kui::Ref<Kui::Root> Start(Quen::Game& game) {
    game.Start();
    UIManager::Instance();
    const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
    return root.As<Kui::Root>();
}

}  // namespace

ClientScreen::Folder::Folder() : Path("build/pictures/home" + std::to_string(::getpid())) {}

ClientScreen::GameClock::GameClock() {
    Varnis::CUtils::SetTickClock([] { return NowMS() - drawnMS; });
}

ClientScreen::GameClock::~GameClock() {
    Varnis::CUtils::SetTickClock(nullptr);
}

ClientScreen::Folder::~Folder() {
    std::error_code error;
    std::filesystem::remove_all(Path, error);
}

ClientScreen::ClientScreen(const Window::Screen& screen, bool isEnglish,
                           std::shared_ptr<Sound::ISpeakers> speakers)
    : game_(
          {.Machine = {.window = std::make_shared<Window::ScriptedWindow>(screen),
                       .speakers = std::move(speakers)},
           .Lobby = {.Folder = folder_.Path, .KeepsPlayers = false, .StandsAt = Gate::Server::kUsualEvening},
           .Language = isEnglish ? "en" : "zh_cn"}),
      player_(Start(game_)) {
    Until([] { return UIManager::Instance().IsOnTop(UITag::Login); });
}

void ClientScreen::LogIn(const std::string& name, Gate::Server::Household household) {
    game_.Lobby().GiveRole(name);
    Server().WithPlayers([&](Gate::Server::Players& players) {
        Furnish(*players.All().front(), household);
        if (household != Gate::Server::Household::Full) return;
        // Names have all inks. The player's own is blue, since rows about him are blue, too.
        const auto& inks = players.All().front()->Lobby().Tables().NameColorTemplates;
        int number = 3;
        for (Gate::Server::Player* const one : players.All())
            one->Role->nameColorId =
                static_cast<std::uint32_t>(inks.Get(number++ % inks.Count() + 1)->ItemId);
    });
    player_.Find("account_input/content")->SetText(name);
    player_.Find("password_input/content")->SetText("secret");
    Until([&] { return player_.WhatIsInTheWay(player_.Find("btn_login")).empty(); });
    player_.Tap("btn_login");
    Until([] { return UIManager::Instance().IsOnTop(UITag::HUD); });
}

void ClientScreen::Settle(double seconds) {
    constexpr double kFrame = 1.0 / 60;
    double passed = 0;
    Until([&] { return (passed += kFrame) > seconds; });
}

std::shared_ptr<Engine::Texture> ClientScreen::Take() {
    const std::int64_t start = NowMS();
    // The painter is made so late because the client would otherwise choose a lower quality for a slow
    // machine.
    if (!painter_) painter_.emplace(OpenGl::MakeDevice(), Render::Painter::Screen::Memory);
    painter_->SetOn(true);
    FindRoomForLetters(Kui::Root::Current());
    Engine::Application::Current().Loop().Step({});
    painter_->SetOn(false);
    // A part of the time counts, since the server expects heartbeats during a long series of pictures.
    constexpr std::int64_t noticed = 300;
    drawnMS += std::max<std::int64_t>(NowMS() - start - noticed, 0);
    return painter_->TakePicture();
}

}  // namespace Pictures
