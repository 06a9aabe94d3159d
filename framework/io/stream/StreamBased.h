#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// The common part of writers and readers of values over a byte stream; Interface is IOutputStream or
// IInputStream. The position is that of the byte stream, so both can be used side by side.
template <class Interface>
class StreamBased : public Interface {
public:
    // Texts of up to this many bytes are converted on the stack, if the stream is not in memory.
    static constexpr std::size_t STACK_SIZE = 1024;

    const Ref<Stream>& GetStream() const noexcept { return stream_; }

    std::int64_t Position() const override { return stream_->Position(); }
    void SetPosition(std::int64_t position) override { stream_->SetPosition(position); }
    std::int64_t Length() const override { return stream_->Length(); }

protected:
    void SetStream(Ref<Stream> stream) noexcept { stream_ = std::move(stream); }

    void Disposing() override {
        if (stream_) stream_->Dispose();
    }

private:
    Ref<Stream> stream_;
};

}  // namespace Varnis::IO
