#pragma once

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/updater/MPQDriver.h"
#include "framework/core/base/Ref.h"
#include "framework/engine/driver/IEnginePlatform.h"

namespace Varnis::Engine3D::Impl {

// Adapts the framework to the engine: the platform under it, and the archives from which resources are read.
// Main thread only.
class EngineDriver {
public:
    // Made when somebody first asks, which is after the update of the first scene. From then on, new updaters
    // get its MPQAdapter.
    static EngineDriver& EngineInstance();

    static Platform::IEnginePlatform& Platform();
    // Counts once, for the life of the process. Later platforms are ignored.
    static void SetDirver(Ref<Platform::IEnginePlatform> platform);

    // From now on, everything that is read by path finds what is in these archives.
    static void AddFileSystem(Ref<MPQ::MPQFileSystem> fs);

    // Says that there is always enough space.
    class MPQAdapter : public MPQ::MPQDriver {
    public:
        std::int64_t GetAvaliableSpace(const std::string& path) override;
        std::int64_t GetTotalSpace(const std::string& path) override;
    };
    class MPQAdapterFactory : public MPQ::MPQDriverFactory {
    public:
        std::unique_ptr<MPQ::MPQDriver> CreateDriver() override;
    };

private:
    EngineDriver() = default;

    MPQAdapterFactory updaterDrivers_;
};

}  // namespace Varnis::Engine3D::Impl
