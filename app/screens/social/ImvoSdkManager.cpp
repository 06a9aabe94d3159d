#include "app/screens/social/ImvoSdkManager.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/startup/MPQVersion.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "gate/client/GateClientManager.h"
#include "protocol/messages/ChatChannels.h"
#include "tables/sheets/UnkindWordList.h"

namespace Quen {

using Engine::Application;
using Kavra::Client::EventConstants;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::Messaging::ChatClient;
using Varnis::Messaging::ChatType;

namespace {

// The chat server runs beside the game server.
std::optional<ChatClient::Door> DoorOfTheGameServer() {
    const Ref<GameGlobal::KavraClient>& client = GameGlobal::Client();
    if (client == nullptr || !client->GameSession().IsConnected()) return {};
    return ChatClient::Door{client->GameHost(), client->GameSession().ConnectPort(),
                            client->SessionToken().Str()};
}

bool IsEarlier(const Ref<ImChatMessage>& a, const Ref<ImChatMessage>& b) {
    return a->SendTime < b->SendTime;
}

bool IsSame(const ImChatMessage& a, const ImChatMessage& b) {
    return a.SenderId == b.SenderId && a.SendTime == b.SendTime && a.Text == b.Text;
}

}  // namespace

void ImvoSdkManager::Init() {
    upstairs_.Set(this);
    client_.Register<&ImvoSdkManager::OnRoleInfoChange>(ClientEvents::Role, this);
}

ImvoSdkManager::~ImvoSdkManager() {
    upstairs_.Set(static_cast<IMessages*>(nullptr));
}

void ImvoSdkManager::InitSdk() {
    const std::filesystem::path data = Application::Current().PersistentDataPath();
    sdk_ = std::make_unique<ChatClient>(ChatClient::Settings{.Entrance = DoorOfTheGameServer,
                                                             .Folder = data.empty() ? data : data / "chat",
                                                             .AppKey = MPQVersion::Setting("appKey"),
                                                             .AppSecret = MPQVersion::Setting("appSecret")});
    sdk_->OnMessage = [this](const Ref<ChatMessage>& message) { OnReceiveMessage(*message); };
    update_ = Application::Current().Loop().On(Engine::Phase::Update, [this] { Update(); });
}

// ---- Who is there

void ImvoSdkManager::Login(const std::string& uuid) {
    if (sdk_ == nullptr || sdk_->IsLoggedIn()) return;
    unkindWords_ = Kavra::Data::LoadUnkindWords(Gate::Client::GateClientConfig::LanguageRootDir);
    sdk_->Login(uuid, [this](const std::string& error) {
        if (!error.empty()) return Log().Error("登录失败, errorcode: " + error);
        JoinChannel(GetLobbyChannelId());
        CheckOrEnterClubChannel();
    });
    sdk_->FindLocalHistory(uuid, [this](const std::string&, const ChatClient::Messages& withFriends) {
        for (const auto& message : withFriends) Keep(Show(*message));
    });
}

// May run when the client has ended already.
void ImvoSdkManager::Logout() {
    if (sdk_ != nullptr) sdk_->Logout();
    clubChannel_.clear();
    messages_.clear();
    private_.clear();
    changes_.clear();
}

std::string ImvoSdkManager::GetLobbyChannelId() {
    const Ref<GameGlobal::KavraClient>& client = GameGlobal::Client();
    if (client == nullptr || client->LastServerInfo() == nullptr) return {};
    return Kavra::Data::ChatChannels::OfLobby(client->LastServerInfo()->id.View());
}

std::string ImvoSdkManager::GetClubChannelId() {
    const auto role = GameGlobal::Client() != nullptr ? GameGlobal::CharacterModule()->RoleInfo : nullptr;
    return role == nullptr || role->club_uuid.IsNullOrEmpty()
               ? ""
               : Kavra::Data::ChatChannels::OfClub(role->club_uuid.View());
}

void ImvoSdkManager::CheckOrEnterClubChannel() {
    const std::string channel = GetClubChannelId();
    if (sdk_ == nullptr || !sdk_->IsLoggedIn()) return;
    if (channel == clubChannel_ && (channel.empty() || sdk_->IsIn(channel))) return;
    if (!clubChannel_.empty()) sdk_->Leave(clubChannel_);
    clubChannel_ = channel;
    if (!channel.empty()) JoinChannel(channel);
}

void ImvoSdkManager::JoinChannel(const std::string& channel) {
    sdk_->Join(channel, [this, channel](const std::string& error) {
        if (!error.empty()) return Log().Error("加入频道失败" + channel + ", errorcode: " + error);
        sdk_->FindLocalHistory(channel, [this, channel](const std::string&, const ChatClient::Messages& all) {
            for (const auto& message : all) Add(messages_, channel, Show(*message));
            changes_[channel] = nullptr;
        });
        LoadServerHistory(channel);
    });
}

// ---- Messages

Varnis::Task<bool> ImvoSdkManager::SendTextMessage(const std::string& receiver, const std::string& text,
                                                   ImChatType type) {
    if (sdk_ == nullptr) return Varnis::Task<bool>::FromResult(false);
    const Varnis::TaskCompletionSource<bool> sent;
    sdk_->Send(static_cast<ChatType>(type), receiver, text,
               [this, sent](const std::string& error, const Ref<ChatMessage>& message) {
                   const bool isLost = error == ChatClient::Lost;
                   if (isLost) FloatingTipsManager::Instance().Fire("tip_offline");
                   if (error.empty())
                       OnReceiveMessage(*message);
                   else
                       Log().Error("发送消息失败, errorcode: " + error);
                   sent.SetResult(!isLost);
               });
    return sent.GetTask();
}

Ref<ImChatMessage> ImvoSdkManager::Show(const ChatMessage& message) const {
    auto shown = MakeRef<ImChatMessage>();
    shown->SenderId = message.Sender.Str();
    shown->ReceiverId = message.Receiver.Str();
    shown->ChatType = static_cast<ImChatType>(message.Type);
    shown->SendTime = message.Time;
    shown->Text = unkindWords_.Mask(message.Content);
    shown->Extra = message.Extra.Str();
    return shown;
}

void ImvoSdkManager::OnReceiveMessage(const ChatMessage& message) {
    const Ref<ImChatMessage> shown = Show(message);
    // Private messages must not get into the logs of players.
    if (Application::Current().IsDebugBuild())
        Log().InfoFormat("频道：{0},消息类型：{1},消息内容：{2},发送者：{3},额外信息：{4}", shown->ReceiverId,
                         message.Type, shown->Text, shown->SenderId, shown->Extra);
    Keep(shown);
    const auto [change, isFirst] = changes_.try_emplace(shown->ReceiverId, shown);
    if (!isFirst) change->second = nullptr;
}

void ImvoSdkManager::Keep(const Ref<ImChatMessage>& message) {
    Add(messages_, message->ReceiverId, message);
    if (message->ChatType != ImChatType::Private) return;
    Add(private_, message->SenderId, message);
    Add(private_, message->ReceiverId, message);
}

std::set<std::string> ImvoSdkManager::UnreadSenders() const {
    std::set<std::string> senders;
    if (sdk_ != nullptr)
        for (const auto& message : sdk_->Unread()) senders.insert(message->Sender.Str());
    return senders;
}

void ImvoSdkManager::MarkRead(const std::string& sender) {
    if (sdk_ != nullptr && sdk_->MarkRead(sender)) changes_[sender] = nullptr;
}

void ImvoSdkManager::Update() {
    constexpr double kPause = 0.25;
    sdk_->Update();
    const double now = Application::Current().Loop().RealSeconds();
    if (changes_.empty() || now < nextTelling_) return;
    nextTelling_ = now + kPause;
    for (const auto& [channel, message] : std::exchange(changes_, {}))
        GameGlobal::Fire(EventConstants::OnChatChange, MakeRef<ChatEventArgs>(channel, message));
}

void ImvoSdkManager::Add(Lists& lists, const std::string& id, const Ref<ImChatMessage>& message) {
    Messages& list = lists[id];
    if (list.size() == MostMessages) list.pop_front();
    list.push_back(message);
}

const ImvoSdkManager::Messages* ImvoSdkManager::Find(const Lists& lists, const std::string& id) {
    const auto found = lists.find(id);
    return found != lists.end() ? &found->second : nullptr;
}

std::vector<Ref<ImChatMessage>> ImvoSdkManager::GetAllMessageList() {
    constexpr std::ptrdiff_t kMost = 50;
    std::vector<Ref<ImChatMessage>> all;
    for (const auto& [receiver, list] : messages_) {
        const auto middle = static_cast<std::ptrdiff_t>(all.size());
        all.insert(all.end(), list.end() - std::min(std::ssize(list), kMost), list.end());
        std::inplace_merge(all.begin(), all.begin() + middle, all.end(), IsEarlier);
    }
    return all;
}

void ImvoSdkManager::LoadServerHistory(const std::string& channel) {
    sdk_->FindHistory(channel, [this, channel](const std::string& error, const ChatClient::Messages& all) {
        if (!error.empty()) return Log().Error("获取Server历史消息失败, errorcode: " + error);
        // The server has the newest messages, in their order. Whatever else is in the list is older. A
        // message that is there already stays the same object, by which windows know it.
        Messages& list = messages_[channel];
        Messages newest;
        for (const auto& message : all) {
            const Ref<ImChatMessage> shown = Show(*message);
            const auto present =
                std::ranges::find_if(list, [&](const auto& one) { return IsSame(*one, *shown); });
            newest.push_back(present != list.end() ? *present : shown);
            if (present != list.end()) list.erase(present);
        }
        list.insert(list.end(), newest.begin(), newest.end());
        if (list.size() > MostMessages)
            list.erase(list.begin(), list.end() - static_cast<std::ptrdiff_t>(MostMessages));
        changes_[channel] = nullptr;
    });
}

}  // namespace Quen
