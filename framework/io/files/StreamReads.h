#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/core/threading/Task.h"

// Longer reads from byte streams; the exact reads of single values stand in IOUtil.h.
namespace Varnis::IO::IOUtil {

// Everything from the stream's position to its end.
std::vector<std::uint8_t> ReadToEnd(Stream& input);
// The same as UTF-8. A byte-order mark stays.
std::string ReadAllText(Stream& input);

// Copies total_bytes in blocks of up to buffer_size. `progress` is called with 0 before a block is read, and
// with the block's size before it is written; if it returns false, the copy stops and returns false. An input
// that ends early raises EOFException.
bool ReadTo(Stream& input, Stream& output, std::int64_t total_bytes,
            const std::function<bool(std::int32_t bytes)>& progress, std::int32_t buffer_size);

// The same reads on the thread pool. Nothing else may use the stream until the task has ended.
Task<std::vector<std::uint8_t>> ReadExpectAsync(Ref<Stream> input, std::int32_t count);
Task<std::vector<std::uint8_t>> ReadToEndAsync(Ref<Stream> input);
// `data` must outlive the task.
Task<> ReadToEndAsync(Ref<Stream> input, std::span<std::uint8_t> data);

}  // namespace Varnis::IO::IOUtil
