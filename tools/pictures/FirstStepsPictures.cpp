/*
 * Plays the guided match from the countdown until the main screen is back, and saves pictures on
 * the way. Whenever a new lesson turns up, the match is held and the lesson is saved once for each
 * kind of device.
 */
#include <set>

#include "app/core/GameGlobal.h"
#include "app/core/HeldDevice.h"
#include "client/modules/GameDataModule.h"
#include "platform/window/ScriptedWindow.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"

namespace Pictures {

using Quen::HUDType;

void DrawFirstSteps(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen) {
    constexpr int course = 1031;
    ClientScreen client(screen, isEnglish);
    client.LogIn(isEnglish ? "Chestnut" : "栗子糖");
    PlayedMatch match(client);
    match.BeginAlone(course, Kavra::Data::Info::GameMode::GUIDE, Quen::MatchState::TimeSingle);
    match.PlayUntil(HUDType::GameCountDown, 1.5f);
    client.Save(folder / "hello.png");

    // The lesson depends on the device that the player uses.
    const std::pair<const char*, Window::Event> devices[] = {
        {"keys", Window::KeyChange{.key = Window::Key::Tab, .isDown = true}},
        {"pad", Window::StickMove{Window::Stick::Left, {0, 1}}},
        {"finger", Window::FingerChange{.phase = Window::FingerPhase::Moved}}};
    // Events can be sent by hand to a scripted window alone; with another kind the cast throws
    // std::bad_cast.
    auto& window = dynamic_cast<Window::ScriptedWindow&>(Engine::Application::Current().Window());
    // A function and not a value, because the number changes during the match.
    const auto lesson = [] { return Quen::GameGlobal::GameDataModule()->FightGuideId; };
    // 0 counts as seen from the start, so it gets no pictures.
    std::set<int> seen{0};
    while (match.Shows() != HUDType::GameSuccess) {
        match.Pass();
        // The insertion fails for a known number, so a lesson is not saved again, however many
        // passes it lasts.
        if (!seen.insert(lesson()).second) continue;
        match.Does.emplace();  // the player stands still and reads
        match.PlayFor(0.5f);
        for (const auto& [device, event] : devices) {
            // The pass after the event lets the client react before the picture is taken. Lesson 3
            // gives 3-keys.png, 3-pad.png and 3-finger.png.
            window.Arrive(event);
            match.Pass();
            client.Save(folder / (std::to_string(lesson()) + "-" + device + ".png"));
        }
        // Without this the player would go on standing still.
        match.Does.reset();
    }
    match.PlayFor(1);
    client.Save(folder / "through.png");
    match.PlayUntil(HUDType::Main, 2);
    client.Save(folder / "home.png");
}

}  // namespace Pictures
