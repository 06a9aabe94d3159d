#include "framework/io/stream/VLQEdian.h"

#include <array>
#include <span>

namespace Varnis::IO::VLQEdian {

namespace {

void Put(Stream& output, std::uint64_t code) {
    std::array<std::uint8_t, 10> bytes;
    WriteCode(code, bytes.data());
    output.Write(std::span(bytes).first(SizeOfCode(code)));
}

template <class T>
T Get(Stream& input) {
    return FromCode<T>(ReadCode([&input] { return input.ReadByte(); }));
}

}  // namespace

void PutVU32(Stream& output, std::uint32_t value) {
    Put(output, ToCode(value));
}
void PutVU64(Stream& output, std::uint64_t value) {
    Put(output, ToCode(value));
}
void PutVS32(Stream& output, std::int32_t value) {
    Put(output, ToCode(value));
}
void PutVS64(Stream& output, std::int64_t value) {
    Put(output, ToCode(value));
}

std::uint32_t GetVU32(Stream& input) {
    return Get<std::uint32_t>(input);
}
std::uint64_t GetVU64(Stream& input) {
    return Get<std::uint64_t>(input);
}
std::int32_t GetVS32(Stream& input) {
    return Get<std::int32_t>(input);
}
std::int64_t GetVS64(Stream& input) {
    return Get<std::int64_t>(input);
}

}  // namespace Varnis::IO::VLQEdian
