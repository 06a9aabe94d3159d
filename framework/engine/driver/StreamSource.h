#pragma once

#include <span>
#include <utility>

#include "framework/core/stream/Stream.h"
#include "platform/engine/bundles/IByteSource.h"

namespace Varnis::Engine3D::Impl {

// Lets the engine read a bundle from a stream. Nothing else may use the stream any more.
class StreamSource final : public Engine::IByteSource {
public:
    explicit StreamSource(Ref<IO::Stream> stream) : stream_(std::move(stream)) {}

    std::size_t Read(std::span<std::byte> room) override {
        return stream_->Read({reinterpret_cast<std::uint8_t*>(room.data()), room.size()});
    }

private:
    const Ref<IO::Stream> stream_;
};

}  // namespace Varnis::Engine3D::Impl
