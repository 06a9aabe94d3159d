/*
 * Times how fast 256 records of eleven numbers are written and read, through the memory streams
 * and through a bare writer and reader over a byte array. Each benchmark fixes a width at compile
 * time, which decides whether the last three numbers keep their full size or become codes of
 * varying length. WriteAll and ReadAll hold the timed loops and rewind before each pass, and
 * Report turns the passes into numbers per second and allocations per number. Both read benchmarks
 * get their bytes from PlainWriter, so the streams have to agree with it on field order, sizes and
 * encoding.
 */
#include <benchmark/benchmark.h>
#include <memory>

#include "bench/framework/core/AllocationCount.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

using namespace Varnis;
using namespace Varnis::IO;

// Records of mixed numbers go to memory and come back: through the streams that all messages use, and as the
// yardstick through a writer and a reader that know nothing but their buffer.

namespace {

// The first eight fields take 32 bytes in the buffer at either width; the last three add 16 at
// full width. Fields are put one by one, so the padding of the struct is not written. A new field
// needs a line in all four Write and Read functions.
struct Record {
    bool IsReady;
    std::uint8_t Kind;
    std::int16_t Angle;
    std::int32_t Score;
    std::uint32_t Flags;
    std::int64_t Time;
    float Speed;
    double Distance;
    std::int32_t Team;
    std::uint32_t Owner;
    std::int64_t Coins;
};

constexpr std::size_t kCount = 256;
// Eleven is the number of fields in Record, which makes 2816 numbers a pass. It has to change with
// the struct, or the rates in Report come out wrong.
constexpr std::int64_t kNumbers = 11 * kCount;

// Keeps cursor_ between the start of buffer_ and end_; the bytes before cursor_ are what has been
// written.
class PlainWriter {
public:
    PlainWriter() : buffer_(std::make_unique<std::uint8_t[]>(256)), size_(256) { Reset(); }

    template <class T>
    void Put(T value) {
        // Compares the room that is left, so no pointer beyond the buffer is formed. One Grow is
        // enough, because doubling adds at least 256 bytes, far more than any number needs.
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) [[unlikely]]
            Grow();
        // A copy by bytes works at any address, while the cursor is often not aligned for T. The
        // bytes keep the order of the host.
        std::memcpy(cursor_, &value, sizeof(T));
        cursor_ += sizeof(T);
    }
    void PutV(std::uint64_t code) {
        // Seven bits go into each byte, lowest first, and the high bit says that more follow. 300
        // becomes 0xAC, 0x02; 0 still takes one byte.
        for (; code >= 0x80; code >>= 7) Put(static_cast<std::uint8_t>(code | 0x80));
        Put(static_cast<std::uint8_t>(code));
    }

    // Rewinds but keeps the buffer, so a second pass of the same size finds enough room and
    // allocates nothing.
    void Reset() {
        cursor_ = buffer_.get();
        end_ = cursor_ + size_;
    }
    // The view points into buffer_ and is good only until the next Grow or the end of the writer.
    std::span<const std::uint8_t> Data() const { return {buffer_.get(), cursor_}; }

private:
    [[gnu::noinline]] void Grow() {
        // Measured before the buffer is exchanged, while cursor_ still points into the old one.
        const std::size_t used = Data().size();
        auto larger = std::make_unique<std::uint8_t[]>(size_ * 2);
        std::memcpy(larger.get(), buffer_.get(), used);
        buffer_ = std::move(larger);
        size_ *= 2;
        // Reset takes the new buffer and the new size_, so both must be set by now. It also moves
        // the cursor to the start, which the next line makes up for.
        Reset();
        cursor_ += used;
    }

    std::unique_ptr<std::uint8_t[]> buffer_;
    std::size_t size_;
    std::uint8_t* cursor_ = nullptr;
    std::uint8_t* end_ = nullptr;
};

// Only views its bytes: their owner must outlive the reader and leave them in place.
class PlainReader {
public:
    explicit PlainReader(std::span<const std::uint8_t> data) : data_(data) { Reset(); }

