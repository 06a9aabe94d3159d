#pragma once

#include <cstdint>
#include <span>

#include "framework/archive/updater/MPQUpdater.h"

namespace Varnis::Zarcle {

// Unpacks zlib streams. What is damaged or ends too early raises an IOException.
class Unzip {
public:
    // The file of a download into that of its archive, which it replaces. False when the updater is being
    // disposed; the archive is incomplete then. Drivers find this by its name, so that they work without it.
    static bool Zarcle_RunUnzipMPQ(const MPQ::Updater::MPQUpdater& updater,
                                   const MPQ::Updater::RemoteFileInfo& zip_file,
                                   const MPQ::Updater::RemoteFileInfo& mpq_file,
                                   Concurrent::AtomicLong& current_unzip_bytes);

    // As many bytes as `dst` takes.
    static bool Zarcle_DecompressZ(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst);
};

}  // namespace Varnis::Zarcle

// Known by name, and what it is called with.
DESCRIBE_TYPE(Varnis::Zarcle::Unzip);
DESCRIBE_TYPE(Varnis::MPQ::Updater::MPQUpdater);
DESCRIBE_TYPE(Varnis::MPQ::Updater::RemoteFileInfo);
DESCRIBE_TYPE(Varnis::Concurrent::AtomicLong);
