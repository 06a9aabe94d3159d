#pragma once

#include "framework/core/stream/Stream.h"

namespace Varnis::XmlUtil {

// Closes a stream at the end of a scope, however that is left. Null closes nothing.
class StreamCloser {
public:
    explicit StreamCloser(IO::Stream* stream) : stream_(stream) {}
    ~StreamCloser() {
        try {
            if (stream_ != nullptr) stream_->Dispose();
        } catch (const std::exception&) {
            // Whoever writes closes the stream before, and learns of it there.
        }
    }
    StreamCloser(const StreamCloser&) = delete;
    StreamCloser& operator=(const StreamCloser&) = delete;

private:
    IO::Stream* const stream_;
};

}  // namespace Varnis::XmlUtil
