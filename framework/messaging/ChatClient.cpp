/*
 * Keeps a player connected to a chat hub and passes messages, requests and histories between the
 * game and the wire. Update drives it all: it lets the wire deliver, connects when an attempt is
 * due, runs the callbacks waiting in answers_ and saves the histories. An entry goes from Connect
 * to OnAnswerAtTheDoor, which sets isIn_ and asks again for the channels in channels_. Requests go
 * through Ask, which drops answers once login_ has changed. Room messages are recorded as they
 * arrive, private ones when they are marked read.
 */
#include "framework/messaging/ChatClient.h"

#include <algorithm>
#include <array>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <utility>

#include "framework/core/util/Clock.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/OneLine.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/ChatCodec.h"

namespace Varnis::Messaging {

using Varnis::WireClient::WireException;

namespace {

constexpr std::int32_t kTimeoutMS = 15'000;
constexpr std::int64_t kFirstPauseMS = 500;
constexpr std::int64_t kLongestPauseMS = 8'000;
// As long as nothing tells that there is a hub at all.
constexpr std::int64_t kLongestPauseBeforeMS = 300'000;
// The pause between two savings. Writing is slow where many clients write to one disk.
constexpr std::int64_t kSavePauseMS = 1'000;
constexpr std::int64_t kFullDiskPauseMS = 30'000;

std::string Sign(const std::string& token, const std::string& secret) {
    if (secret.empty()) return {};
    std::array<std::uint8_t, EVP_MAX_MD_SIZE> digest;
    unsigned length = 0;
    // The token is the message and the secret is the key. SHA-256 fills 32 bytes of the digest,
    // and only these become hex.
    HMAC(EVP_sha256(), secret.data(), static_cast<int>(secret.size()), BytesOf(token).data(), token.size(),
         digest.data(), &length);
    return CUtils::BinToHex(std::span(digest).first(length));
}

}  // namespace

ChatClient::ChatClient(Settings settings)
    : settings_(std::move(settings)), wire_(MakeRef<ChatCodec>(), "Chat") {
    wire_.SetIsSaveResponse(false);
    wire_.Listen<ChatMessage>([this](const Ref<ChatMessage>& message) { Take(message); });
    wire_.NetError.Add(
        [log = wire_.Log()](const std::exception_ptr& error) { log->Error("The chat failed", error); });
    // Only a break after a successful entry sets the time here; OnAnswerAtTheDoor sets it for a
    // failed one. Logout clears isIn_ before it disconnects, so it schedules nothing.
    wire_.OnDisconnected.Add([this](auto&&...) {
        if (std::exchange(isIn_, false)) nextAttemptMS_ = CUtils::TickTimeMS() + kFirstPauseMS;
    });
}

// ---- The connection

void ChatClient::Login(std::string user, Done done) {
    Logout();
    user_ = std::move(user);
    entered_ = std::move(done);
    // Needs user_ to be set, because the file name depends on it. The connection itself starts in
    // a later Update.
    OpenHistory(user_);
}

void ChatClient::Logout() {
    // Answers under way carry the old number and are ignored from here on.
    ++login_;
    user_.clear();
    entered_ = nullptr;
    isIn_ = false;
    isConnecting_ = false;
    nextAttemptMS_ = 0;
    pauseMS_ = kFirstPauseMS;
    lastNumber_ = 0;
    unread_.clear();
    answers_.clear();
    channels_.clear();
    // Each history waits for its running write and then writes its last lines, so this can take a
    // moment.
    histories_.clear();
    wire_.Disconnect();
}

void ChatClient::Update() {
    wire_.Update();
    if (IsLoggedIn() && !isIn_ && !isConnecting_ && CUtils::TickTimeMS() >= nextAttemptMS_) Connect();
    GiveAnswers();
    if (CUtils::TickTimeMS() >= nextSaveMS_) SaveHistories();
}

void ChatClient::Connect() {
    const std::optional<Door> door = settings_.Entrance();
    // nextAttemptMS_ stays as it is, so the next Update asks for the entrance again.
    if (!door) return;
    auto request = MakeRef<EnterRequest>();
    request->User = user_;
    request->Token = door->Token;
    request->AppKey = settings_.AppKey;
    request->Signature = Sign(door->Token, settings_.AppSecret);
    isConnecting_ = true;
    wire_.TryConnect(
        door->Host, door->Port, kTimeoutMS, request,
        [this, login = login_, token = door->Token](const WireException* error, const Ref<Object>& answer) {
            if (login == login_) OnAnswerAtTheDoor(token, error, answer);
        });
}

void ChatClient::OnAnswerAtTheDoor(const std::string& token, const WireException* error,
                                   const Ref<Object>& answer) {
    isConnecting_ = false;
    const Ref<EnterResponse> response = answer.As<EnterResponse>();
    if (error == nullptr && response != nullptr && response->IsSuccess()) {
        isIn_ = true;
        pauseMS_ = kFirstPauseMS;
        // isIn_ must be set by now, or Ask would answer each of these with Lost.
        for (const auto& [channel, joined] : channels_) AskToJoin(channel);
        if (const Done entered = std::exchange(entered_, nullptr)) entered({});
        return;
    }
    wire_.Disconnect();
    nextAttemptMS_ = CUtils::TickTimeMS() + pauseMS_;
    const bool isHub = response != nullptr || entered_ == nullptr;
    // Without a sign of a hub the pauses go 500, 1000, 2000 ms and so on, up to 300 s. With one, 8
    // s is the limit, and a longer pause shrinks to that at once.
    pauseMS_ = std::min(2 * pauseMS_, isHub ? kLongestPauseMS : kLongestPauseBeforeMS);
    // A refusal that may pass is not reported: the token may have expired on its way, and a player who was in
    // before comes back as soon as the game allows it.
    const std::optional<Door> door = settings_.Entrance();
    const bool isEarly = response != nullptr && response->s2c_code == EnterResponse::CODE_NOT_IN_GAME;
    // Entrance may by now give a different token, in which case the next attempt uses that one.
    if (error != nullptr || isEarly || entered_ == nullptr || !door || door->Token != token) return;
    const Done refused = std::exchange(entered_, nullptr);
    // Logging out first lets the callback log in again. entered_ was taken out before, as Logout
    // clears it.
    Logout();
    refused(response != nullptr ? response->ToString() : "This is no hub.");
}

template <class RSP>
void ChatClient::Ask(const Ref<Object>& request,
                     std::function<void(const std::string& error, const Ref<RSP>& answer)> done) {
    if (!isIn_) {
        // Queued rather than called here, so the callback does not run inside the caller's own
        // call.
        answers_.push_back([done] { done(Lost, nullptr); });
        return;
    }
    wire_.Request<RSP>(request,
                       [this, login = login_, done](const WireException* error, const Ref<RSP>& answer) {
                           // Callbacks queued earlier come first. One of them may log out, so
                           // login_ is compared only afterwards.
                           GiveAnswers();
                           if (login != login_) return;
                           if (error != nullptr)
                               done(Lost, nullptr);
                           else if (answer == nullptr || !answer->IsSuccess())
                               done(answer != nullptr ? answer->ToString() : "There is no answer.", nullptr);
                           else
                               done({}, answer);
                       });
}

void ChatClient::GiveAnswers() {
    while (!answers_.empty()) {
        // Taken out of the queue before the call, because the callback may add others or clear the
        // queue by logging out. Those it adds run in this same loop.
        const std::function<void()> answer = std::move(answers_.front());
        answers_.pop_front();
        try {
            answer();
        } catch (const std::exception& error) {
            wire_.Log()->Error("The chat failed", error);
        }
    }
}

// ---- Channels

void ChatClient::Join(const std::string& channel, Done joined) {
    if (!IsLoggedIn()) {
        answers_.push_back([joined] { joined(Lost); });
        return;
    }
    // While the player is not in the hub this entry is enough: OnAnswerAtTheDoor asks for the
    // channels listed here.
    channels_[channel] = std::move(joined);
    OpenHistory(channel);
    if (isIn_) AskToJoin(channel);
}

void ChatClient::AskToJoin(const std::string& channel) {
    auto request = MakeRef<JoinRequest>();
    request->Channel = channel;
    Ask<JoinResponse>(request, [this, channel](const std::string& error, const Ref<JoinResponse>&) {
        const auto wanted = channels_.find(channel);
        // If the connection was lost meanwhile, the next one asks again.
        if (wanted == channels_.end() || !wire_.IsConnected()) return;
        // A copy, since the entry may be erased by the next line or by the callback itself.
        const Done joined = wanted->second;
        if (!error.empty()) channels_.erase(wanted);
        joined(error);
    });
}

void ChatClient::Leave(const std::string& channel) {
    if (channels_.erase(channel) == 0 || !isIn_) return;
    auto notify = MakeRef<LeaveNotify>();
    notify->Channel = channel;
    wire_.Notify(notify);
}

// ---- Messages

void ChatClient::Send(ChatType type, const std::string& receiver, const std::string& text, Sent done) {
    auto request = MakeRef<SendRequest>();
    request->Type = type;
    request->Receiver = receiver;
    request->Content = OneLine(text, ChatMessage::LongestContent);
    Ask<SendResponse>(request, [this, done](const std::string& error, const Ref<SendResponse>& answer) {
        if (!error.empty()) return done(error, nullptr);
        answer->Message->MakePlain();
        // The player's own messages are recorded here, as the hub returned them.
        Remember(*answer->Message);
        done({}, answer->Message);
    });
}

void ChatClient::Take(const Ref<ChatMessage>& message) {
    GiveAnswers();
    if (!isIn_) return;
    message->MakePlain();
    if (message->Type == ChatType::Private) {
        if (message->Receiver != user_ || !TakePrivate(message)) return;
    } else if (channels_.contains(message->Receiver.Str())) {
        Remember(*message);
    } else {
        return;
    }
    if (OnMessage) OnMessage(message);
}

bool ChatClient::TakePrivate(const Ref<ChatMessage>& message) {
    const auto history = histories_.find(user_);
    const bool wasRead = history != histories_.end() && history->second->HadBefore(*message);
    // lastNumber_ covers repeats within one login. It starts at 0 with each login, where the local
    // history has to tell what was read before.
    if (message->Number > lastNumber_ && !wasRead) {
        lastNumber_ = message->Number;
        unread_.push_back(message);
        return true;
    }
    // After a break and after a login, the hub sends all unread messages again. If this one was read
    // meanwhile, the hub has missed that.
    const auto isSame = [&](const Ref<ChatMessage>& one) { return one->Number == message->Number; };
    // If 6 and 7 come again and only 6 is still unread, nothing happens for 6, and the hub is told
    // about 7.
    if (std::ranges::none_of(unread_, isSame)) TellRead(*message);
    return false;
}

bool ChatClient::MarkRead(const std::string& sender) {
    Ref<ChatMessage> last;
    std::erase_if(unread_, [&](const Ref<ChatMessage>& message) {
        if (message->Sender != sender) return false;
        Remember(*message);
        last = message;
        return true;
    });
    // unread_ is in rising order of Number, so this is the sender's highest one. Without a
    // connection, the hub hears of it when it sends the message again, through TakePrivate.
    if (last != nullptr && isIn_) TellRead(*last);
    return last != nullptr;
}

void ChatClient::TellRead(const ChatMessage& last) {
    auto read = MakeRef<ReadNotify>();
    read->Number = last.Number;
    read->Sender = last.Sender;
    wire_.Notify(read);
}

// ---- Histories

void ChatClient::OpenHistory(const std::string& channel) {
    if (settings_.Folder.empty() || histories_.contains(channel)) return;
    // A hash, so that names from outside cannot point to another folder.
    const std::string name = CMD5::CalculateMD5(user_ + "\n" + channel);
    // Both names are in the hash, so two players on one machine have separate files for the same
    // channel.
    histories_[channel] = std::make_unique<ChannelHistory>(settings_.Folder / name, channel);
}

void ChatClient::Remember(const ChatMessage& message) {
    // The private chats of the player share one history, under his own id.
    const auto history = histories_.find(message.Type == ChatType::Private ? user_ : message.Receiver.Str());
    if (history != histories_.end()) history->second->Add(message);
}

void ChatClient::SaveHistories() {
    std::int64_t pause = kSavePauseMS;
    for (const auto& [channel, history] : histories_) {
        try {
            history->Save();
        } catch (const std::exception& error) {
            wire_.Log()->Error("What is said cannot be kept yet", error);
            // One failure delays the next saving of all histories, but the loop still goes on to
            // the others.
            pause = kFullDiskPauseMS;
        }
    }
    nextSaveMS_ = CUtils::TickTimeMS() + pause;
}

void ChatClient::FindLocalHistory(const std::string& channel, Found done) {
    const auto history = histories_.find(channel);
    const Messages messages = history != histories_.end() ? history->second->TakeEarlier() : Messages();
    // Takes the messages now but hands them over later. Take runs the queue first, hence before it
    // passes on a newer message.
    answers_.push_back([done, messages] { done({}, messages); });
}

void ChatClient::FindHistory(const std::string& channel, Found done) {
    auto request = MakeRef<HistoryRequest>();
    request->Channel = channel;
    Ask<HistoryResponse>(request, [done](const std::string& error, const Ref<HistoryResponse>& answer) {
        if (!error.empty()) return done(error, {});
        Messages messages;
        for (const Ref<ChatMessage>& message : *answer->Messages) {
            message->MakePlain();
            messages.push_back(message);
        }
        done({}, messages);
    });
}

}  // namespace Varnis::Messaging
