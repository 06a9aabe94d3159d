#include "tools/pictures/ClientScreen.h"

#include "app/game/StartClient.h"
#include "app/ui/UIManager.h"

namespace Pictures {

using Quen::UIManager;
using Quen::UITag;

namespace {

// The client brings cameras of its own, and a language has to be there before it.
Kui::Ref<Kui::Root> Start(Studio& studio, bool isEnglish) {
    studio.Camera().Object().Destroy();
    studio.Application().Preferences().SetText("lang", isEnglish ? "en" : "zh_cn");
    Quen::StartClient(studio.Scenes());
    UIManager::Instance();
    const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
    return root.As<Kui::Root>();
}

bool IsOnTop(UITag tag) {
    const auto top = UIManager::Instance().GetTopUIBaseWnd();
    return top && top->Info->Tag == tag;
}

}  // namespace

ClientScreen::ClientScreen(const Window::Screen& screen, bool isEnglish)
    : studio_(screen),
      home_({.Folder = "build/pictures/home",
             .KeepsPlayers = false,
             .StandsAt = Varnis::DateTime(2024, 5, 15, 4)}),
      player_(Start(studio_, isEnglish)) {
    Until([] { return IsOnTop(UITag::Login); });
}

void ClientScreen::LogIn(const std::string& name) {
    player_.Find("account_input/content")->SetText(name);
    Until([&] { return player_.WhatIsInTheWay(player_.Find("startBtn")).empty(); });
    player_.Tap("startBtn");
    Until([] { return IsOnTop(UITag::HUD); });
}

void ClientScreen::Settle(double seconds) {
    constexpr double kFrame = 1.0 / 60;
    double passed = 0;
    Until([&] { return (passed += kFrame) > seconds; });
}

}  // namespace Pictures
