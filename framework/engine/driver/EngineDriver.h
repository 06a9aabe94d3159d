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

// Connects the framework with the engine: the platform, everything that is read by path, and the drawing of
// the 2D runtime (DrawingDriver). Main thread only. Any thread may call LoadData and OpenStream for paths
// that do not lead to the web.
//
// The beginning of a path, in small letters, tells where the resource is looked for:
//
//     res://…                  what the program has built in (Engine::BuiltInAssets), as PlainBytes; the name
//                              goes up to the last "."
//     jar://…                  the installed package of the app
//     http://…  https://…      the web
//
// On Android, paths below PackagedDataPath lead into the package, too. Any other path is looked for in the
// test folder, then in what is built in, then by a DefaultResourceLoader.
class EngineDriver : public DrawingDriver, public IO::IResourceLoader {
public:
    static constexpr std::string_view PREFIX_RES = IO::DefaultResourceLoader::PREFIX_RES;
    static constexpr std::string_view PREFIX_JAR = "jar://";
    static constexpr std::string_view PREFIX_MPQ = IO::DefaultResourceLoader::PREFIX_MPQ;
    static constexpr std::string_view PREFIX_FILE = IO::DefaultResourceLoader::PREFIX_FILE;
    static constexpr std::string_view PREFIX_HTTP = IO::DefaultResourceLoader::PREFIX_HTTP;
    static constexpr std::string_view PREFIX_HTTPS = IO::DefaultResourceLoader::PREFIX_HTTPS;

    // Whether the log tells where data was found, and what was not found anywhere.
    inline static bool IsDebug = false;
    // Whether bundles are read piece by piece, or as a whole.
    inline static bool LOAD_ASSETBUNDLE_USE_STREAM = true;

    // The driver of the program, which is made on first use. From then on, IO::Resource reads through it, and
    // new updaters get its MPQAdapter.
    static EngineDriver& EngineInstance();
    // Replaces the present driver.
    static void SetEngineDriver(Ref<EngineDriver> driver);

    // Needs an application, whose DataPath becomes the root of the DefaultResourceLoader. Loggers that are
    // made from now on write to the application's log.
    EngineDriver();

    // ---- The machine

    static Platform::IEnginePlatform& Platform();
    // Only the first platform counts, for the whole life of the process. Later ones are ignored.
    static void SetDirver(Ref<Platform::IEnginePlatform> platform);
    // The same with a new object of the class with this name. Without a name, it is the class for this
    // machine.
    static void SetDirver(const std::string& platformDriver);
    static void SetDirver();

    static bool IsWin32();
    static bool IsIOS();
    static bool IsAndroid();

    // ---- Where resources lie

    // From now on, everything that is read by path is looked for in these archives as well.
    static void AddFileSystem(Ref<MPQ::MPQFileSystem> fs);
    // Null before AddFileSystem.
    static const Ref<MPQ::MPQFileSystem>& FileSystem();
    // A folder for developers. Paths that lead neither into the program or its package nor to the web are
    // looked for there first. While the folder exists, LoadDataAsync looks for them nowhere else.
    static void SetTestDataPath(std::string path);

    // What is built into the program under this path. The path needs an ending, which is not compared. Null
    // when there is no such T.
    template <class T>
    static std::shared_ptr<T> LoadFromResources(std::string_view path) {
        const std::string_view name = NameInResources(path);
        if (name.empty() || !Engine::Application::Exists()) return nullptr;
        return Engine::Application::Current().BuiltIn().Find<T>(name);
    }
    // The same for code that waits. The task has already ended when this returns.
    template <class T>
    static Task<std::shared_ptr<T>> LoadFromResourcesAsync(std::string_view path) {
        return Task<std::shared_ptr<T>>::FromResult(LoadFromResources<T>(path));
    }

    // ---- IResourceLoader

    std::string PathRoot() const override { return mDefaultLoader->PathRoot(); }
    void SetPathRoot(std::string_view root) override { mDefaultLoader->SetPathRoot(root); }
    std::string GetParent(std::string_view path) override { return mDefaultLoader->GetParent(path); }

    // For an address on the web, the stream has the text of the answer as UTF-8.
    Ref<IO::Stream> OpenStream(std::string_view path) override;
    // The task has already ended when this returns.
    Task<Ref<IO::Stream>> OpenStreamAsync(std::string path) override;
    IO::ResourceData LoadData(std::string_view path) override;
    Task<IO::ResourceData> LoadDataAsync(std::string path) override;

    IO::ResourceNames ListFiles(std::string_view path, bool fullPath) override {
        return mDefaultLoader->ListFiles(path, fullPath);
    }
    IO::ResourceNames ListDirectories(std::string_view path, bool fullPath) override {
        return mDefaultLoader->ListDirectories(path, fullPath);
    }

    // ---- Bundles. A broken one is an error in the log that names the path.

    // Loads in the background. `size` is the length of the file in bytes. Null, and 0 in `size`, when there
    // is no such file.
    virtual std::shared_ptr<Engine::BundleLoad> LoadAssetBundle(const std::string& path, std::int64_t& size);
    std::shared_ptr<Engine::BundleLoad> LoadAssetBundle(const std::string& path);
    // Loads before it returns. Null when there is no such file, or when it is broken.
    virtual std::shared_ptr<Engine::Bundle> LoadAssetBundleImmediate(const std::string& path);

    // ---- For updaters

    // Tells updaters that there is always enough space.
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
    // The name of something that is built in; empty for a path without an ending.
    static std::string_view NameInResources(std::string_view path);

    Ref<IO::DefaultResourceLoader> mDefaultLoader;
    MPQAdapterFactory updaterDrivers_;
};

}  // namespace Varnis::Engine3D::Impl
