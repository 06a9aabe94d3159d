#include "framework/rooms/wire/Ticks.h"

#include <algorithm>
#include <stdexcept>

namespace Varnis::Rooms {

using Lockstep::BitStream;
using Lockstep::PlayerInput;

namespace {

constexpr std::uint8_t kSameAsBefore = 0x80;

const PlayerInput* Find(std::span<const PlayerInput> inputs, int player) {
    const auto found = std::ranges::find(inputs, player, &PlayerInput::Player);
    return found == inputs.end() ? nullptr : &*found;
}

bool IsSame(const PlayerInput& a, const PlayerInput& b) {
    return a.Flags == b.Flags && std::ranges::equal(a.Bytes(), b.Bytes());
}

}  // namespace

void WriteInputs(BitStream& stream, std::span<const PlayerInput> inputs,
                 std::span<const PlayerInput> before) {
    auto count = static_cast<std::uint8_t>(inputs.size());
    stream.Serialize(count);
    for (PlayerInput input : inputs) {
        const PlayerInput* const old = Find(before, input.Player);
        std::uint8_t same = input.Player | kSameAsBefore;
        if (old && IsSame(*old, input))
            stream.Serialize(same);
        else
            input.Serialize(stream);
    }
}

void ReadInputs(BitStream& stream, Inputs& inputs, std::span<const PlayerInput> before) {
    std::uint8_t count = 0;
    stream.Serialize(count);
    if (count > Lockstep::MaxPlayers) throw std::out_of_range("too many inputs");
    inputs.resize(count);
    for (PlayerInput& input : inputs) {
        const BitStream start = stream;
        std::uint8_t player = 0;
        stream.Serialize(player);
        if (player & kSameAsBefore) {
            const PlayerInput* const old = Find(before, player & ~kSameAsBefore);
            if (!old) throw std::out_of_range("an input that refers to none");
            input = *old;
        } else {
            stream = start;
            input.Serialize(stream);
        }
    }
}

void Questions::Add(int tick, bool wantsSnapshot) {
    const int step = tick - std::exchange(Tick, tick);
    Checksums = (step < 32 ? Checksums << step : 0) | 1;
    Snapshots = (step < 32 ? Snapshots << step : 0) | static_cast<std::uint32_t>(wantsSnapshot);
}

void Questions::Serialize(BitStream& stream) {
    stream.Serialize(Tick);
    stream.Serialize(Checksums);
    stream.Serialize(Snapshots);
}

void TicksHead::Serialize(BitStream& stream) {
    stream.Serialize(Match);
    stream.Serialize(Heard);
    stream.Serialize(Arrival.Tick);
    stream.Serialize(Arrival.Early);
    Asked.Serialize(stream);
    stream.Serialize(First);
    stream.Serialize(Count);
}

void InputsHead::Serialize(BitStream& stream) {
    stream.Serialize(Match);
    stream.Serialize(Received);
    stream.Serialize(First);
    stream.Serialize(Count);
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
