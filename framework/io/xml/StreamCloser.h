#pragma once

#include "framework/core/stream/Stream.h"

namespace Varnis::XmlUtil {

// Closes a stream at the end of a scope, also after an exception. The stream may be null.
class StreamCloser {
public:
    explicit StreamCloser(IO::Stream* stream) : stream_(stream) {}
    ~StreamCloser() {
        try {
            if (stream_ != nullptr) stream_->Dispose();
        } catch (const std::exception&) {
            // Code that writes has closed the stream itself before, and got the error there.
        }
    }
    StreamCloser(const StreamCloser&) = delete;
    StreamCloser& operator=(const StreamCloser&) = delete;

private:
    IO::Stream* const stream_;
};

}  // namespace Varnis::XmlUtil
