#pragma once

#include <algorithm>
#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <string>

#include "app/core/UITag.h"
#include "tests/app/game/EveningParts.h"

namespace Quen {

// The whole client beside a server of this machine, and a player who taps.
class Evening : public testing::Test {
protected:
    Evening() : Evening({}, false) {}
    // `home` is the folder of a former evening. With an empty path, the server gets a new folder.
    Evening(Engine::Application::Settings machine, bool keepsPlayers, const std::filesystem::path& home = {},
            const std::string& language = "en")
        : game_({.Machine = std::move(machine),
                 .Lobby = {.Folder = home.empty() ? folder.Path() : home,
                           .KeepsPlayers = keepsPlayers,
                           .StandsAt = Gate::Server::kUsualEvening},
                 .Language = language}) {
        game_.Start();
        UIManager::Instance();
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        player = std::make_unique<Kui::Player>(root.As<Kui::Root>());
        Until([] { return IsOnTop(UITag::Login); });
    }

    // A machine on which whatever costs money is paid at once, without a question.
    static Engine::Application::Settings WherePaymentsAreMade() {
        return {.java = std::make_shared<Publisher::SdkStandIn>()};
    }

    void Frame() { application.Loop().Step(std::chrono::milliseconds(16)); }
    template <class Condition>
    void Until(Condition condition) {
        Varnis::StepUntil(condition, [&] { Frame(); });
    }

    // Waits until the server has answered all that the client asks, also because of an answer or a push.
    void UntilAllIsAnswered() {
        int asked = 0;
        const Varnis::Subscription requests =
            GameGlobal::Client()->GameSession().OnRequestStart.Subscribe([&](auto&&...) { ++asked; });
        do {
            // Answers come in order, behind all pushes. This one tells nothing.
            asked = 0;
            const auto last = GameGlobal::CharacterModule()->GetFlag(nullptr);
            Until([&] { return last.IsCompleted(); });
        } while (asked > 1);
    }

    static bool IsOnTop(UITag tag) { return UIManager::Instance().IsOnTop(tag); }
    static bool IsOpen(UITag tag) { return static_cast<bool>(UIManager::Instance().GetUI(tag)); }

    // Whether a node of a component, or of those in it, has exactly this text.
    static bool Shows(const std::string& text, const Kui::Component& in) {
        return std::ranges::any_of(in.Children(), [&](const Kui::Ref<Kui::Node>& child) {
            const auto component = child.As<Kui::Component>();
            return child->Text() == text || (component && Shows(text, *component));
        });
    }
    static bool ShowsTip(const std::string& text) {
        return Shows(text, *UIManager::Instance().GetLayer(UILayerTag::Floating));
    }

    // Taps a node as soon as a finger can reach it. When that takes too long, it throws TimeoutException,
    // with what is in the way.
    void Tap(const std::string& path) {
        try {
            Until([&] { return TryTap(path); });
        } catch (const Varnis::TimeoutException&) {
            throw Varnis::TimeoutException("Nobody can tap \"" + path +
                                           "\": " + GuidedFinger(*player).WhatIsInTheWay(path));
        }
        Frame();
    }
    bool CanTap(const std::string& path) { return GuidedFinger(*player).CanTap(path); }
    bool TryTap(const std::string& path) { return GuidedFinger(*player).TryTap(path); }
    void TapTo(const std::string& path, UITag tag) {
        Tap(path);
        try {
            Until([&] { return IsOnTop(tag); });
        } catch (const Varnis::TimeoutException&) {
            const auto top = UIManager::Instance().GetTopUIBaseWnd();
            throw Varnis::TimeoutException("\"" + path + "\" leads to " +
                                           (top ? top->Info->TagName : "nothing") + ", not to " +
                                           NameOf(tag));
        }
    }

    // Fills in the login and taps it. A new player gets a role of that name, without the character creation.
    void TapLogin(const std::string& name) {
        home.GiveRole(name);
        player->Find("account_input/content")->SetText(name);
        player->Find("password_input/content")->SetText("secret of " + name);
        Tap("btn_login");
    }
    void LogIn(const std::string& name) {
        TapLogin(name);
        Until([] { return IsOnTop(UITag::HUD); });
        EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), name);
    }

    // Confirms the question after a lost connection, until the client is back and has asked anew for what it
    // lost. `above` is a button that closes what may lie above the question.
    void ComeBack(const std::string& above = "") {
        bool isBack = false;
        ClientFollower client;
        client.Register(Kavra::Client::EventConstants::OnReconnectSuccess, [&] { isBack = true; });
        Until([&] {
            if (!TryTap("onlyConfBtn") && !above.empty()) TryTap(above);
            return isBack;
        });
    }

    const TempFolder folder;

private:
    Game game_;

protected:
    Engine::Application& application = Engine::Application::Current();
    HomeServer& home = game_.Lobby();
    std::unique_ptr<Kui::Player> player;
};

}  // namespace Quen
