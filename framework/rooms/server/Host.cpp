#include "framework/rooms/server/Host.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <stdexcept>

#include "framework/core/log/LoggerFactory.h"

namespace Varnis::Rooms {

using Lockstep::BitStream;

namespace {

// Limits for what one client may send, in bytes. All others in the room receive each command and each
// property.
constexpr std::size_t kLongestCommand = 64;
constexpr int kMostWaitingCommands = 30;
constexpr std::size_t kMostProperties = 64;
constexpr std::size_t kMostPropertyBytes = 1024;
constexpr int kMostWritesInSecond = 20;
// What all others in the room may receive of one player in ten seconds, in bytes with the heads of packets.
// In a race of 32, who begins a round needs 4 KB, and who comes back after a long cut needs 10 KB.
constexpr std::size_t kMostForAll = 24 << 10;
constexpr std::size_t kPacketHead = 60;
// Joining a match counts as so many, since the host answers with all that the match began with.
constexpr std::size_t kJoinForAll = 1 << 10;
// Far more than any client needs. Joining a match counts as kCountOfJoin messages, since it costs the server
// more.
constexpr int kMostMessagesInSecond = 300;
constexpr int kCountOfJoin = 30;
// Clients that have not been in a room yet. All players of a full server may come back at the same moment.
constexpr std::size_t kMostStrangers = 4000;
constexpr std::size_t kLongestName = 256;
// If this process was stopped for longer than this, it could not hear the clients; that time must not count
// as silence.
constexpr std::chrono::seconds kMostAtOnce{1};
// How often all guests are checked. There may be thousands of them.
constexpr std::chrono::milliseconds kBetweenLooks{100};

void Require(bool isTrue, const char* otherwise) {
    if (!isTrue) throw std::runtime_error(otherwise);
}

// Returns false when the others would receive too much of this player. Then his connection ends.
bool CountForAll(Room& room, Guest& guest, std::size_t bytes) {
    std::size_t& sum = room.ForAll[guest.Id];
    sum += kPacketHead + bytes;
    if (sum > kMostForAll) guest.Fault = "makes all others receive too much";
    return guest.Fault.empty();
}

bool FitInRoom(const Properties& properties) {
    std::size_t size = 0;
    for (const auto& [key, value] : properties) size += SizeOf(key, value);
    return properties.size() <= kMostProperties && size <= kMostPropertyBytes;
}
void RequireProperties(const Properties& properties) {
    Require(FitInRoom(properties), "too many properties");
}

void RequireStart(const JoinMatch& join) {
    const Lockstep::StartData& start = join.Start;
    Require(start.Config.size() <= Lockstep::LongestPart, "too long a configuration");
    Require(join.Players <= Lockstep::MaxPlayers && start.PlayerCount >= 0 && start.Frame >= 0 &&
                start.Frame < 1 << 30 && start.TicksPerSecond > 0 &&
                start.TicksPerSecond <= Lockstep::MostTicksPerSecond && start.Snapshot.empty(),
            "a match that cannot be");
}

}  // namespace

Host::Host(HostSettings settings)
    : settings_(std::move(settings)),
      log_(Log::LoggerFactory::GetLogger("RoomServer")),
      strangers_(kMostStrangers) {}

Host::~Host() {
    for (const auto& guest : guests_) {
        guest->IsGone = true;
        if (guest->Room) LeaveRoom(*guest);
    }
}

std::shared_ptr<Guest> Host::Enter(std::unique_ptr<Line> line, const std::string& network) {
    const std::shared_ptr<Guest> guest = guests_.emplace_back(std::make_shared<Guest>(std::move(line), now_));
    if (Guest* const oldest = strangers_.Add(*guest, network)) {
        oldest->Line->Close();
        OnLost(*oldest);
    }
    return guest;
}

void Host::SetTime(std::chrono::nanoseconds now) noexcept {
    now_ += std::min<std::chrono::nanoseconds>(now - std::exchange(clock_, now), kMostAtOnce);
}

void Host::OnLost(Guest& guest) {
    if (std::exchange(guest.IsGone, true)) return;
    strangers_.Remove(guest);
    if (guest.Room) LeaveRoom(guest);
    std::erase_if(guests_, [&](const auto& other) { return other.get() == &guest; });
}

void Host::Sweep() {
    for (std::size_t i = 0; i < guests_.size(); ++i) {
        const std::shared_ptr<Guest> guest = guests_[i];
        if (guest->Fault.empty()) continue;
        log_->Warn("The connection of \"" + guest->Nickname + "\" ends: " + guest->Fault);
        guest->Line->Close();
        OnLost(*guest);
        --i;
    }
}

// ---- What clients say

void Host::OnMessage(Guest& guest, std::span<const std::uint8_t> message) {
    if (guest.IsGone || !guest.Fault.empty()) return;
    guest.LastWord = now_;
    try {
        BitStream stream(message);
        std::uint8_t kind = 0;
        stream.Serialize(kind);
        Require(guest.HasSaidHello != (static_cast<ToServer>(kind) == ToServer::Hello),
                "no greeting, or two");
        CountMessage(guest, static_cast<ToServer>(kind));
        Handle(guest, static_cast<ToServer>(kind), stream);
    } catch (const std::exception& error) {
        guest.Fault = error.what();
    }
    if (!guest.Fault.empty()) Sweep();
}

void Host::CountMessage(Guest& guest, ToServer kind) const {
    if (now_ - guest.SecondBegan >= std::chrono::seconds(1)) {
        guest.SecondBegan = now_;
        guest.MessagesInSecond = guest.WritesInSecond = 0;
    }
    guest.MessagesInSecond += kind == ToServer::JoinMatch ? kCountOfJoin : 1;
    guest.WritesInSecond += kind == ToServer::SetProperty;
    Require(guest.WritesInSecond <= kMostWritesInSecond, "writes too many properties");
    Require(guest.MessagesInSecond <= kMostMessagesInSecond, "says too much");
}

void Host::Handle(Guest& guest, ToServer kind, BitStream& stream) {
    switch (kind) {
        case ToServer::Hello: {
            auto hello = ReadContent<Hello>(stream);
            if (hello.Version != WireVersion) Refuse(guest, RoomError::OtherVersion);
            Require(hello.Version == WireVersion, "another version of the game");
            Require(hello.Nickname.size() <= kLongestName, "too long a name");
            Require(hello.Token.size() <= Lockstep::LongestPart, "too long a token");
            guest.HasSaidHello = true;
            guest.Nickname = std::move(hello.Nickname);
            guest.Token = std::move(hello.Token);
            return guest.Send(ToClient::Welcome, Nothing());
        }
        case ToServer::Alive:
            return guest.Send(ToClient::Alive, Nothing());
        case ToServer::CreateRoom:
        case ToServer::JoinRoom:
            return AskOwner(guest, ReadContent<RoomRequest>(stream), kind == ToServer::CreateRoom);
        case ToServer::LeaveRoom:
            if (!guest.Room) return;
            if (guest.IsInMatch()) guest.Transport->Leave();
            return LeaveRoom(guest);
        case ToServer::SetProperty:
            return SetProperty(guest, ReadContent<PropertyChange>(stream));
        default:
            return HandleMatch(guest, kind, stream);
    }
}

void Host::HandleMatch(Guest& guest, ToServer kind, BitStream& stream) {
    std::uint8_t match = 0;
    stream.Serialize(match);
    if (kind == ToServer::JoinMatch) {
        auto join = ReadContent<JoinMatch>(stream);
        if (const std::string_view why = WhyNotInMatch(guest, join.Start); !why.empty()) {
            guest.Match = match;
            return guest.SendOfMatch(ToClient::MatchClosed, MatchClosed{std::string(why)});
        }
        RequireStart(join);
        if (!CountForAll(*guest.Room, guest, kJoinForAll)) return;
        // The owner knows only one player for each client. So nobody takes the places of others.
        if (settings_.Owner) join.Players = std::min<std::uint8_t>(join.Players, 1);
        guest.Room->Advance(now_);
        guest.Room->JoinMatch(guest, match, std::move(join));
        return List(guest.Room);
    }
    if (kind == ToServer::LeaveMatch) guest.Early.reset();
    // Messages may still be on their way when the match has ended.
    if (!guest.IsInMatch() || match != guest.Match) return;
    Lockstep::Transport& transport = *guest.Transport;
    switch (kind) {
        case ToServer::LeaveMatch:
            transport.Leave();
            guest.Room->LeaveMatch(guest);
            return List(guest.Room);
        case ToServer::PlayerData: {
            auto data = ReadContent<Lockstep::PlayerData>(stream);
            Require(data.Data.size() <= Lockstep::LongestPart && data.Config.size() <= Lockstep::LongestPart,
                    "too long player data");
            if (guest.Owns(data.Player) && guest.Room->Correct(guest, data) &&
                CountForAll(*guest.Room, guest, data.Data.size() + data.Config.size()))
                transport.SendPlayerData(data);
            return;
        }
        case ToServer::Command: {
            const auto command = ReadContent<Lockstep::PlayerCommand>(stream);
            Require(command.Command.size() <= kLongestCommand, "too long a command");
            if (!guest.Owns(command.Player)) return;
            Require(++guest.WaitingCommands[command.Player] <= kMostWaitingCommands, "too many commands");
            if (CountForAll(*guest.Room, guest, command.Command.size())) transport.SendCommand(command);
            return;
        }
        case ToServer::Checksum:
            return;
        default:
            throw std::runtime_error("a message of no known kind");
    }
}

std::string_view Host::WhyNotInMatch(const Guest& guest, const Lockstep::StartData& start) const {
    if (!guest.Room) return "the client is in no room";
    if (settings_.Schema != 0 && start.Schema != settings_.Schema) return Lockstep::OtherProgram;
    if (settings_.Data != 0 && start.Data != settings_.Data) return Lockstep::OtherData;
    return {};
}

void Host::OnDatagram(Guest& guest, std::span<const std::uint8_t> datagram) {
    if (guest.IsGone || !guest.Fault.empty()) return;
    guest.LastWord = now_;
    if (!guest.HasStarted) return;
    try {
        BitStream stream(datagram);
        InputsHead head;
        head.Serialize(stream);
        if (head.Match != guest.Match) return;
        Require(head.Received <= guest.Delivery.Newest(), "has ticks that there are not");
        guest.Delivery.OnAnswer(head.Received, head.Arrivals, now_);
        guest.Room->Advance(now_);
        before_.clear();
        std::int64_t tick = head.First;
        for (int i = 0; i < head.Count; ++i) {
            std::uint8_t step = 0;
            stream.Serialize(step);
            tick += step;
            ReadInputs(stream, inputs_, before_);
            before_ = inputs_;
            if (tick <= guest.Heard) continue;
            Require(
                tick <= guest.Delivery.Newest() + Lockstep::MostSecondsAhead * guest.Room->TicksPerSecond(),
                "inputs that are too far ahead");
            std::uint32_t players = 0;
            for (const Lockstep::PlayerInput& input : inputs_) {
                Require(guest.Owns(input.Player) && !(players >> input.Player & 1),
                        "more than one input for each player and tick");
                players |= 1u << input.Player;
            }
            guest.Heard = static_cast<int>(tick);
            guest.Transport->SendInputs(guest.Heard, inputs_);
        }
        List(guest.Room);
    } catch (const std::exception& error) {
        guest.Fault = error.what();
        Sweep();
    }
}

// ---- Rooms

void Host::AskOwner(Guest& guest, const RoomRequest& request, bool creates) {
    Require(request.Name.size() <= kLongestName, "too long a name");
    RequireProperties(request.Properties);
    if (guest.Room) return Refuse(guest, RoomError::Refused);
    const int number = ++guest.Request;
    if (!settings_.Owner) return Admit(guest, request, creates, Admission{0, request.LooksOn});
    settings_.Owner({request.Name, guest.Nickname, guest.Token},
                    [this, asking = guest.weak_from_this(), number, request,
                     creates](const std::optional<Admission>& admission) {
                        const std::shared_ptr<Guest> known = asking.lock();
                        if (known && !known->IsGone && known->Request == number && !known->Room)
                            Admit(*known, request, creates, admission);
                    });
}

void Host::Admit(Guest& guest, const RoomRequest& request, bool creates,
                 const std::optional<Admission>& admission) {
    if (!admission) {
        log_->Warn("\"" + guest.Nickname + "\" may not enter room " + request.Name);
        return Refuse(guest, RoomError::Refused);
    }
    guest.Id = settings_.Owner ? std::to_string(admission->Id) : guest.Nickname;
    guest.LooksOn = admission->LooksOn || request.LooksOn;
    const auto found = rooms_.find(request.Name);
    if (!creates && found != rooms_.end()) return EnterRoom(guest, found->second);
    if (!creates && (guest.LooksOn || !admission->Opens)) {
        EndWaits(guest);
        guest.WaitsFor = request.Name;
        guest.WaitsUntil = now_ + Patience;
        return;
    }
    if (found != rooms_.end()) return Refuse(guest, RoomError::RoomExists);
    if (guest.LooksOn) return Refuse(guest, RoomError::Refused);
    // With an Owner, the owner decides who enters.
    const int most = settings_.Owner ? std::numeric_limits<int>::max()
                                     : std::clamp<int>(request.MaxPlayers, 1, Lockstep::MaxPlayers);
    const auto room = std::make_shared<Room>(request.Name, most, request.Properties, now_);
    if (settings_.FindReferee)
        room->CallReferee = [this, known = std::weak_ptr(room)] {
            const std::shared_ptr<Room> asking = known.lock();
            settings_.FindReferee(asking->Name, [this, known](std::shared_ptr<Referee> referee) {
                const std::shared_ptr<Room> waiting = known.lock();
                if (!waiting) return;
                waiting->Advance(now_);
                waiting->TakeReferee(std::move(referee));
                List(waiting);
            });
        };
    rooms_.emplace(request.Name, room);
    EnterRoom(guest, room);
    for (const auto& other : guests_)
        if (!other->Room && other->WaitsFor == request.Name && other->WaitsUntil > now_)
            EnterRoom(*other, room);
}

void Host::EnterRoom(Guest& guest, std::shared_ptr<Room> room) {
    guest.WaitsFor.clear();
    // The others hear that he comes, and later that he leaves.
    if (!CountForAll(*room, guest, kPacketHead)) return;
    // A player who comes back before the old connection has ended replaces it.
    for (Guest* const old : std::vector(room->Members)) {
        if (old->Id != guest.Id) continue;
        old->Fault = "the player has come back over another connection";
        LeaveRoom(*old);
    }
    if (!guest.LooksOn && room->PlayerCount() >= room->MaxPlayers) return Refuse(guest, RoomError::RoomFull);
    EndWaits(guest);
    // With an Owner, an id belongs to one player. He leaves his former match for good, and his other
    // connections end. Otherwise he alone could fill the server with matches, or with connections.
    if (settings_.Owner)
        for (const auto& other : guests_) {
            if (other.get() == &guest || other->Id != guest.Id) continue;
            if (other->IsInMatch()) other->Transport->Leave();
            if (other->Fault.empty()) other->Fault = "the player has entered another room";
            if (other->Room) LeaveRoom(*other);
        }
    // If the room was empty for a moment, LeaveRoom has removed it.
    rooms_.emplace(room->Name, room);
    room->Members.push_back(&guest);
    guest.Room = room;
    strangers_.Remove(guest);
    const int players = room->PlayerCount();
    guest.Send(ToClient::EnteredRoom, RoomState{room->Name, players, room->Shared});
    room->Tell(ToClient::PlayerCount, PlayerCount{players}, &guest);
}

void Host::EndWaits(const Guest& guest) {
    if (!settings_.Owner) return;
    for (const auto& other : guests_)
        if (other->Id == guest.Id) other->WaitsUntil = now_;
}

void Host::LeaveRoom(Guest& guest) {
    const std::shared_ptr<Room> room = std::move(guest.Room);
    guest.Room = nullptr;
    room->Advance(now_);
    room->LeaveMatch(guest);
    std::erase(room->Members, &guest);
    if (room->Members.empty() && !room->HasMatch()) {
        rooms_.erase(room->Name);
        return;
    }
    room->Tell(ToClient::PlayerCount, PlayerCount{room->PlayerCount()});
    List(room);
}

void Host::SetProperty(Guest& guest, PropertyChange change) {
    if (!guest.Room || guest.LooksOn) return;
    // Some have left the race, but keep their seats until a referee comes. All others would receive too much.
    if (guest.Room->PlayerCount() > Lockstep::MaxPlayers) return;
    RequireProperties({{change.Key, change.Value}});
    Properties shared = guest.Room->Shared;
    shared[change.Key] = change.Value;
    // Somebody else may have filled the room, so whoever writes next is not to blame.
    if (!FitInRoom(shared) || !CountForAll(*guest.Room, guest, SizeOf(change.Key, change.Value))) return;
    guest.Room->Shared = std::move(shared);
    guest.Room->Tell(ToClient::SetProperty, std::move(change));
}

void Host::Refuse(Guest& guest, RoomError error) {
    guest.Send(ToClient::RequestFailed, RoomFailure{static_cast<std::int16_t>(error)});
}

// ---- Time

void Host::List(const std::shared_ptr<Room>& room) {
    if (!std::exchange(room->IsListed, true)) listed_.push_back(room);
}

void Host::Deliver() {
    for (std::size_t i = 0; i < listed_.size(); ++i) {
        listed_[i]->IsListed = false;
        listed_[i]->Deliver(now_);
    }
    listed_.clear();
}

void Host::Update() {
    for (const auto& [name, room] : rooms_) {
        room->Advance(now_);
        List(room);
    }
    // Also takes rooms that have ended off the list. Otherwise they would stay until the next datagram.
    Deliver();
    std::erase_if(
        rooms_, [](const auto& entry) { return entry.second->Members.empty() && !entry.second->HasMatch(); });
    if (now_ - lastLook_ < kBetweenLooks) return;
    lastLook_ = now_;
    if (now_ - forAllSince_ >= std::chrono::seconds(10)) {
        forAllSince_ = now_;
        for (const auto& [name, room] : rooms_) {
            room->ForAll.clear();
            room->Sent.clear();
        }
    }
    for (const auto& guest : guests_) {
        if (now_ - guest->LastWord >= Patience) guest->Fault = "is silent";
        if (guest->WaitsFor.empty() || now_ < guest->WaitsUntil) continue;
        guest->WaitsFor.clear();
        Refuse(*guest, RoomError::NoSuchRoom);
    }
    Sweep();
}

}  // namespace Varnis::Rooms
