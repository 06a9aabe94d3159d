#pragma once

#include <cstdint>
#include <span>
#include <utility>

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// The common part of MemoryOutputStream and MemoryInputStream; Base is OutputStream or InputStream.
template <class Base>
class MemoryBased : public Base {
public:
    // Uses a memory stream of its own, which is disposed with this object.
    explicit MemoryBased(Ref<const IExternalizableFactory> factory = nullptr)
        : Base(MakeRef<MemoryStream>(), std::move(factory)), autoDispose_(true) {}
    // Uses the given memory stream, which is not disposed with this object.
    explicit MemoryBased(Ref<MemoryStream> stream, Ref<const IExternalizableFactory> factory = nullptr)
        : Base(std::move(stream), std::move(factory)) {}

    // Null if SetStream has set another kind of stream.
    Ref<MemoryStream> Buffer() const { return this->GetStream().template As<MemoryStream>(); }

    // `offset` counts from the start of the whole buffer, see MemoryStream::Buffer.
    std::span<const std::uint8_t> GetBufferSegment(std::int64_t offset, std::int64_t count) const override {
        const Ref<MemoryStream> memory = Buffer();
        if (!memory) return Base::GetBufferSegment(offset, count);
        const std::span<const std::uint8_t> buffer = memory->Buffer();
        const auto size = static_cast<std::int64_t>(buffer.size());
        if (offset < 0 || count < 0 || offset > size - count)
            throw ArgumentException("The segment lies outside the buffer.");
        return buffer.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(count));
    }

protected:
    void Disposing() override {
        if (autoDispose_) Base::Disposing();
    }

private:
    bool autoDispose_ = false;
};

}  // namespace Varnis::IO
