#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/lockstep/run/Transport.h"

// Inputs and ticks in datagrams. What is the same as one tick earlier takes a single bit.
namespace Varnis::Rooms {

using Inputs = std::vector<Lockstep::PlayerInput>;

// `before` are the inputs of the previous tick if that is in the same datagram, and empty otherwise.
void WriteInputs(Lockstep::BitStream& stream, std::span<const Lockstep::PlayerInput> inputs,
                 std::span<const Lockstep::PlayerInput> before);
void ReadInputs(Lockstep::BitStream& stream, Inputs& inputs, std::span<const Lockstep::PlayerInput> before);

// Tells which of the last 32 datagrams with ticks have arrived. Each has one bit; the lowest stands for
// `Newest`.
struct Arrivals {
    std::int32_t Newest = 0;
    std::uint32_t Bits = 0;

    void Add(int number);
    bool Knows(int number) const noexcept { return number <= Newest && number > Newest - 32; }
    bool Has(int number) const noexcept { return Knows(number) && Bits >> (Newest - number) & 1; }
    void Serialize(Lockstep::BitStream& stream);
};

// Stands in front of the ticks that a server sends.
struct TicksHead {
    std::uint8_t Match = 0;
    std::int32_t Number = 0;  // counts the datagrams to this client, from 1 on
    std::int32_t Heard = 0;   // the client's inputs have arrived up to this tick
    Lockstep::InputArrival Arrival;
    std::int32_t First = 0;
    std::uint8_t Count = 0;

    void Serialize(Lockstep::BitStream& stream);
};

// Stands in front of the inputs that a client sends. The inputs of each tick begin with the number of ticks
// since the previous ones, at most LongestStep.
inline constexpr int LongestStep = 255;
struct InputsHead {
    std::uint8_t Match = 0;
    std::int32_t Received = 0;  // the client has all ticks up to this one
    std::int32_t First = 0;
    std::uint8_t Count = 0;
    Rooms::Arrivals Arrivals{};

    void Serialize(Lockstep::BitStream& stream);
};

// Where to find what belongs to a tick besides its inputs.
enum class TickRest : std::uint8_t {
    None,
    Here,
    Apart,  // in a message, ToClient::TickContent
};

// These write and read all of a tick but its inputs.
std::vector<std::uint8_t> WriteRest(const Lockstep::ConfirmedTick& tick);
void ReadRest(std::span<const std::uint8_t> bytes, Lockstep::ConfirmedTick& tick);

}  // namespace Varnis::Rooms
