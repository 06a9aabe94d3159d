#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/lockstep/run/Transport.h"

// Inputs and ticks in datagrams. Most players hold what they held one tick earlier, which takes one byte.
namespace Varnis::Rooms {

using Inputs = std::vector<Lockstep::PlayerInput>;

// `before` are those of the tick before, when that one is in the same datagram.
void WriteInputs(Lockstep::BitStream& stream, std::span<const Lockstep::PlayerInput> inputs,
                 std::span<const Lockstep::PlayerInput> before);
void ReadInputs(Lockstep::BitStream& stream, Inputs& inputs, std::span<const Lockstep::PlayerInput> before);

// The last 32 ticks after which somebody may want to know a client's frame, a bit each; the lowest is `Tick`.
struct Questions {
    std::int32_t Tick = 0;
    std::uint32_t Checksums = 0;
    std::uint32_t Snapshots = 0;

    void Add(int tick, bool wantsSnapshot);
    bool WantsChecksum(int tick) const noexcept { return Has(Checksums, tick); }
    bool WantsSnapshot(int tick) const noexcept { return Has(Snapshots, tick); }
    void Serialize(Lockstep::BitStream& stream);

private:
    bool Has(std::uint32_t bits, int tick) const noexcept {
        return tick <= Tick && Tick - tick < 32 && bits >> (Tick - tick) & 1;
    }
};

// In front of the ticks that a server sends.
struct TicksHead {
    std::uint8_t Match = 0;
    std::int32_t Heard = 0;  // up to this tick, the client's inputs have arrived
    Lockstep::InputArrival Arrival;
    Questions Asked;
    std::int32_t First = 0;
    std::uint8_t Count = 0;

    void Serialize(Lockstep::BitStream& stream);
};

// In front of the inputs that a client sends. Those of each tick begin with the step from the tick before.
inline constexpr int LongestStep = 255;
struct InputsHead {
    std::uint8_t Match = 0;
    std::int32_t Received = 0;  // up to this tick, nothing is missing
    std::int32_t First = 0;
    std::uint8_t Count = 0;

    void Serialize(Lockstep::BitStream& stream);
};

// Where the rest of a tick is, besides its inputs.
enum class TickRest : std::uint8_t {
    None,
    Here,
    Apart,  // in a message, ToClient::TickContent
};

// All of a tick but its inputs.
std::vector<std::uint8_t> WriteRest(const Lockstep::ConfirmedTick& tick);
void ReadRest(std::span<const std::uint8_t> bytes, Lockstep::ConfirmedTick& tick);

}  // namespace Varnis::Rooms
