#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

void DrawNewRole(const std::filesystem::path& file, bool isEnglish, const Window::Screen& screen) {
    ClientScreen client(screen, isEnglish);
    Kui::Player& player = client.Player();
    const auto canTap = [&](const std::string& path) {
        try {
            return player.WhatIsInTheWay(player.Find(path)).empty();
        } catch (const Varnis::InvalidOperationException&) {
            return false;
        }
    };
    player.Find("account_input/content")->SetText("Pip");
    player.Find("password_input/content")->SetText("secret");
    for (const char* const path : {"btn_login", "btn_gril", "avatar_list/1"}) {
        client.Until([&] { return canTap(path); });
        player.Tap(path);
    }
    client.Settle();
    client.Save(file);
}

}  // namespace Pictures
