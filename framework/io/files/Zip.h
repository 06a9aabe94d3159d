#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "framework/core/stream/Stream.h"

// Data in the gzip format; see GZipStream.
namespace Varnis::IO::IOUtil {

// Both read from the source's position to its end, or to the end of its gzip data, and leave both streams
// open.
void Zip(Stream& src, Stream& dst);
void Unzip(Stream& src, Stream& dst);

// For data that may be broken: nothing if it fails, and the error goes to the log.
std::optional<std::vector<std::uint8_t>> Zip(std::span<const std::uint8_t> data);
std::optional<std::vector<std::uint8_t>> Unzip(std::span<const std::uint8_t> data);

// The most bytes that the last form of Unzip unpacks, at first 64 MiB; more is an error. A small block can
// hold a very long row of equal bytes. Set it only at start-up.
std::int64_t UnzipLimit() noexcept;
void SetUnzipLimit(std::int64_t bytes) noexcept;

}  // namespace Varnis::IO::IOUtil