    template <class T>
    T Get() {
        if (static_cast<std::size_t>(end_ - cursor_) < sizeof(T)) [[unlikely]]
            throw EOFException();
        T value;
        std::memcpy(&value, cursor_, sizeof(T));
        cursor_ += sizeof(T);
        return value;
    }
    std::uint64_t GetV() {
        std::uint64_t code = 0;
        for (int shift = 0;; shift += 7) {
            const auto byte = Get<std::uint8_t>();
            // Undoes PutV: 0xAC gives 44, and 0x02 shifted by 7 gives 256, together 300. The
            // widening before the shift keeps the bits above 32.
            code |= static_cast<std::uint64_t>(byte & 0x7F) << shift;
            if (byte < 0x80) return code;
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

enum class Width { Full, Short };

// As in the body of a message: one function for each class, which is given the stream.

template <Width V>
[[gnu::noinline]] void Write(PlainWriter& output, const Record& record) {
    output.Put(record.IsReady);
    output.Put(record.Kind);
    output.Put(record.Angle);
    output.Put(record.Score);
    output.Put(record.Flags);
    output.Put(record.Time);
    output.Put(record.Speed);
    output.Put(record.Distance);
    if constexpr (V == Width::Full) {
        output.Put(record.Team);
        output.Put(record.Owner);
        output.Put(record.Coins);
    } else {
        // ToCode makes the unsigned code that PutV cuts into bytes. Read has to pass the result of
        // GetV to FromCode with the type of the same field.
        output.PutV(VLQEdian::ToCode(record.Team));
        output.PutV(VLQEdian::ToCode(record.Owner));
        output.PutV(VLQEdian::ToCode(record.Coins));
    }
}

// V changes nothing in here; it lets WriteAll call both overloads alike. For a stream the width
// comes from SetUSE_VLQ.
template <Width V>
[[gnu::noinline]] void Write(IOutputStream& output, const Record& record) {
    output.PutBool(record.IsReady);
    output.PutU8(record.Kind);
    output.PutS16(record.Angle);
    output.PutS32(record.Score);
    output.PutU32(record.Flags);
    output.PutS64(record.Time);
    output.PutF32(record.Speed);
    output.PutF64(record.Distance);
    output.PutVS32(record.Team);
    output.PutVU32(record.Owner);
    output.PutVS64(record.Coins);
}

template <Width V>
[[gnu::noinline]] void Read(PlainReader& input, Record& record) {
    // Read as a byte and compared, since a bool must not be filled with a byte other than 0 or 1.
    record.IsReady = input.Get<std::uint8_t>() != 0;
    record.Kind = input.Get<std::uint8_t>();
    record.Angle = input.Get<std::int16_t>();
    record.Score = input.Get<std::int32_t>();
    record.Flags = input.Get<std::uint32_t>();
    record.Time = input.Get<std::int64_t>();
    record.Speed = input.Get<float>();
    record.Distance = input.Get<double>();
    if constexpr (V == Width::Full) {
        record.Team = input.Get<std::int32_t>();
        record.Owner = input.Get<std::uint32_t>();
        record.Coins = input.Get<std::int64_t>();
    } else {
        record.Team = VLQEdian::FromCode<std::int32_t>(input.GetV());
        record.Owner = VLQEdian::FromCode<std::uint32_t>(input.GetV());
        record.Coins = VLQEdian::FromCode<std::int64_t>(input.GetV());
    }
}

template <Width V>
[[gnu::noinline]] void Read(IInputStream& input, Record& record) {
    record.IsReady = input.GetBool();
    record.Kind = input.GetU8();
    record.Angle = input.GetS16();
    record.Score = input.GetS32();
    record.Flags = input.GetU32();
    record.Time = input.GetS64();
    record.Speed = input.GetF32();
    record.Distance = input.GetF64();
    record.Team = input.GetVS32();
    record.Owner = input.GetVU32();
    record.Coins = input.GetVS64();
}

// Gives the same values on each call, so all benchmarks handle equal data. The last three fields
// stay small for their types: Team is 0 to 4, Owner at most 255 and Coins at most 76500.
std::vector<Record> Records() {
    std::vector<Record> records;
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(kCount); ++i) {
        records.push_back({i % 2 == 0, 7, -90, i * 1000, 0xF0F0, i * 100000LL, 1.5f * i, 0.25 * i, i % 5,
                           static_cast<std::uint32_t>(i), i * 300LL});
    }
    return records;
}

void Report(benchmark::State& state, std::int64_t allocations) {
    state.SetItemsProcessed(state.iterations() * kNumbers);
    state.counters["allocations/number"] =
        static_cast<double>(allocations) / static_cast<double>(state.iterations() * kNumbers);
}

template <Width V, class Writer>
void WriteAll(benchmark::State& state, Writer& writer) {
    const std::vector<Record> records = Records();
    // An untimed pass lets the writer grow to its final size before allocations are counted.
    for (const Record& record : records) Write<V>(writer, record);
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        writer.Reset();
        for (const Record& record : records) Write<V>(writer, record);
        // Makes the compiler assume that the written memory is read, so it can't drop the stores.
        benchmark::ClobberMemory();
    }
    Report(state, AllocationCount() - before);
}

template <Width V, class Reader>
void ReadAll(benchmark::State& state, Reader& reader) {
    // Allocated before the count starts; the loop then overwrites the same records.
    std::vector<Record> records(kCount);
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        reader.Reset();
        for (Record& record : records) Read<V>(reader, record);
        benchmark::ClobberMemory();
    }
    Report(state, AllocationCount() - before);
}

template <Width V>
void WritePlainBuffer(benchmark::State& state) {
    PlainWriter writer;
    WriteAll<V>(state, writer);
}
template <Width V>
void WriteStream(benchmark::State& state) {
    MemoryOutputStream writer;
    // Must come before WriteAll, whose first pass already writes.
    writer.SetUSE_VLQ(V == Width::Short);
    WriteAll<V>(state, writer);
}
template <Width V>
void ReadPlainBuffer(benchmark::State& state) {
    PlainWriter writer;
    for (const Record& record : Records()) Write<V>(writer, record);
    // The writer must not be used from here on, as a Grow would leave the reader with freed
    // memory.
    PlainReader reader(writer.Data());
    ReadAll<V>(state, reader);
}
template <Width V>
void ReadStream(benchmark::State& state) {
    PlainWriter writer;
    for (const Record& record : Records()) Write<V>(writer, record);
    MemoryInputStream reader(MakeRef<MemoryStream>(writer.Data()));
    // Has to match the width of the bytes above; otherwise fixed numbers would be taken for codes,
    // or codes for fixed numbers.
    reader.SetUSE_VLQ(V == Width::Short);
    ReadAll<V>(state, reader);
}

BENCHMARK(WritePlainBuffer<Width::Full>);
BENCHMARK(WriteStream<Width::Full>);
BENCHMARK(ReadPlainBuffer<Width::Full>);
BENCHMARK(ReadStream<Width::Full>);
BENCHMARK(WritePlainBuffer<Width::Short>);
BENCHMARK(WriteStream<Width::Short>);
BENCHMARK(ReadPlainBuffer<Width::Short>);
BENCHMARK(ReadStream<Width::Short>);

}  // namespace
