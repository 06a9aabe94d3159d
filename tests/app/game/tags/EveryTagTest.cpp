#include <iostream>
#include <iterator>
#include <sanitizer/allocator_interface.h>
#include <set>
#include <sstream>

#include "app/core/UIRows.h"
#include "client/modules/GuideModule.h"
#include "client/modules/RedPointModule.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/resource/bundles/ABSystem.h"
#include "gate/households/Household.h"
#include "gate/server/Clubs.h"
#include "gate/server/Lobby.h"
#include "tests/app/game/Evening.h"
#include "tests/app/game/RawMarkup.h"

namespace Quen {
namespace {

// Opens all windows of the table, and closes them in every way.
class EveryTagTest : public Evening {
protected:
    using Texts = std::vector<std::string>;

    // Opens and closes all windows, and expects no faults. The server may not have answered anything yet.
    void WalkThroughAll() {
        errors_.clear();
        for (const UIBaseInfo& info : UIDefine::Map()) {
            if (info.Type.empty()) continue;
            OpenAndClose(info);
            // What an answer leads to is asked after the window has closed.
            Until([&] { return underWay_ == 0; });
            EXPECT_EQ(TakeFaults(info), Texts()) << info.TagName;
        }
    }

    // Expects that no window leaves anything in memory: nodes, listeners, tweens, pictures or objects.
    void ExpectNothingStays() {
        constexpr long kLeastLeak = 32;  // no object is smaller
        for (const UIBaseInfo& info : UIDefine::Map()) {
            if (info.Type.empty()) continue;
            long growth = kLeastLeak;
            PlayRounds(info, 2);
            // Others need memory, too, or give some back. The more rounds, the less of that in each.
            for (int rounds = 24; growth >= kLeastLeak && rounds < 1000; rounds *= 2) {
                const long before = BytesAtRest(info);
                PlayRounds(info, rounds);
                growth = (BytesAtRest(info) - before) / rounds;
            }
            EXPECT_LT(growth, kLeastLeak) << info.TagName;
        }
    }

    void CountRequests() {
        auto& session = GameGlobal::Client()->GameSession();
        sent_ =
            session.OnRequestStart.Subscribe([this](const std::string&, const auto& request, const auto&) {
                requests_.push_back(std::string(request->GetType().Name()));
                ++underWay_;
            });
        answered_ = session.OnRequestEnd.Subscribe([this](auto&&...) { --underWay_; });
    }

    void Report() const {
        std::cout << "Without a button that leads back:";
        for (const std::string& name : withoutBack_) std::cout << " " << name;
        std::cout << "\n";
    }

private:
    static void CloseAndForget(const UIBaseInfo& info) {
        UIManager::Instance().CloseAll(false);
        UIManager::Instance().UnCacheUI(info.Tag, true);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }
    void PlayRounds(const UIBaseInfo& info, int count) {
        for (int i = 0; i < count; ++i) {
            UIManager::Instance().Open(info);
            Frames(2);
            CloseAndForget(info);
            Frames(2);
            // The more requests wait at once, the more memory they take, and those that wait too long fail.
            Until([&] { return underWay_ == 0; });
            // What is noted would count as growth as well.
            errors_.clear();
            requests_.clear();
        }
    }

    // The memory of the whole process, once no request is under way. A busy server needs its time.
    long BytesAtRest(const UIBaseInfo& info) {
        const auto& packages = Kui::Root::Current().Packages();
        int quietFrames = 0;
        Until([&] {
            const bool isQuiet = underWay_ == 0 && packages.NodesLeft(info.PackageName()) == 0;
            quietFrames = isQuiet ? quietFrames + 1 : 0;
            return quietFrames == 3;
        });
        home.Server().WithPlayers([](const auto&) {});  // waits for all that the server has begun
        return static_cast<long>(__sanitizer_get_current_allocated_bytes());
    }

    void OpenAndClose(const UIBaseInfo& info) {
        UIManager& manager = UIManager::Instance();
        // Closes the window while it still loads.
        manager.Open(info);
        CloseAndForget(info);
        Frames(2);

        manager.Open(info);
        Frames(3);
        auto wnd = manager.GetTopUIBaseWnd();
        LookForChinese(*wnd->View(), info.TagName);
        AddRawMarkup(*wnd->View(), errors_);
        const Texts asked = requests_;
        // The way back from there is a log-out.
        if (info.Tag != UITag::CreateCharacter) player->Strike(Window::Key::Escape);
        if (manager.IsOpen(*wnd)) withoutBack_.insert(info.TagName);
        wnd = nullptr;  // it keeps nodes
        CloseAndForget(info);
        requests_ = asked;  // the window to which it leads has a row of its own

        manager.Open(info);
        Frames(1);
        const std::weak_ptr<Engine::Bundle> bundle = BundleOf(info);
        manager.CloseUI(info.Tag);
        CloseAndForget(info);
        // What the window still waits for keeps it for a while.
        const auto& packages = Kui::Root::Current().Packages();
        try {
            Until([&] { return bundle.expired() && packages.NodesLeft(info.PackageName()) == 0; });
        } catch (const Varnis::TimeoutException&) {
            ADD_FAILURE() << info.TagName << " stays: " << packages.NodesLeft(info.PackageName()) << " nodes";
        }
    }

