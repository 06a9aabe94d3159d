#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/core/Upstairs.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "tests/app/core/AppFrames.h"
#include "tests/client/modules/LobbyFixture.h"

namespace Quen {

// Windows that note what is asked of them, and a player who answers the last question.
class RecordedWindows final : public IWindows {
public:
    struct Question {
        std::string Text;
        std::function<void()> Ok;
    };

    RecordedWindows() { Upstairs::Instance().Set(this); }
    ~RecordedWindows() override { Upstairs::Instance().Set(static_cast<IWindows*>(nullptr)); }

    void OpenUI(UITag tag, const Varnis::Ref<IArgs>&) override { Opened.push_back(tag); }
    void UnCacheAll() override { Opened.clear(); }
    void Fire(const std::string& text) override { Tips.push_back(text); }
    void ShowTipDialog(const std::string&, const std::string& text, std::function<void()> ok,
                       std::function<void()>) override {
        Questions.push_back({text, std::move(ok)});
    }
    Varnis::Task<> ShowLoading() override {
        IsLoading = true;
        co_return;
    }
    void HideLoading() override { IsLoading = false; }

    // Confirms the last question, and returns its text.
    std::string Answer() {
        const Question question = std::exchange(Questions, {}).back();
        question.Ok();
        return question.Text;
    }

    std::vector<UITag> Opened;
    std::vector<std::string> Tips;
    std::vector<Question> Questions;
    bool IsLoading = false;
};

// The client as it runs in the game, beside a server of this machine, stepped by hand.
class RunningClient : public Kavra::Client::LobbyFixture, protected AppFrames {
protected:
    using AppFrames::Result;
    using AppFrames::Until;
    using PathIndexer = Kavra::Client::Engine::PathIndexer;

    RunningClient() {
        PathIndexer::Init(false);
        PathIndexer::Res = "build/art/res/";
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
        PathIndexer::DataRootDir = std::string(Config::DataRootDir);
        PathIndexer::LanguageRootDir = std::string(Config::LanguageRootDir);
        PathIndexer::ServerURL = std::string(Config::ServerListUrl);
        application.Preferences().SetText("lang", "en");
    }
    ~RunningClient() override { PathIndexer::IsInit = false; }

    void Start() {
        global = application.Scenes().Create("GameGlobal")->AddComponent<GameGlobal>();
        Frame();
        Frame();
    }

    // Logs in as the login window does. A new player gets a role called `name`.
    void LogIn(const char* name) {
        const Varnis::Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
        client->LoginModule->AccountID = name;
        ASSERT_TRUE(Result(client->LoginModule->Connect()));
        const auto character = client->CharacterModule;
        ASSERT_TRUE(Result(character->C2S_GetCharacterRequest()));
        if (character->CharacterList->Count() == 0)
            ASSERT_TRUE(Result(character->C2S_CreateCharacterRequest(name, nullptr)).IsSuccess());
        Result(character->C2S_CharacterEnterGameRequest(*character->CharacterList->Keys().begin(), ""));
        client->LoginModule->IsLogind = true;
        ASSERT_EQ(character->GetRoleName(), name);
    }

    Engine::Application application;
    RecordedWindows windows;
    Engine::Handle<GameGlobal> global;
};

}  // namespace Quen
