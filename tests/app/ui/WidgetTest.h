#pragma once

#include <string>

#include "app/core/ClientFollower.h"
#include "app/ui/Utilities.h"
#include "client/modules/BagModule.h"
#include "framework/uikit/player/Player.h"
#include "tests/app/ui/Screens.h"
#include "tests/client/modules/LobbyFixture.h"

namespace Quen {

// Shared widgets on the screen, beside a client that has not connected yet.
class WidgetTest : public Kavra::Client::LobbyFixture {
protected:
    WidgetTest() {
        ScreenPaths::PathIndexer::EffectDir = "/res/effect";
        for (const UIBaseInfo& info : UIDefine::Map())
            UIDefine::Instance().Factories[info.Type] = [] {
                return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ToldWnd>());
            };
        Begin();
    }
    ~WidgetTest() override { CurrentClient::Instance().Set(nullptr); }

    // Makes a new client, as after a log-out.
    void Begin() {
        clients_.push_back(manager_->CreateClient());
        Use();
    }
    void LogIn(const char* name) {
        Join(name);
        Use();
        Result(client->BagModule->C2S_GetBagInfo());
    }
    // The server gives the items, and the client hears of them.
    void Own(std::int32_t item, std::int64_t count) {
        const std::int64_t before = client->BagModule->GetItemAmountByTemplateID(item);
        Give(*client, item, count);
        Until([&] { return client->BagModule->GetItemAmountByTemplateID(item) == before + count; });
    }

    void Frame() { application.Loop().Step(std::chrono::milliseconds(10)); }

    template <class T>
    Kui::Ref<T> Show(const std::string& item, const Kui::Vector2& place = {400, 200}) {
        const auto widget = root->Packages().Create("ui://CommonPackage/" + item).As<T>();
        root->AddChild(widget);
        widget->SetPosition(place);
        Frame();
        return widget;
    }

    void Use() {
        client = clients_.back();
        CurrentClient::Instance().Set(client);
    }

    const ScreenPaths paths;
    Engine::Application application{{.window = std::make_shared<Window::ScriptedWindow>()}};
    UIManager& manager = UIManager::Instance();
    const Kui::Ref<Kui::Root> root =
        Kui::Ref<Kui::Node>(Kui::Root::Current().shared_from_this()).As<Kui::Root>();
    Kui::Player player{root};
    Varnis::Ref<Kavra::Client::KavraClient> client;
};

}  // namespace Quen
