#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "framework/engine/driver/IEnginePlatform.h"
#include "framework/engine/driver/WWWHelper.h"
#include "platform/engine/JavaSide.h"

namespace Varnis::Engine3D_Android {

// Reads the package of the app through the Java side. What fails there raises a JavaError.
class AndroidWWWHelper final : public Engine3D::Impl::WWWHelper {
public:
    bool isFileExists(const std::string& path) override;
    IO::ResourceData getJavaData(const std::string& path) override;

private:
    // Opened when it is first needed.
    std::shared_ptr<Engine::IJavaClass> helper();

    std::mutex mutex_;
    std::shared_ptr<Engine::IJavaClass> helper_;  // under the mutex
};

// What the engine driver needs of an Android device. It brings the way to the files in the app's package.
class EnginePlatformAndroid final : public Engine3D::Platform::IEnginePlatform {
private:
    AndroidWWWHelper packageFiles_;
};

}  // namespace Varnis::Engine3D_Android
