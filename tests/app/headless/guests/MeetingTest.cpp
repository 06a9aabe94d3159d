#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameTeamModule.h"
#include "framework/uikit/lists/List.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

constexpr const char* kHello = "Who runs with me?";
constexpr const char* kSecret = "Only you can read this";

int MembersOfTeam() {
    const auto team = GameGlobal::Client()->GameTeamModule->GameTeam();
    return team ? team->GameTeamMembers->Count() : 0;
}
bool IsInRoom() {
    return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && MembersOfTeam() == 2;
}

// A player who reaches everything by taps.
class Guest {
public:
    explicit Guest(ClientProcess& process) : finger_(process), process_(process) {
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // which opens all modes
    }

    void Tap(const std::string& path) { finger_.Tap(path); }
    void Send(const std::string& text, const char* from, const char* button) {
        process_.Until([&] { return finger_.CanTap(button); });
        finger_.Write(from, text);
        Tap(button);
    }
    // Says it again as long as the chat is still on its way to its server.
    void Say(const char* list, const std::string& words) {
        while (!Shows(list, words)) {
            Send(words, "chat_text", "btn_send_chat");
            for (int i = 0; i < 100 && !Shows(list, words); ++i) process_.Pass();
        }
    }
    void AwaitDot(const char* button) {
        process_.Until([&] {
            const auto dot = UIManager::Instance()
                                 .GetUI(UITag::HUD)
                                 ->View()
                                 ->Child<Kui::Component>(button)
                                 ->TryChild("red_dot");
            return dot && dot->IsVisible();
        });
    }
    void Read(const char* list, const std::string& words) {
        process_.Until([&] { return Shows(list, words); });
    }
    // Goes back until the hub is on top.
    void GoHome() {
        process_.Until([&] {
            for (const char* const button :
                 {"btn_close", "backTitleBtn", "backBtn", "BackBtn", "ContentBackBtn"})
                if (!UIManager::Instance().IsOnTop(UITag::HUD)) finger_.TryTap(button);
            return UIManager::Instance().IsOnTop(UITag::HUD);
        });
    }
    void RaceAndComeBack() {
        process_.Until([&] { return process_.Client.IsOver(); });
        process_.Until([&] {
            for (const char* const button :
                 {"fullscreen_bgBackBtn", "accounts/closeBtn", "MainContent/backBtn"})
                if (!IsInRoom()) finger_.TryTap(button);
            return IsInRoom();
        });
    }

private:
    static bool Shows(const char* list, const std::string& words) {
        const auto window = UIManager::Instance().GetUI(UITag::Chat);
        if (!window) return false;
        for (const auto& row : window->View()->Child<Kui::List>(list)->Children())
            for (const char* const text : {"content_text", "content_text1"})
                if (row.As<Kui::Component>()->Child(text)->Text() == words) return true;
        return false;
    }

    Finger finger_;
    ClientProcess& process_;
};

// Waits until both clients have come so far.
void Meet(ClientProcess& process, int step) {
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome >= 2 * step; });
}

void FindEachOther(ClientProcess& process, Guest& guest) {
    if (process.Name == "bob") guest.AwaitDot("btn_social");
    guest.Tap("btn_social");
    if (process.Name == "ann") {
        guest.Tap("leftTab/sortList/1");
        guest.Send("bo", "FriendRecommend/searchInputTxt", "FriendRecommend/searchBtn");
        guest.Tap("FriendRecommend/recommondList/0/addBtn");
    } else {
        guest.Tap("applyLilstBtn");
        guest.Tap("ApplyListCom/playerList/0/acceptBtn");
        guest.Tap("closeDialogBtn");
    }
    guest.GoHome();
}

void Talk(ClientProcess& process, Guest& guest) {
    const bool isFirst = process.Name == "ann";
    guest.Tap("btn_chat");
    // A client that shows its own line hears the others, too.
    guest.Say("chat_list", "I am " + process.Name);
    Meet(process, 1);
    if (isFirst) guest.Say("chat_list", kHello);
    guest.Read("chat_list", kHello);
    guest.Tap("btn_friends");
    guest.Tap("friend_list/0");
    if (!isFirst) guest.Say("chat_list2", kSecret);
    guest.Read("chat_list2", kSecret);
    guest.GoHome();
}

void RaceAsInvited(ClientProcess& process, Guest& guest) {
    if (process.Name == "ann") {
        for (const char* const tap : {"btn_battle", "MatchBtn", "btn_onclick", "Btn_EnterGroup", "inviteBtn",
                                      "friendBtn", "playerList/0/inviteBtn"})
            guest.Tap(tap);
        process.Until([] { return MembersOfTeam() == 2; });
        guest.Tap("RoomInviteAndApply/bg/closeDialogBtn");
        process.Until([] { return GameGlobal::Client()->GameTeamModule->GameTeam()->IsAllReady(); });
        guest.Tap("startMatchBtn");
    } else {
        guest.Tap("acceptBtn");
        guest.Tap("prepareBtn");
    }
    guest.RaceAndComeBack();
}

void PlayAnEvening(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    Guest guest(process);
    if (process.Facts.AtHome > 0) {
        // This is Ann's second client, so to say the next day.
        guest.Tap("btn_chat");
        guest.Read("chat_list", kHello);
        return;
    }
    FindEachOther(process, guest);
    Talk(process, guest);
    Meet(process, 2);
    RaceAsInvited(process, guest);
    Meet(process, 3);

    guest.GoHome();
    if (process.Name == "bob") {
        guest.Tap("btn_social");
        guest.Tap("Friends/friendList/0/delBtn");
        guest.Tap("rightButton");
    }
    guest.GoHome();
    guest.Tap("btn_chat");
    guest.Tap("btn_friends");
    const auto chat = UIManager::Instance().GetUI(UITag::Chat)->View();
    process.Until([&] { return chat->Controller("empty")->SelectedPage() == "yes"; });
    Meet(process, 4);
}

TEST(Meeting, TwoStrangersBecomeFriendsTalkRaceAndPart) {
    Together together;
    // Ann's second client starts when her first one has ended.
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob", "ann"}, PlayAnEvening));
    together.ExpectSameRankings("ann", "bob", 1);
}

}  // namespace
}  // namespace Quen
