#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// What writers and readers of values over a byte stream share; Interface is IOutputStream or IInputStream.
// The position is the byte stream's own, so both can be used side by side.
template <class Interface>
class StreamBased : public Interface {
public:
    // Texts of up to this many bytes take no memory on their way to or from a stream outside memory.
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
