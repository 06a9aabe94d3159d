#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/lockstep/frame/FrameBase.h"

namespace Lockstep {

constexpr std::chrono::nanoseconds TickLength(int ticksPerSecond) noexcept {
    return std::chrono::nanoseconds(std::chrono::seconds(1)) / ticksPerSecond;
}

// What the clients of a match and the room between them rely on.
// In bytes. More than any player data, command or configuration needs: longer ones come from a broken client.
inline constexpr std::size_t LongestPart = 8192;
inline constexpr int MostTicksPerSecond = 60;
// How far ahead of the room inputs may be. It takes no others.
inline constexpr int MostSecondsAhead = 2;
// How long a client may be cut off and still go on with the ticks that it has missed: ten seconds may pass
// before the cut is noticed, and then a minute until the player is back.
inline constexpr int SecondsToReturn = 75;
// The server keeps ticks for longer, since the client also has to read them.
inline constexpr int SecondsKept = SecondsToReturn + 11;

// What one player's device says in one tick.
struct PlayerInput {
    std::uint8_t Player = 0;
    InputFlags Flags = InputFlags::None;
    std::uint8_t Size = 0;
    std::array<std::uint8_t, MaxInputSize> Data{};

    std::span<const std::uint8_t> Bytes() const noexcept { return {Data.data(), Size}; }
    void Serialize(BitStream& stream);
};

// What a player brings into a round, and the newest configuration that the player's client knows.
struct PlayerData {
    std::uint8_t Player = 0;
    std::vector<std::uint8_t> Data;
    std::vector<std::uint8_t> Config;

    void Serialize(BitStream& stream);
};

struct PlayerCommand {
    std::uint8_t Player = 0;
    std::vector<std::uint8_t> Command;

    void Serialize(BitStream& stream);
};

// How early a client's inputs reach the room. The client's InputClock follows it.
struct InputArrival {
    std::int32_t Tick = 0;   // the tick whose inputs came latest since the last report; 0 for no report
    std::int32_t Early = 0;  // microseconds before that tick's time; negative when late
};

// All that comes into the simulation from outside in one tick, the same for all clients.
struct ConfirmedTick {
    std::int32_t Number = 0;  // the first one is 1
    std::vector<PlayerInput> Inputs;
    std::vector<PlayerData> Data;         // sorted by player
    std::vector<PlayerCommand> Commands;  // at most one for each player
    std::uint32_t Connected = 0;          // players who came, a bit each
    std::uint32_t Disconnected = 0;       // players who left, a bit each

    // For this client alone, and no part of a recording.
    InputArrival Arrival;

    void Serialize(BitStream& stream);
};

// What somebody else computed, for a client to compare.
struct ClientChecksum {
    std::string Client;
    int Tick = 0;
    std::uint64_t Checksum = 0;
};

// What a client's run begins with. All but the last two fields are the same for all clients of a match.
struct StartData {
    std::uint64_t Schema = 0;
    std::uint64_t Data = 0;  // AssetDatabase::Digest
    std::int32_t TicksPerSecond = 30;
    std::int32_t PlayerCount = MaxPlayers;
    std::vector<std::uint8_t> Config;
    std::vector<std::uint8_t> Assets;  // assets that were made for this match
    // To go on from a snapshot: the number of its frame, and its bytes.
    std::int32_t Frame = 0;
    std::vector<std::uint8_t> Snapshot;

    void Serialize(BitStream& stream);
};

// Why a match does not take a client in, as TransportListener::OnClosed tells it. Other versions of the game
// compare these texts, so they never change.
constexpr std::string_view OtherProgram = "the match is played with another version of the game";
constexpr std::string_view OtherData = "the match is played with other data of the game";

// Hears what a transport received, from within Transport::Poll.
class TransportListener {
public:
    virtual ~TransportListener() = default;

    // `players` has a bit for each player of this client. A client that joins a running match gets a
    // snapshot, unless it still has that frame, and then the ticks after it.
    virtual void OnStarted(std::uint32_t players, const StartData& start) = 0;
    // Ticks come in order and without a gap.
    virtual void OnTick(const ConfirmedTick& tick) = 0;
    virtual void OnChecksum(const ClientChecksum&) {}
    // The connection has ended, and nothing more comes.
    virtual void OnClosed(std::string_view reason) = 0;
};

// Connects a client to its match. The other end collects what the clients send, and sends the same ticks to
// all of them. No call blocks.
class Transport {
public:
    virtual ~Transport() = default;

    // `players` is how many players this client has, 0 for a spectator. The match begins with the `start` of
    // the client that joins first. A client that comes back names the frame that it still has, and goes on
    // from there if the frame is not too old.
    virtual void Join(std::string_view client, int players, const StartData& start) = 0;
    // Call it once for each tick, also without inputs. `tick` is the first one in which they can take effect.
    virtual void SendInputs(int tick, std::span<const PlayerInput> inputs) = 0;
    virtual void SendPlayerData(const PlayerData& data) = 0;
    virtual void SendCommand(const PlayerCommand& command) = 0;
    virtual void Leave() = 0;

    virtual void Poll(TransportListener& listener) = 0;
};

}  // namespace Lockstep