    // The client is in English. What shows Chinese has no English text, unless a player wrote it.
    void LookForChinese(const Kui::Component& in, const std::string& path) {
        for (const Kui::Ref<Kui::Node>& child : in.Children()) {
            const std::string name = path + "/" + child->Name();
            if (const auto component = child.As<Kui::Component>()) LookForChinese(*component, name);
            const std::u16string text = Varnis::ToUtf16(child->Text());
            if (std::ranges::any_of(text,
                                    [](char16_t letter) { return letter >= 0x2E80 && letter < 0xFB00; }) &&
                !IsWrittenByPlayers(child->Text()))
                errors_.push_back(name + " is in Chinese: " + child->Text());
        }
    }

    // Names, signs, and what clubs say of themselves.
    bool IsWrittenByPlayers(const std::string& text) {
        bool isFound = false;
        home.Server().WithPlayers([&](const Gate::Server::Players& players) {
            isFound = std::ranges::any_of(players.All(),
                                          [&](const auto* one) {
                                              return one->Role->name == text || one->Role->role_sign == text;
                                          }) ||
                      std::ranges::any_of(Gate::Server::Clubs::All(players.Lobby()), [&](const auto& club) {
                          return text.ends_with(club->Data->Name.View()) || club->Data->Notice == text;
                      });
        });
        return isFound;
    }

    // Null for a window that has no bundle of its own.
    static std::shared_ptr<Engine::Bundle> BundleOf(const UIBaseInfo& info) {
        if (Kui::Root::Current().Packages().AddressOf(info.PackageName(), info.WndName()).empty())
            return nullptr;
        const std::string url = "/res/ui/" + Varnis::ToLower(info.PackageName()) + ".ab";
        return Code::System::AB::ABSystemImpl::Inst().GetBundleLoader(url)->Bundle();
    }

    // The faults since the last call.
    Texts TakeFaults(const UIBaseInfo& info) {
        Texts all = std::exchange(errors_, {});
        for (const Kui::MissingNames::Name& name : Kui::MissingNames::Take())
            all.push_back("There is no " + name.Path + " in " + name.Window);
        const auto& row = *std::ranges::find(UIRows(), info.Tag, &UIRow::Tag);
        std::istringstream words{std::string(row.Requests)};
        const std::set<std::string> allowed{std::istream_iterator<std::string>(words), {}};
        for (const std::string& request : std::exchange(requests_, {}))
            if (!allowed.contains(request)) all.push_back("It sends a " + request);
        return all;
    }

    Texts errors_;
    Texts requests_;
    std::set<std::string> withoutBack_;
    int underWay_ = 0;
    Varnis::Subscription sent_;
    Varnis::Subscription answered_;
    const Varnis::Subscription log_ =
        application.Log().Listen([this](Engine::LogLevel level, const std::string& text) {
            if (level == Engine::LogLevel::Error &&
                Engine::Application::Current().Loop().MainThread()->IsCurrent())
                errors_.push_back(text);
        });
};

TEST_F(EveryTagTest, OpensAndClosesForNewPlayersAndForThoseWhoHaveEverything) {
    LogIn("Ann");
    UIManager::Instance().UnCacheAll(true);
    WalkThroughAll();

    home.Server().WithPlayers([](Gate::Server::Players& players) {
        Furnish(*players.Find(GameGlobal::CharacterModule()->GetRoleId()), Gate::Server::Household::Full);
    });
    // Modules ask for what is new, and for more when they know that. Answers come in their order.
    for (int i = 0; i < 8; ++i)
        Until([update = GameGlobal::Client()->RedPointModule->UpdateTask()] { return update.IsCompleted(); });
    // Otherwise Escape taps a step of the tutorial that the server has behind it.
    Until([guide = GameGlobal::Client()->GuideModule->InitGuide()] { return guide.IsCompleted(); });
    CountRequests();
    WalkThroughAll();
    ExpectNothingStays();
    Report();
}

}  // namespace
}  // namespace Quen
