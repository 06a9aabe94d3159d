#include "framework/archive/zip/Unzip.h"

#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/types/FunctionAccess.h"
#include "framework/core/types/Value.h"
#include "framework/io/files/StreamReads.h"
#include "framework/io/stream/IOUtil.h"

namespace Varnis {

namespace {

using MPQ::Updater::MPQUpdater;
using MPQ::Updater::RemoteFileInfo;

// In bytes: so few that they are still in the processor's cache when they are written.
constexpr std::int32_t kBlock = 128 << 10;

bool UnzipByName(Ref<MPQUpdater> updater, RemoteFileInfo zip_file, RemoteFileInfo mpq_file,
                 Ref<Concurrent::AtomicLong> current_unzip_bytes) {
    return Zarcle::Unzip::Zarcle_RunUnzipMPQ(*updater, zip_file, mpq_file, *current_unzip_bytes);
}

}  // namespace

const TypeInfo& TypeEntry<Zarcle::Unzip>::Get() {
    static constexpr RoutineInfo routines[] = {RoutineOf<&UnzipByName>("Zarcle_RunUnzipMPQ")};
    static const auto& type = *new TypeInfo({.FullName = "Varnis.Zarcle.Unzip", .Routines = routines});
    return type;
}
const TypeInfo& TypeEntry<MPQUpdater>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.MPQ.Updater.MPQUpdater"});
    return type;
}
const TypeInfo& TypeEntry<RemoteFileInfo>::Get() {
    static const auto& type =
        *new TypeInfo({.Kind = TypeKind::Struct, .FullName = "Varnis.MPQ.Updater.MPQUpdater+RemoteFileInfo"});
    return type;
}
const TypeInfo& TypeEntry<Concurrent::AtomicLong>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.Concurrent.AtomicLong"});
    return type;
}

}  // namespace Varnis

namespace Varnis::Zarcle {

bool Unzip::Zarcle_RunUnzipMPQ(const MPQUpdater& updater, const RemoteFileInfo& zip_file,
                               const RemoteFileInfo& mpq_file, Concurrent::AtomicLong& current_unzip_bytes) {
    IO::FileStream input(zip_file.file, IO::FileMode::Read);
    IO::FileStream output(mpq_file.file, IO::FileMode::Create);
    IO::GZipStream inflated(IO::Borrow(input), IO::CompressionMode::Decompress, IO::CompressionFormat::ZLib,
                            kBlock);
    const auto progress = [&](std::int32_t bytes) {
        current_unzip_bytes += bytes;
        return !updater.IsDisposing();
    };
    const bool isWhole = IO::IOUtil::ReadTo(inflated, output, mpq_file.size, progress, kBlock);
    output.Dispose();
    return isWhole;
}

bool Unzip::Zarcle_DecompressZ(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst) {
    IO::MemoryStream input(src);
    IO::GZipStream inflated(IO::Borrow(input), IO::CompressionMode::Decompress, IO::CompressionFormat::ZLib);
    IO::IOUtil::ReadToEnd(inflated, dst);
    return true;
}

}  // namespace Varnis::Zarcle
