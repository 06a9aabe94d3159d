#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/screens/social/MessageList.h"
#include "app/ui/RoleInfoArg.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/ChatModule.h"
#include "client/modules/FriendModule.h"
#include "framework/core/util/TextUtils.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextInput.h"
#include "protocol/messages/ChatChannels.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Client::Modules::FriendModule;
using Kavra::Data::Info::FriendInfo;
using Kavra::Data::Info::PlayerState;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The chat: messages to everybody, to the player's club, and to single friends.
class ChatWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        const auto show = [this](const ImChatMessage& message, Kui::Component& row) {
            ShowMessage(message, row);
        };
        channels_.Begin(Part<Kui::List>("chat_list"), show);
        private_.Begin(Part<Kui::List>("chat_list2"), show);
        friends_.Begin(
            Part<Kui::List>("friend_list"),
            [this](const Friend& one, Kui::Component& row) { ShowFriend(*one, row); },
            [this] { ChooseFriend(); });
        phrases_.Begin(
            Part<Kui::List>("drop_list/list"),
            [](const std::string& phrase, Kui::Component& row) { row.Child("title")->SetText(phrase); },
            [this] { SayPhrase(); });
        phrases_.Fill({Lang("快捷聊天1"), Lang("快捷聊天2"), Lang("快捷聊天3")});

        View()->Controller("channel")->OnChange().Add([this] { ChangeChannel(); });
        const auto send = [this] {
            Begin(Send());
            Kui::Root::Current().SetFocus(Input());
        };
        OnTap("btn_send_chat", send);
        Input()->SetKeepsUnfinished(true);
        Input()->On(Kui::TextInput::Entered).Add(send);
        OnTap("btn_to_bottom", [this] { ShowMessages(true); });
        OnTap("btn_short", [this] { SetPage("showShort", "shown"); });
        OnTap("short_veil", [this] { SetPage("showShort", "hidden"); });
        OnTap("fullscreen_bg_close", [this] { Close(); });
        OnEvent(EventConstants::OnChatChange, [this](const auto&) { ShowMessages(); });
        OnEvent(EventConstants::OnUpdateFriend, [this] { return LearnFriends(); });
        // The player may have joined or left a club. What he was writing to the last one is for nobody else.
        OnEvent(ClientEvents::Role, [this](const auto&) {
            if (Shown() == Club) FollowClub();
        });
        CallMeInFrames();
    }
    Task<> Refresh() override {
        FollowClub();
        return LearnFriends();
    }
    void OnHide() override {
        SetPage("showShort", "hidden");
        channels_.Forget();
        private_.Forget();
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        SetPage("below", (Shown() == Friends ? private_ : channels_).HasMoreBelow());
    }

