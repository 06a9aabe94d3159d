#include "framework/rooms/wire/Ticks.h"

#include <algorithm>
#include <stdexcept>

namespace Varnis::Rooms {

using Lockstep::BitStream;
using Lockstep::PlayerInput;

namespace {

const PlayerInput* Find(std::span<const PlayerInput> inputs, int player) {
    const auto found = std::ranges::find(inputs, player, &PlayerInput::Player);
    return found == inputs.end() ? nullptr : &*found;
}

// What is as expected takes a single bit.
template <class T>
void SerializeNews(BitStream& stream, T& value, T expected) {
    bool isNew = value != expected;
    stream.Serialize(isNew);
    if (isNew)
        stream.Serialize(value);
    else
        value = expected;
}

// What comes next begins with a new byte.
void Align(BitStream& stream) {
    std::uint64_t nothing = 0;
    stream.SerializeBits(nothing, static_cast<int>(-stream.Position() % 8));
}

// `old` is the player's input before, or an empty one.
void SerializeInput(BitStream& stream, PlayerInput& input, const PlayerInput& old) {
    bool isSame = input.Flags == old.Flags && std::ranges::equal(input.Bytes(), old.Bytes());
    stream.Serialize(isSame);
    if (isSame) {
        input = old;
        return;
    }
    auto flags = static_cast<std::uint8_t>(input.Flags);
    SerializeNews(stream, flags, static_cast<std::uint8_t>(old.Flags));
    input.Flags = static_cast<Lockstep::InputFlags>(flags);
    SerializeNews(stream, input.Size, old.Size);
    if (input.Size > Lockstep::MaxInputSize) throw std::out_of_range("an input is too long");
    std::uint64_t news = 0;  // a bit for each byte that is not as expected
    const auto expected = [&](std::size_t i) -> std::uint8_t {
        if (i < old.Size) return old.Data[i];
        // Most numbers are small, so their upper bytes are 0, or 0xFF below zero.
        return i > 0 && input.Data[i - 1] == 0xFF ? 0xFF : 0;
    };
    for (std::size_t i = 0; i < input.Size; ++i) news |= std::uint64_t{input.Data[i] != expected(i)} << i;
    stream.SerializeBits(news, input.Size);
    for (std::size_t i = 0; i < input.Size; ++i)
        if (news >> i & 1)
            stream.Serialize(input.Data[i]);
        else
            input.Data[i] = expected(i);
}

}  // namespace

void WriteInputs(BitStream& stream, std::span<const PlayerInput> inputs,
                 std::span<const PlayerInput> before) {
    auto count = static_cast<std::uint8_t>(inputs.size());
    stream.Serialize(count);
    for (PlayerInput input : inputs) {
        stream.Serialize(input.Player);
        const PlayerInput* const old = Find(before, input.Player);
        SerializeInput(stream, input, old ? *old : PlayerInput());
    }
    Align(stream);
}

void ReadInputs(BitStream& stream, Inputs& inputs, std::span<const PlayerInput> before) {
    std::uint8_t count = 0;
    stream.Serialize(count);
    if (count > Lockstep::MaxPlayers) throw std::out_of_range("too many inputs");
    inputs.assign(count, {});
    for (PlayerInput& input : inputs) {
        std::uint8_t player = 0;
        stream.Serialize(player);
        const PlayerInput* const old = Find(before, player);
        SerializeInput(stream, input, old ? *old : PlayerInput());
        input.Player = player;
    }
    Align(stream);
}

void Arrivals::Add(int number) {
    if (number > Newest) {
        const int step = number - std::exchange(Newest, number);
        Bits = step < 32 ? Bits << step : 0;
    }
    if (Knows(number)) Bits |= 1u << (Newest - number);
}

void Arrivals::Serialize(BitStream& stream) {
    stream.Serialize(Newest);
    stream.Serialize(Bits);
}

void TicksHead::Serialize(BitStream& stream) {
    stream.Serialize(Match);
    stream.Serialize(Number);
    stream.Serialize(Heard);
    stream.Serialize(Arrival.Tick);
    stream.Serialize(Arrival.Early);
    // Former versions ask for snapshots here.
    for (std::int32_t unused : {0, 0, 0}) stream.Serialize(unused);
    stream.Serialize(First);
    stream.Serialize(Count);
}

void InputsHead::Serialize(BitStream& stream) {
    stream.Serialize(Match);
    stream.Serialize(Received);
    stream.Serialize(First);
    stream.Serialize(Count);
    Arrivals.Serialize(stream);
}

std::vector<std::uint8_t> WriteRest(const Lockstep::ConfirmedTick& tick) {
    if (tick.Data.empty() && tick.Commands.empty() && tick.Connected == 0 && tick.Disconnected == 0)
        return {};
    Lockstep::ConfirmedTick rest = tick;
    rest.Inputs.clear();
    BitStream stream;
    rest.Serialize(stream);
    return stream.ToBytes();
}

void ReadRest(std::span<const std::uint8_t> bytes, Lockstep::ConfirmedTick& tick) {
    BitStream stream(bytes);
    Lockstep::ConfirmedTick rest;
    rest.Serialize(stream);
    tick.Data = std::move(rest.Data);
    tick.Commands = std::move(rest.Commands);
    tick.Connected = rest.Connected;
    tick.Disconnected = rest.Disconnected;
}

}  // namespace Varnis::Rooms
