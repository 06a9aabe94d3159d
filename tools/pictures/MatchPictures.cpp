#include <algorithm>
#include <vector>

#include "app/battle/session/GameManager.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"

namespace Pictures {

using Quen::HUDType;
using Quen::UITag;

namespace {

// The moment at which the display has shown something for `Since` seconds.
struct Moment {
    const char* Name;
    HUDType Shows;
    float Since;
    int FirstRound = 0;

    // The number of the next round already counts while the display still shows the end of the last one.
    bool IsNow(const PlayedMatch& match) const {
        return match.Shows() == Shows && match.Since() >= Since && match.Since() < Since + 1 &&
               Quen::GameManager::Instance().CurGroundCount() >= FirstRound;
    }
};

constexpr Moment Moments[] = {
    {"flight", HUDType::GameStart, 3},
    {"best", HUDType::DressUp, 1.5f},
    {"countdown", HUDType::GameCountDown, 1.8f},
    {"race", HUDType::Gameoperate, 8},
    {"passed", HUDType::GameSuccess, 0.8f},
    {"round-over", HUDType::GameRoundOver, 0.8f},
    {"own-stand", HUDType::GameWeedOutTransition, 0.7f},
    {"stands", HUDType::GameWeedOutTransition, 2.4f},
    {"falls", HUDType::GameWeedOutTransition, 3.4f},
    {"cheers", HUDType::GameWeedOutTransition, 6},
    {"falls-2", HUDType::GameWeedOutTransition, 3.2f, 1},
};
// The moments for a player who has lost.
constexpr Moment LostMoments[] = {
    {"out", HUDType::GameWeedOut, 0.8f},
    {"watch", HUDType::GameWatch, 1},
};

// Goes through the windows after the last round.
void GoHome(ClientScreen& client, const std::filesystem::path& folder) {
    struct Step {
        const char* Name;
        const char* Next;  // the button that leads to the next step
        double Seconds;
    };
    for (const Step& step : {Step{"champion", "fullscreen_bgBackBtn", 2.8},
                             {"accounts", "closeBtn", 6},
                             {"success", "currentRoundBtn", 1.5},
                             {"players", nullptr, 1.5}}) {
        client.Settle(step.Seconds);
        client.Save(folder / (std::string(step.Name) + ".png"));
        if (step.Next) client.Player().Tap(step.Next);
    }
}

// Plays a match in a new client. False if the player was out at once, which happens to good runners, too.
bool Play(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen, bool runs) {
    ClientScreen client(screen, isEnglish);
    client.LogIn(isEnglish ? "Chestnut" : "栗子糖");
    PlayedMatch match(client);
    // A player who stands still loses early.
    if (!runs) match.Does.emplace();
    match.BeginMatch(UsualRace);
    std::vector<Moment> left(std::begin(LostMoments), std::end(LostMoments));
    if (runs) left.assign(std::begin(Moments), std::end(Moments));
    while (runs ? !Quen::UIManager::Instance().IsOnTop(UITag::GameChampion) : !left.empty()) {
        match.Pass();
        std::erase_if(left, [&](const Moment& moment) {
            if (!moment.IsNow(match)) return false;
            client.Save(folder / (std::string(moment.Name) + ".png"));
            return true;
        });
        const bool isOut = match.Shows() == HUDType::GameWeedOut;
        if (runs && isOut && Quen::GameManager::Instance().CurGroundCount() == 0) return false;
    }
    if (runs) GoHome(client, folder);
    return true;
}

}  // namespace

void DrawMatch(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen) {
    constexpr int tries = 5;
    Play(folder, isEnglish, screen, false);
    for (int i = 0; i < tries; ++i)
        if (Play(folder, isEnglish, screen, true)) return;
    throw Varnis::TimeoutException();
}

}  // namespace Pictures
