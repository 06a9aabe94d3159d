#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "framework/rooms/wire/Properties.h"
#include "platform/lockstep/run/Transport.h"

// The messages between clients and servers of rooms. Each is its kind, in one byte, and its content.
namespace Varnis::Rooms {

inline constexpr std::int32_t WireVersion = 2;

enum class ToServer : std::uint8_t {
    Hello,
    Alive,
    CreateRoom,
    JoinRoom,
    LeaveRoom,
    SetProperty,
    JoinMatch,
    LeaveMatch,
    PlayerData,
    Command,
    Checksum,  // only of former versions
};

enum class ToClient : std::uint8_t {
    Welcome,
    Alive,
    EnteredRoom,
    RequestFailed,
    PlayerCount,
    SetProperty,
    MatchStarted,
    MatchClosed,
    Checksum,
    TickContent,  // the part of a tick that is too long for a datagram
};

// Why a room could not be created or joined. OtherVersion is the answer to a Hello, and ends the connection.
enum class RoomError : std::int16_t {
    NoSuchRoom = 1,
    RoomExists = 2,
    RoomFull = 3,
    Refused = 4,
    OtherVersion = 5,
};

struct Hello {
    std::int32_t Version = WireVersion;
    std::string Nickname;
    std::string Token;

    void Serialize(Lockstep::BitStream& stream) {
        stream.Serialize(Version);
        // Other versions may have other fields after this one.
        if (Version != WireVersion) return;
        Rooms::Serialize(stream, Nickname);
        Rooms::Serialize(stream, Token);
    }
};

struct Nothing {
    void Serialize(Lockstep::BitStream&) {}
};

struct RoomRequest {
    std::string Name;
    bool LooksOn = false;
    std::uint8_t MaxPlayers = 0;
    Rooms::Properties Properties;

    void Serialize(Lockstep::BitStream& stream) {
        Rooms::Serialize(stream, Name);
        stream.Serialize(LooksOn);
        stream.Serialize(MaxPlayers);
        Rooms::Serialize(stream, Properties);
    }
};

struct RoomFailure {
    std::int16_t Error = 0;
    void Serialize(Lockstep::BitStream& stream) { stream.Serialize(Error); }
};

struct RoomState {
    std::string Name;
    std::int32_t PlayerCount = 0;
    Rooms::Properties Properties;

    void Serialize(Lockstep::BitStream& stream) {
        Rooms::Serialize(stream, Name);
        stream.Serialize(PlayerCount);
        Rooms::Serialize(stream, Properties);
    }
};

struct PlayerCount {
    std::int32_t Count = 0;
    void Serialize(Lockstep::BitStream& stream) { stream.Serialize(Count); }
};

struct PropertyChange {
    std::string Key;
    Property Value;

    void Serialize(Lockstep::BitStream& stream) {
        Rooms::Serialize(stream, Key);
        Rooms::Serialize(stream, Value);
    }
};

// Content for one match. A client numbers its matches, so that a late message of one does not count for the
// next.
template <class Content>
struct OfMatch {
    std::uint8_t Match = 0;
    Content Value;

    void Serialize(Lockstep::BitStream& stream) {
        stream.Serialize(Match);
        Value.Serialize(stream);
    }
};

struct JoinMatch {
    std::uint8_t Players = 0;
    Lockstep::StartData Start;

    void Serialize(Lockstep::BitStream& stream) {
        stream.Serialize(Players);
        Start.Serialize(stream);
    }
};

struct MatchStarted {
    std::uint32_t Players = 0;
    Lockstep::StartData Start;

    void Serialize(Lockstep::BitStream& stream) {
        stream.Serialize(Players);
        Start.Serialize(stream);
    }
};

struct MatchClosed {
    std::string Reason;
    void Serialize(Lockstep::BitStream& stream) { Rooms::Serialize(stream, Reason); }
};

struct FrameChecksum {
    std::string Client;
    std::int32_t Tick = 0;
    std::uint64_t Checksum = 0;

    void Serialize(Lockstep::BitStream& stream) {
        Rooms::Serialize(stream, Client);
        stream.Serialize(Tick);
        stream.Serialize(Checksum);
    }
};

struct TickBytes {
    std::int32_t Tick = 0;
    std::vector<std::uint8_t> Bytes;

    void Serialize(Lockstep::BitStream& stream) {
        stream.Serialize(Tick);
        stream.Serialize(Bytes);
    }
};

// Returns the message in the memory of `stream`, which the next message overwrites.
template <class Kind, class Content>
std::span<const std::uint8_t> WriteMessage(Lockstep::BitStream& stream, Kind kind, Content&& content) {
    stream.Clear();
    auto first = static_cast<std::uint8_t>(kind);
    stream.Serialize(first);
    content.Serialize(stream);
    return stream.Written();
}

template <class Content>
Content ReadContent(Lockstep::BitStream& stream) {
    Content content;
    content.Serialize(stream);
    return content;
}

}  // namespace Varnis::Rooms
