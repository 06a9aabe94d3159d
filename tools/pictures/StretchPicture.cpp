#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"
#include "tools/pictures/ScreenWords.h"
#include "tools/pictures/Tiles.h"

namespace Pictures {

using Quen::HUDType;

namespace {

// While the course is drawn, the hub still shows the lobby, behind the window.
constexpr std::pair<std::string_view, HUDType> Beginnings[] = {{"draw", HUDType::Main},
                                                               {"passed", HUDType::GameSuccess},
                                                               {"out", HUDType::GameWeedOut},
                                                               {"watch", HUDType::GameWatch},
                                                               {"over", HUDType::GameRoundOver}};

// What words of the command line say about a stretch.
struct Stretch {
    HUDType Since = HUDType::Gameoperate;
    float From = 0, To = 2;
    float Every = 0;  // in seconds; 0 for every second frame
    bool IsCut = false;
    bool Jumps = false;
    bool Stands = false;
    std::optional<float> Run;  // in degrees to the right

    // False for a word that is not about the stretch.
    bool Take(std::string_view word) {
        const auto number = [&](std::string_view name, auto& value) {
            if (!word.starts_with(name)) return false;
            value = std::stof(std::string(word.substr(name.size())));
            return true;
        };
        const auto* const since =
            std::ranges::find(Beginnings, word, [](const auto& one) { return one.first; });
        if (since != std::end(Beginnings))
            Since = since->second;
        else if (word == "cut")
            IsCut = true;
        else if (word == "jump")
            Jumps = true;
        else if (word == "still")
            Stands = true;
        else
            return number("from=", From) || number("to=", To) || number("every=", Every) ||
                   number("run=", Run);
        return true;
    }

    // The input of the player in the tick that begins `seconds` after the first picture. Without a value he
    // races.
    std::optional<Simulation::Input> WhatHeDoes(float seconds) const {
        Simulation::Input input;
        if (Stands) return input;
        if (!Jumps && !Run) return {};
        const float camera = Fight::FightBase::Inst()->Input().CameraAngleAxisY;
        const float way = (camera + Run.value_or(0)) * std::numbers::pi_v<float> / 180;
        input.Direction = {Lockstep::Fixed::FromFloat(std::sin(way)),
                           Lockstep::Fixed::FromFloat(std::cos(way))};
        constexpr float pressed = 0.1f;
        input.Jump = Jumps && seconds < pressed;
        return input;
    }
};

}  // namespace

void DrawStretch(std::span<const std::string_view> words, const std::filesystem::path& file) {
    ScreenWords screen;
    screen.Screen.size = {480, 270};
    Stretch stretch;
    for (const std::string_view word : words.subspan(1))
        if (!stretch.Take(word) && !screen.Take(word))
            throw std::invalid_argument("\"" + std::string(word) + "\" says nothing about a match");
    ClientScreen client(screen.Screen, screen.IsEnglish);
    client.LogIn(screen.IsEnglish ? "Chestnut" : "栗子糖");
    PlayedMatch match(client);
    match.BeginMatch(FindCourse(words[0]));
    if (stretch.Stands) match.Does.emplace();
    match.PlayUntil(stretch.Since, 0);
    match.PlayFor(stretch.From);
    if (stretch.IsCut) Quen::MatchManager::Instance().Room.Client->Disconnect();

    // Fifteen pictures for each second show every movement.
    constexpr int columns = 5;
    const int framesOfEach = std::max(static_cast<int>(stretch.Every / PlayedMatch::FrameSeconds), 2);
    const float step = static_cast<float>(framesOfEach) * PlayedMatch::FrameSeconds;
    const int count = std::max(static_cast<int>(std::ceil((stretch.To - stretch.From) / step)), 1);
    Tiles sheet(columns, (count + columns - 1) / columns, screen.Screen.size);
    for (int i = 0; i < count; ++i) {
        sheet.Put(i, *client.Take());
        for (int frame = 0; frame < framesOfEach; ++frame) {
            match.Does = stretch.WhatHeDoes(step * static_cast<float>(i));
            match.Pass();
        }
    }
    sheet.Save(file);
}

}  // namespace Pictures
