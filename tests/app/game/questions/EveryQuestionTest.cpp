#include <iostream>
#include <map>
#include <set>

#include "framework/uikit/text/TextInput.h"
#include "gate/households/Household.h"
#include "tests/app/game/Evening.h"
#include "tests/app/game/RawMarkup.h"

namespace Quen {
namespace {

using Gate::Server::Household;

// How much she has. Who has everything is asked for other things than who lacks some.
struct Somebody {
    const char* Language;
    Household Owns;
};

// Taps through all windows, and closes whatever asks in every way but a yes.
class EveryQuestionTest : public Evening, public testing::WithParamInterface<Somebody> {
protected:
    using Names = std::vector<std::string>;

    EveryQuestionTest()
        : Evening({.java = std::make_shared<Publisher::SdkStandIn>()}, false, {}, GetParam().Language) {}

    void Enter() {
        home.GiveRole("Ann");
        if (!isFurnished_)
            home.Server().WithPlayers(
                [](Gate::Server::Players& players) { Furnish(*players.All().front(), GetParam().Owns); });
        isFurnished_ = true;
        TapLogin("Ann");
        Until([&] { return CanTap("btn_battle") || TryTap("closeDialogBtn") || TryTap("btn_close"); });
    }

    // Each button in each state of the window, first those that she knows least.
    void LookThrough(const UIBaseInfo& info) {
        constexpr int kMostTaps = 400, kTries = 3;
        constexpr std::size_t kDepth = 8;
        std::map<std::string, int> tries;
        std::map<std::pair<Names, std::string>, int> tried;
        Open(info);
        for (int i = 0; i < kMostTaps; ++i) {
            if (way_.size() == kDepth) Open(info);
            const Names before = See();
            std::string next;
            for (const std::string& name : WithRows(before))
                if (name != "closeDialogBtn" && tried[{before, name}] < kTries &&
                    (next.empty() || tries[name] < tries[next]))
                    next = name;
            if (next.empty() && way_.empty()) return;
            if (next.empty()) {
                Open(info);
                continue;
            }
            ++tries[next];
            ++tried[{before, next}];
            if (!TryTap(next)) continue;
            const Names after = See();
            const bool isThere = IsHere(info), isAsked = IsOpen(UITag::CommonConfirm);
            if (isThere && (isAsked || (Asks(after) && !Asks(before)))) ExpectItAgain(info, before, next);
            if (isThere && isAsked) asking_.insert(info.TagName + "/" + WithoutRow(next));
            if (!isThere || isAsked)
                Open(info);
            else if (after != before)
                way_.push_back(next);
        }
    }

    std::set<std::string> asking_;       // buttons, each with its window
    std::map<std::string, int> checks_;  // by the way in which something was closed

private:
    // Questions may lie above it, but no other window.
    static bool IsHere(const UIBaseInfo& info) {
        const auto& windows = UIManager::Instance().OpenWindows();
        const auto top = std::find_if(windows.rbegin(), windows.rend(), [](const auto& wnd) {
            return wnd->Info->LayerTag == UILayerTag::Normal;
        });
        return top != windows.rend() && (*top)->Info == &info;
    }

    void Open(const UIBaseInfo& info) {
        if (IsOpen(UITag::HUD)) UIManager::Instance().CloseAll(true);
        Pass();
        // Some taps lead into a race, or out of the game.
        if (!CanTap("btn_battle")) {
            if (IsOpen(UITag::HUD)) GameGlobal::Instance().LogOut();
            Until([] { return IsOnTop(UITag::Login); });
            Enter();
        }
        UIManager::Instance().Open(info);
        way_.clear();
    }

    // Until the server has answered, and everything stands where it belongs.
    void Pass() {
        for (int i = 0; i < 4; ++i) application.Loop().Step(std::chrono::milliseconds(200));
    }
    Names See() {
        Pass();
        FillIn(Kui::Root::Current());
        Names raw;
        AddRawMarkup(Kui::Root::Current(), raw);
        EXPECT_EQ(raw, Names());
        return player->WhatCanBeTapped();
    }
    // Some buttons want to know a name first.
    static void FillIn(const Kui::Component& in) {
        for (const Kui::Ref<Kui::Node>& child : in.Children()) {
            if (const auto component = child.As<Kui::Component>()) FillIn(*component);
            if (const auto input = child.As<Kui::TextInput>(); input && input->Text().empty())
                input->SetText("Zoe");
        }
    }
    // The first rows of each list.
    static Names WithRows(const Names& names) {
        Names all;
        for (const std::string& name : names) {
            all.push_back(name);
            if (name.ends_with("/0"))
                for (int row = 1; row < 6; ++row) all.push_back(WithoutRow(name) + "/" + std::to_string(row));
        }
        return all;
    }
    static std::string WithoutRow(const std::string& name) { return name.substr(0, name.find('/')); }
    static bool Asks(const Names& names) { return std::ranges::count(names, "closeDialogBtn") > 0; }

    void ExpectItAgain(const UIBaseInfo& info, const Names& before, const std::string& button) {
        const std::pair<const char*, std::function<void()>> ways[] = {
            {"the X", [&] { TryTap("closeDialogBtn"); }},
            {"Escape",
             [] {
                 for (const bool isDown : {true, false})
                     Kui::Root::Current().Hear(
                         Window::KeyChange{.key = Window::Key::Escape, .isDown = isDown});
             }},
            // As a match does that begins.
            {"the end of all windows", [&, way = way_] {
                 Open(info);
                 for (const std::string& tap : way) {
                     Pass();
                     TryTap(tap);
                 }
                 way_ = way;
             }}};
        for (const auto& [name, close] : ways) {
            close();
            // It may have asked because of something that is done by now.
            if (See() != before) continue;
            EXPECT_TRUE(TryTap(button));
            EXPECT_NE(See(), before) << button << " of " << info.TagName << " does nothing behind " << name;
            ++checks_[name];
        }
    }

    bool isFurnished_ = false;
    Names way_;  // the taps since the window has opened that changed something
};

TEST_P(EveryQuestionTest, ComesAgainWhenItWasClosed) {
    Until([] { return IsOnTop(UITag::Login); });
    Enter();
    for (const UIBaseInfo& info : UIDefine::Map())
        if (info.LayerTag == UILayerTag::Normal && !info.Type.empty() && info.Tag != UITag::Login &&
            info.Tag != UITag::CreateCharacter)
            LookThrough(info);
    std::cout << "These ask:";
    for (const std::string& one : asking_) std::cout << " " << one;
    std::cout << "\n";
    EXPECT_GE(asking_.size(), 3u);
    EXPECT_EQ(checks_.size(), 3u) << "nothing was closed in some of the ways";
}

INSTANTIATE_TEST_SUITE_P(Players, EveryQuestionTest,
                         testing::Values(Somebody{"zh_cn", Household::Usual},
                                         Somebody{"en", Household::Full}),
                         [](const auto& info) { return info.index == 0 ? "Usual" : "Full"; });

}  // namespace
}  // namespace Quen
