/*
 * Breaks compound records down into single values and hands these to the BitStream; one order of
 * calls serves both directions, so changing an order here makes data that was already written
 * unreadable.
 */
#include "platform/lockstep/stream/FrameSerializer.h"

#include <stdexcept>

namespace Lockstep {

void FrameSerializer::Serialize(FixedVector2& value) {
    Serialize(value.X);
    Serialize(value.Y);
}

void FrameSerializer::Serialize(FixedVector3& value) {
    Serialize(value.X);
    Serialize(value.Y);
    Serialize(value.Z);
}

void FrameSerializer::Serialize(FixedQuaternion& value) {
    Serialize(value.X);
    Serialize(value.Y);
    Serialize(value.Z);
    Serialize(value.W);
}

void FrameSerializer::Serialize(EntityRef& value) {
    Serialize(value.Index);
    Serialize(value.Version);
}

void FrameSerializer::Serialize(ButtonState& value) {
    if (heap_) {
        Serialize(value.Released);
        Serialize(value.Pressed);
        Serialize(value.Updated);
        return;
    }
    // An input carries only whether the button is down. Reading builds a new state from that bit,
    // with Updated at 1.
    bool down = value.IsDown();
    Serialize(down);
    if (Stream.IsReading()) value = down;
}

void FrameSerializer::Serialize(Bool32& value) {
    bool flag = value;
    Serialize(flag);
    value = flag;
}

FrameHeap& FrameSerializer::Heap() const {
    if (!heap_) throw std::logic_error("inputs hold no collections");
    return *heap_;
}

// When reading, the stream replaces both arguments. A missing collection takes one bit and leaves
// the count as it was.
bool FrameSerializer::Begin(bool& exists, std::uint32_t& count) {
    Serialize(exists);
    if (!exists) return false;
    Serialize(count);
    // Each element takes a bit at least, so a wrong count ends here and not in endless work.
    if (Stream.IsReading() && count > Stream.BitsLeft()) throw std::out_of_range("the stream ends here");
    return true;
}

}  // namespace Lockstep
