/*
 * Keeps the driver, the platform and the archives of the process, and opens asset bundles through
 * the driver. Setting a driver also makes it the loader behind IO::Resource, so both refer to the
 * same object. A platform can be set only while the dummy is still in place. Bundles are read
 * through OpenBundle by way of the driver's own path lookup, and exceptions on that way end in the
 * log and a null result.
 */
#include "framework/engine/driver/EngineDriver.h"

#include <limits>
#include <utility>

#include "framework/core/base/Symbols.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"
#include "framework/engine/driver/ResourceSources.h"
#include "framework/engine/driver/StreamSource.h"
#include "framework/engine/tools/EngineLogger.h"
#include "framework/io/Resource.h"

namespace Varnis::Engine3D::Impl {

namespace {

using Engine::Application;
using Platform::DummyEnginePlatform;
using Platform::IEnginePlatform;

// The Ref is made on the first call and never destroyed, so it can still be reached while other
// statics are torn down at exit. The platform and the archives are kept in the same way.
Ref<EngineDriver>& Current() {
    static auto& instance = *new Ref<EngineDriver>;
    return instance;
}

// Starts with a dummy instead of null, so Platform() can dereference it before a real platform is
// set.
Ref<IEnginePlatform>& CurrentPlatform() {
    static auto& platform = *new Ref<IEnginePlatform>(MakeRef<DummyEnginePlatform>());
    return platform;
}

bool IsPlatformKnown() {
    return dynamic_cast<const DummyEnginePlatform*>(CurrentPlatform().Get()) == nullptr;
}

Ref<MPQ::MPQFileSystem>& Archives() {
    static auto& archives = *new Ref<MPQ::MPQFileSystem>;
    return archives;
}

// Gives null and leaves size untouched when the path leads to nothing. The length has to be read
// before the stream is moved into the source.
std::unique_ptr<Engine::IByteSource> OpenBundle(EngineDriver& driver, const std::string& path,
                                                std::int64_t& size) {
    Ref<IO::Stream> stream = EngineDriver::LOAD_ASSETBUNDLE_USE_STREAM
                                 ? driver.OpenStream(path)
                                 : ResourceSources::StreamOf(driver.LoadData(path));
    if (!stream) return nullptr;
    size = stream->Length();
    return std::make_unique<StreamSource>(std::move(stream));
}

void ReportBroken(std::string_view operation, const std::string& path, const std::exception& error) {
    Application::Current().Log().Error(std::string(operation) + " : Error " + path + "\n" + error.what());
}

}  // namespace

EngineDriver::EngineDriver() {
    Log::LoggerFactory::SetFactory(MakeRef<EngineLoggerFactory>());
    mDefaultLoader = MakeRef<IO::DefaultResourceLoader>(Application::Current().DataPath());
}

EngineDriver& EngineDriver::EngineInstance() {
    // Goes through SetEngineDriver, because assigning Current() alone would leave IO::Resource
    // without this loader.
    if (!Current()) SetEngineDriver(MakeRef<EngineDriver>());
    return *Current();
}

void EngineDriver::SetEngineDriver(Ref<EngineDriver> driver) {
    // The loader gets its copy first; after the move below, driver no longer refers to the object.
    IO::Resource::SetLoader(driver);
    Current() = std::move(driver);
}

// ---- The machine

IEnginePlatform& EngineDriver::Platform() {
    return *CurrentPlatform();
}

void EngineDriver::SetDirver(Ref<IEnginePlatform> platform) {
    if (IsPlatformKnown()) return;
    // typeid gives the class of the actual object only when applied to a reference to it, not to
    // the Ref. The platform must not be null here.
    const IEnginePlatform& installed = *platform;
    Application::Current().Log().Information("- Set Platform Driver : " + FullNameOf(typeid(installed)));
    CurrentPlatform() = std::move(platform);
}

void EngineDriver::SetDirver(const std::string& platformDriver) {
    using Engine3D_Android::EnginePlatformAndroid;
    if (IsPlatformKnown()) return;
    Engine::Log& log = Application::Current().Log();
    // So far, this is the only platform that can be made by its name.
    if (platformDriver != FullNameOf(typeid(EnginePlatformAndroid)))
        return log.Warning("- Can Not Create Platform Driver : " + platformDriver);
    SetDirver(MakeRef<EnginePlatformAndroid>());
    log.Information("- Create Platform Driver : " + platformDriver);
}

void EngineDriver::SetDirver() {
    // Makes the driver if there is none yet, so that its logger factory and resource loader are in
    // place before the platform is set.
    EngineInstance();
    SetDirver(IsIOS()       ? "Varnis.Engine3D_IOS.EnginePlatformIOS"
              : IsAndroid() ? "Varnis.Engine3D_Android.EnginePlatformAndroid"
                            : "Varnis.Engine3D_Win32.EnginePlatformWin32");
}

bool EngineDriver::IsWin32() {
    const Engine::Platform platform = Application::Current().Platform();
    return platform == Engine::Platform::WindowsEditor || platform == Engine::Platform::WindowsPlayer;
}
bool EngineDriver::IsIOS() {
    return Application::Current().Platform() == Engine::Platform::IPhone;
}
bool EngineDriver::IsAndroid() {
    return Application::Current().Platform() == Engine::Platform::Android;
}

// ---- Resources

void EngineDriver::AddFileSystem(Ref<MPQ::MPQFileSystem> fs) {
    Archives() = fs;
    IO::DefaultResourceLoader::SetMPQ(std::move(fs));
}

const Ref<MPQ::MPQFileSystem>& EngineDriver::FileSystem() {
    return Archives();
}

std::shared_ptr<Engine::BundleLoad> EngineDriver::LoadAssetBundle(const std::string& path,
                                                                  std::int64_t& size) {
    size = 0;
    try {
        // Loading goes on after this function returns, so the source is handed over to the load
        // together with its ownership.
        auto bytes = OpenBundle(*this, path, size);
        return bytes ? Application::Current().Bundles().LoadLater(std::move(bytes), path) : nullptr;
    } catch (const std::exception& error) {
        // OpenBundle may already have stored the length before LoadLater threw, and callers rely
        // on 0 for a failure.
        size = 0;
        ReportBroken("LoadAssetBundle", path, error);
        return nullptr;
    }
}

std::shared_ptr<Engine::BundleLoad> EngineDriver::LoadAssetBundle(const std::string& path) {
    std::int64_t size;
    return LoadAssetBundle(path, size);
}

std::shared_ptr<Engine::Bundle> EngineDriver::LoadAssetBundleImmediate(const std::string& path) {
    try {
        std::int64_t size;
        const auto bytes = OpenBundle(*this, path, size);
        // Here the source is only lent, since Load is done with it before bytes goes out of scope.
        return bytes ? Application::Current().Bundles().Load(*bytes) : nullptr;
    } catch (const std::exception& error) {
        ReportBroken("LoadAssetBundleImmediate", path, error);
        return nullptr;
    }
}

// ---- For updaters

std::int64_t EngineDriver::MPQAdapter::GetAvaliableSpace(const std::string&) {
    return std::numeric_limits<std::int64_t>::max();
}

std::int64_t EngineDriver::MPQAdapter::GetTotalSpace(const std::string&) {
    return std::numeric_limits<std::int64_t>::max();
}

std::unique_ptr<MPQ::MPQDriver> EngineDriver::MPQAdapterFactory::CreateDriver() {
    // Adapters have no state of their own, so each caller can own a fresh one.
    return std::make_unique<MPQAdapter>();
}

}  // namespace Varnis::Engine3D::Impl
