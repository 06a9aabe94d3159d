#include "framework/io/files/Zip.h"

#include <array>
#include <atomic>
#include <cstddef>
#include <exception>
#include <string>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/GZipCompress.h"

namespace Varnis::IO::IOUtil {

namespace {

std::atomic<std::int64_t> unzipLimit{64 << 20};

template <class Operation>
std::optional<std::vector<std::uint8_t>> OrNothing(Operation operation) {
    try {
        return operation();
    } catch (...) {
        ExceptionExt::PrintStackTrace(std::current_exception());
        return std::nullopt;
    }
}

}  // namespace

void Zip(Stream& src, Stream& dst) {
    GZipCompress::Compress(src, dst);
    dst.Flush();
}

void Unzip(Stream& src, Stream& dst) {
    GZipCompress::Decompress(src, dst);
    dst.Flush();
}

std::optional<std::vector<std::uint8_t>> Zip(std::span<const std::uint8_t> data) {
    return OrNothing([&] { return GZipCompress::Compress(data); });
}

std::optional<std::vector<std::uint8_t>> Unzip(std::span<const std::uint8_t> data) {
    return OrNothing([&] {
        MemoryStream input(data);
        GZipStream member(Borrow(input), CompressionMode::Decompress);
        const auto output = MemoryStreamObjectPool::AllocAutoRelease();
        std::array<std::uint8_t, 16384> block;
        while (const std::size_t count = member.Read(block)) {
            if (output->Length() + static_cast<std::int64_t>(count) > UnzipLimit())
                throw IOException("Unzip overflow : " + std::to_string(UnzipLimit()));
            output->Write(std::span(block).first(count));
        }
        return output->ToArray();
    });
}

std::int64_t UnzipLimit() noexcept {
    return unzipLimit;
}
void SetUnzipLimit(std::int64_t bytes) noexcept {
    unzipLimit = bytes;
}

}  // namespace Varnis::IO::IOUtil
