#include "platform/lockstep/run/Replay.h"

#include <stdexcept>
#include <utility>

namespace Lockstep {

ReplayTransport::ReplayTransport(std::shared_ptr<const std::vector<std::uint8_t>> recording)
    : recording_(std::move(recording)), stream_(*recording_) {}

void ReplayTransport::Poll(TransportListener& listener) {
    try {
        if (!std::exchange(hasStarted_, true)) {
            StartData start;
            start.Serialize(stream_);
            listener.OnStarted(0, start);
        }
        // What is left after the last tick only fills up its byte.
        for (; due_ > 0 && stream_.BitsLeft() >= 8; --due_) {
            tick_.Serialize(stream_);
            std::uint64_t checksum = 0;
            stream_.Serialize(checksum);
            listener.OnTick(tick_);
            listener.OnChecksum({{}, tick_.Number, checksum});
        }
    } catch (const std::out_of_range&) {
        listener.OnClosed("the recording is broken");
    }
}

}  // namespace Lockstep
