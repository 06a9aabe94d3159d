#include "app/game/StandIns.h"
#include "app/ui/StandInWnd.h"
#include "framework/uikit/nodes/Button.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

class OffersTest : public Evening {
protected:
    OffersTest() {
        WithholdStandIns();
        // The login window was there before.
        GameGlobal::Instance().LogOut();
        Until([] { return !IsOnTop(UITag::Login); });
        Until([] { return IsOnTop(UITag::Login); });
    }

    static void Collect(const Kui::Component& in, std::vector<Kui::Ref<Kui::Node>>& buttons) {
        for (const Kui::Ref<Kui::Node>& child : in.Children()) {
            if (child.As<Kui::Button>()) buttons.push_back(child);
            if (const auto component = child.As<Kui::Component>()) Collect(*component, buttons);
        }
    }
    // Where the buttons of a window lead that a finger can reach.
    std::set<std::string> DoorsOf(UITag tag) {
        std::set<std::string> doors;
        const auto open = [&] {
            if (!IsOnTop(tag)) UIManager::Instance().OpenUI(tag);
            Until([&] { return IsOnTop(tag); });
            std::vector<Kui::Ref<Kui::Node>> buttons;
            Collect(*UIManager::Instance().GetUI(tag)->View(), buttons);
            return buttons;
        };
        for (std::size_t i = 0; i < open().size(); ++i) {
            const auto button = open()[i];
            if (!player->WhatIsInTheWay(button).empty()) continue;
            player->Tap(button);
            const auto top = UIManager::Instance().GetTopUIBaseWnd();
            if (top && top->Info->Tag != tag) doors.insert(top->Info->TagName);
            if (dynamic_cast<const StandInWnd*>(top.Get())) standIns.insert(top->Info->TagName);
            UIManager::Instance().CloseAll(true);
            // A tap may have opened something inside of it.
            if (tag != UITag::HUD) UIManager::Instance().UnCacheUI(tag, false);
        }
        UIManager::Instance().CloseAll(true);
        return doors;
    }

    std::set<std::string> standIns;
};

TEST_F(OffersTest, NothingLeadsToAWindowThatNobodyHasWritten) {
    LogIn("Ann");
    // The tutorial leads there, and does not come back once it has.
    Until([&] {
        return player->WhatIsInTheWay(player->Find("btn_battle")).find("guide_ring") != std::string::npos;
    });
    TapTo("btn_battle", UITag::RaceMode);
    UIManager::Instance().CloseAll(true);
    const std::set<std::string> hub = DoorsOf(UITag::HUD);
    EXPECT_TRUE(hub.contains("RaceMode") && hub.contains("Setting"));
    EXPECT_TRUE(DoorsOf(UITag::RaceMode).contains("SearchRoom"));
    EXPECT_EQ(standIns, std::set<std::string>());
    UIManager::Instance().OpenUI(UITag::PrixztcRegister);
    EXPECT_TRUE(IsOnTop(UITag::HUD));
}

}  // namespace
}  // namespace Quen
