#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

// A record of mixed numbers and its codecs: for the streams that all messages use, and as the yardstick for a
// writer and a reader that know nothing but their buffer.
namespace Samples {

struct Record {
    bool IsReady;
    std::uint8_t Kind;
    std::int16_t Angle;
    std::int32_t Score;
    std::uint32_t Flags;
    std::int64_t Time;
    float Speed;
    double Distance;
    // These may travel as varints.
    std::int32_t Team;
    std::uint32_t Owner;
    std::int64_t Coins;
};

template <bool UseVLQ>
class PlainWriter {
public:
    template <class T>
    void Put(T value) {
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) Grow();
        std::memcpy(cursor_, &value, sizeof(T));
        cursor_ += sizeof(T);
    }
    template <class T>
    void PutV(T value) {
        if constexpr (UseVLQ) {
            std::uint64_t code = Varnis::IO::VLQEdian::ToCode(value);
            for (; code >= 0x80; code >>= 7) Put(static_cast<std::uint8_t>(code | 0x80));
            Put(static_cast<std::uint8_t>(code));
        } else {
            Put(value);
        }
    }

    void Reset() { cursor_ = buffer_.get(); }
    std::span<const std::uint8_t> Data() const { return {buffer_.get(), cursor_}; }

private:
    [[gnu::noinline]] void Grow() {
        const std::size_t used = Data().size();
        const std::size_t size = 2 * used + 16;
        auto larger = std::make_unique<std::uint8_t[]>(size);
        if (used > 0) std::memcpy(larger.get(), buffer_.get(), used);
        buffer_ = std::move(larger);
        cursor_ = buffer_.get() + used;
        end_ = buffer_.get() + size;
    }

    std::unique_ptr<std::uint8_t[]> buffer_;
    std::uint8_t* cursor_ = nullptr;
    std::uint8_t* end_ = nullptr;
};

template <bool UseVLQ>
class PlainReader {
public:
    explicit PlainReader(std::span<const std::uint8_t> data) : data_(data) { Reset(); }

    template <class T>
    T Get() {
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) throw Varnis::EOFException();
        T value;
        std::memcpy(&value, cursor_, sizeof(T));
        cursor_ += sizeof(T);
        return value;
    }
    template <class T>
    T GetV() {
        if constexpr (UseVLQ) {
            std::uint64_t code = 0;
            for (int shift = 0;; shift += 7) {
                const auto byte = Get<std::uint8_t>();
                code |= static_cast<std::uint64_t>(byte & 0x7F) << shift;
                if (byte < 0x80) return Varnis::IO::VLQEdian::FromCode<T>(code);
            }
        } else {
            return Get<T>();
        }
    }

    void Reset() {
        cursor_ = data_.data();
        end_ = cursor_ + data_.size();
    }

private:
    std::span<const std::uint8_t> data_;
    const std::uint8_t* cursor_ = nullptr;
    const std::uint8_t* end_ = nullptr;
};

void Write(Varnis::IO::IOutputStream& output, const Record& record);
void Write(PlainWriter<false>& output, const Record& record);
void Write(PlainWriter<true>& output, const Record& record);

void Read(Varnis::IO::IInputStream& input, Record& record);
void Read(PlainReader<false>& input, Record& record);
void Read(PlainReader<true>& input, Record& record);

}  // namespace Samples
