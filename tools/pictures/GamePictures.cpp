#include <algorithm>
#include <array>
#include <stdexcept>

#include "app/game/AllWindows.h"
#include "app/ui/UIDefine.h"
#include "app/ui/UIManager.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Occasions.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/ScreenWords.h"

namespace Pictures {

using Gate::Server::Household;
using Quen::UIBaseInfo;
using Quen::UIManager;

namespace {

constexpr std::pair<std::string_view, Household> kHouseholds[] = {
    {"empty", Household::New}, {"usual", Household::Usual}, {"full", Household::Full}};

// Logs in, and closes all windows that cover the hub.
void ComeHome(ClientScreen& client, Household household, bool isEnglish) {
    client.LogIn(household == Household::Full ? "爱吃糖葫芦的小熊"
                 : isEnglish                  ? "Chestnut"
                                              : "栗子糖",
                 household);
    client.Settle(2);
    UIManager::Instance().CloseAll(true);
}

void Open(ClientScreen& client, const UIBaseInfo& window) {
    UIManager::Instance().Open(window, BringAbout(client, window.Tag));
    client.Settle(3);
}

const UIBaseInfo& FindWindow(std::string_view tag) {
    std::string all;
    for (const UIBaseInfo& window : Quen::UIDefine::Map()) {
        if (window.Type.empty()) continue;
        if (window.TagName == tag) return window;
        all += " " + window.TagName;
    }
    throw std::invalid_argument("There is no window \"" + std::string(tag) + "\", only these:" + all);
}

void Tap(ClientScreen& client, std::string_view path) {
    try {
        client.Player().Tap(path);
    } catch (const Varnis::InvalidOperationException& error) {
        std::string all;
        for (const std::string& name : client.Player().WhatCanBeTapped()) all += " " + name;
        throw std::invalid_argument(std::string(error.what()) + " One can tap:" + all);
    }
    client.Settle();
}

}  // namespace

void DrawOpened(std::span<const std::string_view> words, const std::filesystem::path& file) {
    ScreenWords screen;
    Household household = Household::Usual;
    std::vector<std::string_view> taps;
    for (const std::string_view word : words.subspan(1)) {
        const auto* const wish =
            std::ranges::find(kHouseholds, word, [](const auto& one) { return one.first; });
        if (wish != std::end(kHouseholds))
            household = wish->second;
        else if (!screen.Take(word))
            taps.push_back(word);
    }
    const UIBaseInfo& window = FindWindow(words[0]);
    ClientScreen client(screen.Screen, screen.IsEnglish);
    ComeHome(client, household, screen.IsEnglish);
    Open(client, window);
    for (const std::string_view tap : taps) tap == "wait" ? client.Settle(3) : Tap(client, tap);
    client.Save(file);
}

void DrawAllOpened(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen) {
    ClientScreen client(screen, isEnglish);
    ComeHome(client, Household::Full, isEnglish);
    for (const UIBaseInfo& window : Quen::UIDefine::Map()) {
        if (!Quen::AllWindows().contains(window.Type)) continue;
        Open(client, window);
        client.Save(folder / (window.TagName + ".png"));
        UIManager::Instance().CloseAll(true);
    }
}

}  // namespace Pictures
