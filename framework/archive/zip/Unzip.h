#pragma once

#include <cstdint>
#include <span>

#include "framework/archive/updater/MPQUpdater.h"

namespace Varnis::Zarcle {

// Unpacks zlib streams. A stream that is damaged or ends too early raises an IOException.
class Unzip {
public:
    // Unpacks the file of a download into the file of its archive, which is replaced. False when the updater
    // is being disposed; the archive is then incomplete. Drivers find this function by its name, so that they
    // can do without this class.
    static bool Zarcle_RunUnzipMPQ(const MPQ::Updater::MPQUpdater& updater,
                                   const MPQ::Updater::RemoteFileInfo& zip_file,
                                   const MPQ::Updater::RemoteFileInfo& mpq_file,
                                   Concurrent::AtomicLong& current_unzip_bytes);

    // Fills `dst` with unpacked bytes.
    static bool Zarcle_DecompressZ(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst);
};

}  // namespace Varnis::Zarcle

// The class that is found by its name, and the types of the arguments.
DESCRIBE_TYPE(Varnis::Zarcle::Unzip);
DESCRIBE_TYPE(Varnis::MPQ::Updater::MPQUpdater);
DESCRIBE_TYPE(Varnis::MPQ::Updater::RemoteFileInfo);
DESCRIBE_TYPE(Varnis::Concurrent::AtomicLong);