private:
    using Friend = Ref<FriendInfo>;
    enum Channel : int { World, Club, Friends };

    Channel Shown() const { return static_cast<Channel>(View()->Controller("channel")->Selected()); }
    Kui::Ref<Kui::TextInput> Input() const { return Part<Kui::TextInput>("chat_text"); }

    // ---- Channels

    void ChangeChannel() {
        if (Shown() == Club && ImvoSdkManager::GetClubChannelId().empty()) {
            FloatingTipsManager::Instance().Fire("没有参加俱乐部,无法使用俱乐部聊天");
            return SetPage("channel", World);
        }
        ShowTitle();
        ShowMessages();
    }
    void ShowTitle() {
        constexpr std::array kTitles = {"世界", "俱乐部", "好友"};
        const Friend* const chosen = friends_.Chosen();
        const auto title = Part<Kui::TextField>("txt_channel_tittle");
        if (Shown() == Friends && chosen != nullptr)
            PlayerNames::Show(*title, (*chosen)->RoleSnap->name, 0);
        else
            title->SetText(Lang(kTitles.at(Shown())));
    }
    void FollowClub() {
        if (Shown() == Club && ImvoSdkManager::GetClubChannelId().empty()) Input()->SetText("");
        ChangeChannel();
    }

    // ---- Messages

    void ShowMessages(bool goesToEnd = false) {
        ImvoSdkManager& chat = ImvoSdkManager::Instance();
        const std::string with = Receiver();
        if (Shown() == Friends) {
            private_.Show(with, chat.GetPrivateMessages(with), goesToEnd);
            chat.MarkRead(with);
        } else {
            channels_.Show(with, chat.GetMessageList(with), goesToEnd);
        }
        SetPage("empty", Shown() == Friends ? friends_.Data().empty() : channels_.IsEmpty());
        Part<Kui::Component>("btn_friends")->Controller("dot")->Select(chat.HasUnread());
        friends_.ShowAgain();
    }
    void ShowMessage(const ImChatMessage& message, Kui::Component& row) {
        constexpr float kEdge = 156, kPadding = 28, kLeastHeight = 182, kAround = 115;
        const PlayerNames::Sender sender = PlayerNames::SenderOf(message);
        const bool isOwn = Utilities::IsSelf(sender.Uuid);
        row.Controller("self")->Select(isOwn);
        PlayerNames::Show(*row.Child<Kui::TextField>(isOwn ? "name_text1" : "name_text"), sender.Name,
                          sender.nameColorId);
        const auto text = row.Child<Kui::TextField>(isOwn ? "content_text1" : "content_text");
        text->SetText(message.Text);

        // The bubble is as large as its text, and stands beside the portrait.
        const auto bubble = row.Child(isOwn ? "own_words" : "words");
        const float width = text->TextSize().X + 2 * kPadding;
        bubble->SetSize({width, text->Size().Y + 2 * (text->Position().Y - bubble->Position().Y)});
        const auto head = row.Child<CharacterHeader>("head");
        const float right = row.Size().X;
        if (isOwn) {
            bubble->SetPosition({right - kEdge - width, bubble->Position().Y});
            text->SetPosition({right - kEdge - width + kPadding, text->Position().Y});
        }
        constexpr float kMargin = 12;
        head->SetPosition({isOwn ? right - kMargin - head->Size().X : kMargin, head->Position().Y});
        ShowFace(head, sender, message.SenderId);
        row.SetSize({right, std::max(kLeastHeight, text->Size().Y + kAround)});
    }
    // Shows a portrait. A tap opens the profile of that player.
    template <class Role>
    void ShowFace(const Kui::Ref<CharacterHeader>& head, const Role& role, const std::string& uuid) {
        head->ShowFace(role);
        OnTap(head, [this, uuid] {
            const auto whose = Varnis::MakeRef<RoleInfoArg>();
            whose->uuid = uuid;
            LeaveTo(UITag::RoleInfo, whose);
        });
    }

    // ---- Friends

    Task<> LearnFriends() {
        const auto list = co_await Here(GameGlobal::Client()->FriendModule->GetFriendList(false));
        const std::vector<Friend> friends =
            list ? FriendModule::GetSortedList(list)->ToArray() : std::vector<Friend>();
        if (list) ForgetStrangers(friends);
        // If the chosen player is no friend any more, nobody is chosen, so that a text meant for one cannot
        // go to another.
        const int chosen = RowOf(friends, [this](const Friend& one) { return one->RoleId == friend_; });
        friends_.Fill(friends, friend_.empty() ? 0 : chosen);
        ChooseFriend();
    }
    // Marks messages of former friends as read, since the player can no longer open them.
    static void ForgetStrangers(const std::vector<Friend>& friends) {
        ImvoSdkManager& chat = ImvoSdkManager::Instance();
        for (const std::string& sender : chat.UnreadSenders())
            if (RowOf(friends, [&](const Friend& one) { return one->RoleId == sender; }) < 0)
                chat.MarkRead(sender);
    }
    void ChooseFriend() {
        if (const Friend* const chosen = friends_.Chosen()) friend_ = (*chosen)->RoleId.Str();
        if (Shown() != Friends) return;
        ShowTitle();
        ShowMessages();
    }
    void ShowFriend(const FriendInfo& one, Kui::Component& row) {
        PlayerNames::Show(*row.Child<Kui::TextField>("txt_name"), one.RoleSnap->name,
                          one.QuenRoleInfo->nameColorId);
        row.Controller("state")->Select(one.State == PlayerState::Offline);
        row.Controller("dot")->Select(ImvoSdkManager::Instance().UnreadSenders().contains(one.RoleId.Str()));
        ShowFace(row.Child<CharacterHeader>("head"), *one.QuenRoleInfo, one.RoleId.Str());
    }

    // ---- What he writes

    // The channel or player that gets the next message; empty for none.
    std::string Receiver() const {
        const Friend* const chosen = friends_.Chosen();
        return Shown() == World  ? ImvoSdkManager::Instance().GetLobbyChannelId()
               : Shown() == Club ? ImvoSdkManager::GetClubChannelId()
               : chosen          ? (*chosen)->RoleId.Str()
                                 : "";
    }
    Task<> Send() {
        const std::string text(Varnis::CUtils::Trim(Input()->Text()));
        const std::string receiver = Receiver();
        const bool isCommand = Kavra::Data::ChatChannels::IsCommand(text);
        if (receiver.empty() && !isCommand && !text.empty()) co_return;
        Input()->Clear();
        if (text.empty()) co_return FloatingTipsManager::Instance().Fire("请输入聊天内容");
        const std::string unfinished = Input()->Text();
        if (isCommand) co_return Begin(GameGlobal::Client()->ChatModule->SendChat(text));
        const bool hasArrived = co_await Here(ImvoSdkManager::Instance().SendTextMessage(
            receiver, text, Shown() == Friends ? ImChatType::Private : ImChatType::Room));
        // Puts the text back, unless the player is writing something else already.
        if (!hasArrived && Input()->Text() == unfinished) Input()->SetText(text + unfinished);
    }
    void SayPhrase() {
        Input()->SetText(*phrases_.Chosen());
        Begin(Send());
        SetPage("showShort", "hidden");
        phrases_.List()->Select(-1);
    }

    MessageList channels_;
    MessageList private_;
    Rows<Friend> friends_;
    std::string friend_;  // role id of the friend who was chosen last
    Rows<std::string> phrases_;
};

}  // namespace

Ref<UIBaseWnd> MakeChatWnd() {
    return Varnis::MakeRef<ChatWnd>();
}

}  // namespace Quen
