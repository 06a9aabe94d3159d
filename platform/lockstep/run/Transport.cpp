#include "platform/lockstep/run/Transport.h"

#include <stdexcept>

namespace Lockstep {
namespace {

template <class T>
void SerializeAll(BitStream& stream, std::vector<T>& values) {
    auto count = static_cast<std::uint8_t>(values.size());
    stream.Serialize(count);
    if (stream.IsReading()) values.resize(count);
    for (T& value : values) value.Serialize(stream);
}

}  // namespace

void PlayerInput::Serialize(BitStream& stream) {
    stream.Serialize(Player);
    auto flags = static_cast<std::uint8_t>(Flags);
    stream.Serialize(flags);
    Flags = static_cast<InputFlags>(flags);
    stream.Serialize(Size);
    if (Size > MaxInputSize) throw std::out_of_range("an input is too long");
    for (int i = 0; i < Size; ++i) stream.Serialize(Data[i]);
}

void PlayerData::Serialize(BitStream& stream) {
    stream.Serialize(Player);
    stream.Serialize(Data);
    stream.Serialize(Config);
}

void PlayerCommand::Serialize(BitStream& stream) {
    stream.Serialize(Player);
    stream.Serialize(Command);
}

void ConfirmedTick::Serialize(BitStream& stream) {
    stream.Serialize(Number);
    SerializeAll(stream, Inputs);
    SerializeAll(stream, Data);
    SerializeAll(stream, Commands);
    stream.Serialize(Connected);
    stream.Serialize(Disconnected);
}

void StartData::Serialize(BitStream& stream) {
    stream.Serialize(Schema);
    stream.Serialize(Data);
    stream.Serialize(TicksPerSecond);
    stream.Serialize(PlayerCount);
    stream.Serialize(Config);
    stream.Serialize(Assets);
    stream.Serialize(Frame);
    stream.Serialize(Snapshot);
    std::uint64_t unused = 0;  // former versions have a checksum here
    stream.Serialize(unused);
}

}  // namespace Lockstep
