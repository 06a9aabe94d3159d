#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"
#include "protocol/codec/Serializer.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/uikit/NamesCheck.h"

namespace Quen {

// Where the game finds its windows, as the build makes them.
struct ScreenPaths {
    using PathIndexer = Kavra::Client::Engine::PathIndexer;

    ScreenPaths() {
        PathIndexer::IsInit = true;
        PathIndexer::UiDir = "res/ui";
        PathIndexer::SkeloModelDir = "/res/skelo";
        PathIndexer::EffectDir = "/res/effect";
        PathIndexer::AudioDir = "/res/audio";
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
    }
    ~ScreenPaths() { PathIndexer::IsInit = false; }
};

// A window that notes what happens to it, and shows nothing of its own.
class ToldWnd : public UIBaseWnd {
public:
    inline static std::vector<std::string> Story;
    static std::vector<std::string> Take() { return std::exchange(Story, {}); }

    UITag PackageTag() const override { return UITag::Common; }
    std::string ContentName() const override { return "CommonGlobalMask"; }

protected:
    void OnAwake() override { Tell("awakes"); }
    void OnShown() override { Tell("shows"); }
    void OnPause() override { Tell("pauses"); }
    void OnResume() override { Tell("resumes"); }
    void OnHide() override { Tell("hides"); }
    void Disposing() override {
        Tell("ends");
        UIBaseWnd::Disposing();
    }

    void Tell(const std::string& what) const { Story.push_back(Info->TagName + " " + what); }
};

// A window that covers the screen, with a button that closes it.
class FullWnd : public ToldWnd {
public:
    UITag PackageTag() const override { return UITag::Friend; }
    std::string ContentName() const override { return "FriendWnd"; }
};

// Windows without a client.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        // Reading the tables takes longer than most tests, so it happens once.
        static const auto& tables = *new Kavra::Data::GameDataManager(
            Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", false);
        static_cast<void>(tables);
        for (const UIBaseInfo& info : UIDefine::Map())
            UIDefine::Instance().Factories[info.Type] = [] {
                return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<ToldWnd>());
            };
        ToldWnd::Take();
    }

    void Frame(std::chrono::nanoseconds time = std::chrono::milliseconds(10)) {
        application.Loop().Step(time);
    }
    template <class Condition>
    void Until(Condition condition) {
        Varnis::StepUntil(condition, [&] { Frame(); });
    }

    const ScreenPaths paths;
    const std::shared_ptr<Window::ScriptedWindow> window =
        std::make_shared<Window::ScriptedWindow>(Window::Screen{.size = {2400, 1080}, .lostLeft = 90});
    Engine::Application application{{.window = window}};
    UIManager& manager = UIManager::Instance();
};

using Lines = std::vector<std::string>;

}  // namespace Quen
