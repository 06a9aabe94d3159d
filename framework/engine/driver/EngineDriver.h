#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/updater/MPQDriver.h"
#include "framework/core/base/Ref.h"
#include "framework/engine/driver/IEnginePlatform.h"
#include "framework/engine/driver/images/DrawingDriver.h"
#include "framework/io/DefaultResourceLoader.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Impl {

// Adapts the framework to the engine: the platform under it, everything that is read by path, and the
// drawing of the 2D runtime (DrawingDriver). Main thread only, except LoadData and OpenStream for what is not
// on the web.
//
// The beginning of a path tells where it is looked for, in small letters:
//
//     res://…                  what the program has built in (Engine::BuiltInAssets), as PlainBytes; the name
//                              goes up to the last "."
//     jar://…                  the installed package of the app
//     http://…  https://…      the web
//
// On Android, what lies below PackagedDataPath is in the package, too. Any other path is looked for in the
// test folder, among what is built in, and by a DefaultResourceLoader.
class EngineDriver : public DrawingDriver, public IO::IResourceLoader {
public:
    static constexpr std::string_view PREFIX_RES = IO::DefaultResourceLoader::PREFIX_RES;
    static constexpr std::string_view PREFIX_JAR = "jar://";
    static constexpr std::string_view PREFIX_MPQ = IO::DefaultResourceLoader::PREFIX_MPQ;
    static constexpr std::string_view PREFIX_FILE = IO::DefaultResourceLoader::PREFIX_FILE;
    static constexpr std::string_view PREFIX_HTTP = IO::DefaultResourceLoader::PREFIX_HTTP;
    static constexpr std::string_view PREFIX_HTTPS = IO::DefaultResourceLoader::PREFIX_HTTPS;

    // Tells in the log where data was found, and what was not found anywhere.
    inline static bool IsDebug = false;
    // Whether bundles are read bit by bit, or as a whole.
    inline static bool LOAD_ASSETBUNDLE_USE_STREAM = true;

    // Made when somebody first asks, which is after the update of the first scene. From then on it is behind
    // IO::Resource, and new updaters get its MPQAdapter.
    static EngineDriver& EngineInstance();
    // Takes the place of the present one.
    static void SetEngineDriver(Ref<EngineDriver> driver);

    // Needs an application; its DataPath becomes the root of the DefaultResourceLoader. Loggers that somebody
    // asks for from now on write to its log.
    EngineDriver();

    // ---- The machine

    static Platform::IEnginePlatform& Platform();
    // Counts once, for the life of the process. Later platforms are ignored.
    static void SetDirver(Ref<Platform::IEnginePlatform> platform);
    // The same with a new object of the class of that name, and with that of the running platform.
    static void SetDirver(const std::string& platformDriver);
    static void SetDirver();

    static bool IsWin32();
    static bool IsIOS();
    static bool IsAndroid();

    // ---- Where resources lie

    // From now on, everything that is read by path finds what is in these archives.
    static void AddFileSystem(Ref<MPQ::MPQFileSystem> fs);
    // Null before AddFileSystem.
    static const Ref<MPQ::MPQFileSystem>& FileSystem();
    // A folder of developers, in which plain paths are looked for first. While it exists, LoadDataAsync looks
    // for them nowhere else.
    static void SetTestDataPath(std::string path);

    // What is built in, by its path with an ending, which does not count. Null when there is no such T.
    template <class T>
    static std::shared_ptr<T> LoadFromResources(std::string_view path) {
        const std::string_view name = NameInResources(path);
        if (name.empty() || !Engine::Application::Exists()) return nullptr;
        return Engine::Application::Current().BuiltIn().Find<T>(name);
    }

    // ---- IResourceLoader

    std::string PathRoot() const override { return mDefaultLoader->PathRoot(); }
    void SetPathRoot(std::string_view root) override { mDefaultLoader->SetPathRoot(root); }
    std::string GetParent(std::string_view path) override { return mDefaultLoader->GetParent(path); }

    // From the web it is the text of the answer, as UTF-8.
    Ref<IO::Stream> OpenStream(std::string_view path) override;
    // Has ended already.
    Task<Ref<IO::Stream>> OpenStreamAsync(std::string path) override;
    IO::ResourceData LoadData(std::string_view path) override;
    Task<IO::ResourceData> LoadDataAsync(std::string path) override;

    IO::ResourceNames ListFiles(std::string_view path, bool fullPath) override {
        return mDefaultLoader->ListFiles(path, fullPath);
    }
    IO::ResourceNames ListDirectories(std::string_view path, bool fullPath) override {
        return mDefaultLoader->ListDirectories(path, fullPath);
    }

    // ---- Bundles. What is broken is an error in the log that names the path.

    // In the background. Null when there is no such file, and `size` 0.
    virtual std::shared_ptr<Engine::BundleLoad> LoadAssetBundle(const std::string& path, std::int64_t& size);
    std::shared_ptr<Engine::BundleLoad> LoadAssetBundle(const std::string& path);
    // At once. Null when there is none, or it is broken.
    virtual std::shared_ptr<Engine::Bundle> LoadAssetBundleImmediate(const std::string& path);

    // ---- For updaters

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
    // Empty for a path without an ending.
    static std::string_view NameInResources(std::string_view path);

    Ref<IO::DefaultResourceLoader> mDefaultLoader;
    MPQAdapterFactory updaterDrivers_;
};

}  // namespace Varnis::Engine3D::Impl
