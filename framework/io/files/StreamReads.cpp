#include "framework/io/files/StreamReads.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/stream/IOUtil.h"

namespace Varnis::IO::IOUtil {

std::vector<std::uint8_t> ReadToEnd(Stream& input) {
    const auto memory = MemoryStreamObjectPool::AllocAutoRelease();
    CopyTo(input, *memory);
    return memory->ToArray();
}

std::string ReadAllText(Stream& input) {
    return ReplaceInvalidUtf8(AsText(ReadToEnd(input)));
}

bool ReadTo(Stream& input, Stream& output, std::int64_t total_bytes,
            const std::function<bool(std::int32_t bytes)>& progress, std::int32_t buffer_size) {
    if (buffer_size < 1) throw ArgumentException("A copy needs a buffer.");
    const auto buffer = std::make_unique_for_overwrite<std::uint8_t[]>(static_cast<std::size_t>(buffer_size));
    for (std::int64_t left = total_bytes; left > 0;) {
        if (!progress(0)) return false;
        const std::int64_t wanted = std::min<std::int64_t>(buffer_size, left);
        const std::size_t count = input.Read({buffer.get(), static_cast<std::size_t>(wanted)});
        if (count == 0) throw EOFException("EOF of stream");
        if (!progress(static_cast<std::int32_t>(count))) return false;
        output.Write({buffer.get(), count});
        left -= static_cast<std::int64_t>(count);
    }
    output.Flush();
    return true;
}

Task<std::vector<std::uint8_t>> ReadExpectAsync(Ref<Stream> input, std::int32_t count) {
    return ThreadPool::Run(
        [](const Ref<Stream>& from, std::int32_t bytes) { return ReadExpect(*from, bytes); },
        std::move(input), count);
}

Task<std::vector<std::uint8_t>> ReadToEndAsync(Ref<Stream> input) {
    return ThreadPool::Run([](const Ref<Stream>& from) { return ReadToEnd(*from); }, std::move(input));
}

Task<> ReadToEndAsync(Ref<Stream> input, std::span<std::uint8_t> data) {
    return ThreadPool::Run(
        [](const Ref<Stream>& from, std::span<std::uint8_t> place) { ReadToEnd(*from, place); },
        std::move(input), data);
}

}  // namespace Varnis::IO::IOUtil
