#pragma once

#include <string_view>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/stream/TextWriter.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

// Writes text to a stream as UTF-8 without a byte-order mark. It has no buffer of its own, but the stream may
// have one.
class StreamWriter : public TextWriter {
public:
    explicit StreamWriter(Ref<Stream> stream) : stream_(std::move(stream)) {}

    void Write(std::string_view text) override {
        stream_->Write(BytesOf(text));
        if (autoFlush_) Flush();
    }

    void Flush() override { stream_->Flush(); }

    // Whether every write is followed by a flush; false at first.
    void SetAutoFlush(bool autoFlush) noexcept { autoFlush_ = autoFlush; }

protected:
    void Disposing() override { stream_->Dispose(); }

private:
    Ref<Stream> stream_;
    bool autoFlush_ = false;
};

}  // namespace Varnis::IO
