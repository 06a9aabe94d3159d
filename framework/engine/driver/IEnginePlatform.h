#pragma once

#include <cstdint>
#include <span>

#include "framework/archive/zip/Unzip.h"

namespace Varnis::Engine3D::Platform {

// What the engine driver leaves to the machine. A platform that has a faster way than ours replaces it.
class IEnginePlatform {
public:
    using AtomicLong = Concurrent::AtomicLong;
    using MPQUpdater = MPQ::Updater::MPQUpdater;
    using RemoteFileInfo = MPQ::Updater::RemoteFileInfo;

    virtual ~IEnginePlatform() = default;

    // As those of Zarcle::Unzip.
    virtual bool NativeDecompressFile(const MPQUpdater& updater, const RemoteFileInfo& zip_file,
                                      const RemoteFileInfo& mpq_file, AtomicLong& current_unzip_bytes) {
        return Zarcle::Unzip::Zarcle_RunUnzipMPQ(updater, zip_file, mpq_file, current_unzip_bytes);
    }
    virtual bool NativeDecompressMemory(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst) {
        return Zarcle::Unzip::Zarcle_DecompressZ(src, dst);
    }
};

// Holds the place until the platform is known.
class DummyEnginePlatform final : public IEnginePlatform {};

}  // namespace Varnis::Engine3D::Platform
