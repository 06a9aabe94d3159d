#pragma once

#include <cstdint>

#include "benchmarks/framework/io/PlainBytes.h"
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
    // The codecs with varints (`true`) write the next three as varints.
    std::int32_t Team;
    std::uint32_t Owner;
    std::int64_t Coins;
};

void Write(Varnis::IO::IOutputStream& output, const Record& record);
void Write(PlainWriter<false>& output, const Record& record);
void Write(PlainWriter<true>& output, const Record& record);

void Read(Varnis::IO::IInputStream& input, Record& record);
void Read(PlainReader<false>& input, Record& record);
void Read(PlainReader<true>& input, Record& record);

}  // namespace Samples
