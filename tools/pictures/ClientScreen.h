#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <thread>

#include "app/game/Game.h"
#include "framework/uikit/player/Player.h"
#include "gate/households/Household.h"
#include "platform/opengl/Offscreen.h"
#include "platform/render/Painter.h"
#include "platform/window/Screen.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// The row of the race in all pictures except those of a certain course.
constexpr int UsualRace = 1011;

// The whole client with a server of its own, played by a finger. It needs the bundles of the build. A process
// can have only one at a time; other processes do not disturb it.
class ClientScreen {
public:
    // Without `speakers` the client is silent.
    explicit ClientScreen(const Window::Screen& screen, bool isEnglish = false,
                          std::shared_ptr<Sound::ISpeakers> speakers = nullptr);

    // Logs a player in, and waits for the hub.
    void LogIn(const std::string& name, Gate::Server::Household household = Gate::Server::Household::Usual);

    Kui::Player& Player() noexcept { return player_; }
    Gate::Server::LobbyServer& Server() noexcept { return game_.Lobby().Server(); }

    // Runs frames until the condition is true. Raises a TimeoutException after a minute.
    template <class Condition>
    void Until(Condition condition);
    // Runs frames for so long that everything in a window has been loaded and has moved to its place.
    void Settle(double seconds = 1.5);
    // Draws the screen.
    std::shared_ptr<Engine::Texture> Take();
    void Save(const std::filesystem::path& file) { Studio::Save(*Take(), file); }

private:
    void Frame() { Engine::Application::Current().Loop().Step(std::chrono::microseconds(16'667)); }

    // A folder for this process alone, which is deleted with this object.
    struct Folder {
        Folder();
        ~Folder();
        const std::filesystem::path Path;
    };

    // Stops the clock of the game while a picture is drawn.
    struct GameClock {
        GameClock();
        ~GameClock();
    };

    const GameClock clock_;
    const OpenGl::Offscreen context_;
    const Folder folder_;
    Quen::Game game_;
    std::optional<Render::Painter> painter_;
    Kui::Player player_;
};

template <class Condition>
void ClientScreen::Until(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) throw Varnis::TimeoutException();
        Frame();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

}  // namespace Pictures
