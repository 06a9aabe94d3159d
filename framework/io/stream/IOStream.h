#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Ref.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// The common part of all streams that write or read values. Only one thread at a time may use such a stream.
class IOStream : public Disposable {
public:
    static constexpr std::int32_t DEFAULT_ARRAY_LIMIT = 65535;
    static constexpr std::int32_t DEFAULT_BYTES_LIMIT = 0xA00000;

    // Stand before an object in place of its type's id: for a null object, and for a type whose name follows.
    static constexpr std::int32_t NULL_MESSAGE_CODE = -1;
    static constexpr std::int32_t INVALID_MESSAGE_CODE = 0;

    // How many values may be nested.
    static constexpr std::int32_t DEPTH_LIMIT = DepthLimit;

    // The largest number of elements of a collection, and the largest length of a block of bytes.
    std::int32_t ARRAY_LIMIT = DEFAULT_ARRAY_LIMIT;
    std::int32_t BYTES_LIMIT = DEFAULT_BYTES_LIMIT;

    // Whether VS32, VU32, VS64 and VU64 take as few bytes as the value needs (see VLQEdian) or their full
    // width.
    bool USE_VLQ() const noexcept { return useVLQ_; }
    void SetUSE_VLQ(bool useVLQ) noexcept { useVLQ_ = useVLQ; }

    // The types that can travel. A new stream has no factory, and can then neither write nor read objects.
    const Ref<const IExternalizableFactory>& Factory() const noexcept { return factory_; }
    // Copies the factory's limits and its UseVLQ as they are now. Null brings back the default limits and
    // leaves USE_VLQ as it is.
    void SetFactory(Ref<const IExternalizableFactory> factory);

    // A flag that only the code around the stream sets and reads.
    bool Statistics() const noexcept { return statistics_; }
    void SetStatistics(bool statistics) noexcept { statistics_ = statistics; }

    virtual std::int64_t Position() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;
    virtual std::int64_t Length() const = 0;

    // A part of the stream's memory, not copied. Raises NotSupportedException if the stream has none.
    virtual std::span<const std::uint8_t> GetBufferSegment(std::int64_t offset, std::int64_t count) const;

    // Counts one more nested value as long as this object lives. Beyond DEPTH_LIMIT the constructor raises
    // Error.
    //
    //     const Nesting<IOException> nesting(*this);
    template <class Error>
    class [[nodiscard]] Nesting {
    public:
        explicit Nesting(IOStream& stream) : stream_(stream) {
            if (stream.depth_ == DEPTH_LIMIT) Refuse();
            ++stream.depth_;
        }
        ~Nesting() { --stream_.depth_; }
        Nesting(const Nesting&) = delete;
        Nesting& operator=(const Nesting&) = delete;

    private:
        // A function of its own, so that the constructor stays short enough to be inlined.
        [[noreturn, gnu::cold, gnu::noinline]] static void Refuse() { throw Error(NestingOverflow()); }

        IOStream& stream_;
    };

protected:
    // For streams that write numbers as OutputStream does: as far as the window of this memory reaches,
    // numbers go directly into it and out of it, past the virtual operations. Null switches this off.
    void UseMemory(MemoryStream* memory) noexcept {
        window_ = memory != nullptr ? &memory->Window() : &noWindow_;
    }
    MemoryWindow& Window() noexcept { return *window_; }
    const MemoryWindow& Window() const noexcept { return *window_; }

    // Raises the error for a collection with more elements than ARRAY_LIMIT.
    [[noreturn]] void RefuseCount(std::int32_t count) const;

    // The codec from the factory. Objects of one type often follow each other, so the last codec is tried
    // first.
    const TypeCodec* CodecOf(const TypeInfo& type) {
        if (lastCodec_ == nullptr || lastCodec_->MessageType != type) lastCodec_ = factory_->GetCodec(type);
        return lastCodec_;
    }
    const TypeCodec* CodecOf(std::int32_t id) {
        if (lastCodec_ == nullptr || lastCodec_->MessageID != id) lastCodec_ = factory_->GetCodec(id);
        return lastCodec_;
    }

private:
    // The window of streams without memory, in which no number has room.
    inline static MemoryWindow noWindow_;

    MemoryWindow* window_ = &noWindow_;
    Ref<const IExternalizableFactory> factory_;
    const TypeCodec* lastCodec_ = nullptr;
    std::int32_t depth_ = 0;
    bool useVLQ_ = false;
    bool statistics_ = false;
};

}  // namespace Varnis::IO
