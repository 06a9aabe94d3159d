/*
 * Puts UI packages into the package list of the current Kui root. AddPackage takes them from a
 * bundle or, in the background, from loose files, while ResidentPackages starts its loads early
 * and AddResidentPackage collects them. The map additional_ steers it all: a tag in it counts as
 * added, even if loading failed, and its value tells UnloadAssets and ReloadAssets whether there
 * is work to do. Bundles opened by LoadUIAssetsBundle stay in loadedAsset_ until RemovePackage
 * disposes of them.
 */
#include "app/ui/UIPackageManager.h"

#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/core/WavDecoder.h"
#include "app/ui/Utilities.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/driver/StreamSource.h"
#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/io/Resource.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"

namespace Quen {

using Kavra::Client::Engine::PathIndexer;
namespace Resource = Varnis::IO::Resource;

using Varnis::Engine3D::Impl::StreamSource;

namespace {

constexpr const char* kFont = "/res/font/game.ab";

// Only the bundle's address is put in lower case: package "Shop" gives a path that ends in
// "/shop.ab". Loose files keep their case, see AddPackageAsync.
std::string UrlOf(const std::string& package) {
    return "/" + Varnis::ToLower(PathIndexer::UiDir + "/" + package + ".ab");
}

void LogFailure(const UIBaseInfo& info, const char* error) {
    Log().ErrorFormat("无法加载 Package: {0}/{1} \n:{2}", info.PackageName(), info.TagName, error);
}

// Takes a function instead of a bundle, so that an exception while the bundle is being opened is
// caught and logged here as well.
void AddBundle(const UIBaseInfo& info, const auto& load) {
    try {
        Kui::AddPackage(Kui::Root::Current().Packages(), info.PackageName(), load());
    } catch (const std::exception& error) {
        LogFailure(info, error.what());
    }
}

// Starts to load in the background. Null when there is no such file.
std::shared_ptr<Engine::BundleLoad> LoadLater(const std::string& url) {
    const auto stream = Code::System::AB::ABSystemImpl::TryOpenStream(url);
    if (!stream) return nullptr;
    return Engine::Application::Current().Bundles().LoadLater(std::make_unique<StreamSource>(stream), url);
}

// Null when there is no such file.
Varnis::Task<std::shared_ptr<Engine::Asset>> LoadResourceAsync(std::string name, std::string extension) {
    // The extension brings its own dot, so the two are simply joined. Whatever is not ".wav" is
    // read as a texture. Both strings are parameters by value, since the coroutine may still need
    // them after its caller has gone on.
    const auto bytes = co_await Resource::LoadDataAsync(PathOfUi(name + extension));
    if (!bytes) co_return nullptr;
    if (extension == ".wav") co_return WavDecoder::Decode(*bytes);
    co_return Engine::Texture::Read(*bytes);
}

}  // namespace

std::string PathOfUi(std::string_view file) {
    // The editor reads them from the project's folder; the game has them beside its bundles.
    const bool isEditor = Engine::Application::Current().Platform() == Engine::Platform::WindowsEditor;
    const std::string root = isEditor ? "" : Code::System::AB::ABSystemImpl::RootPath + "/";
    return root + PathIndexer::UiDir + "/" + std::string(file);
}

void UIPackageManager::AddPackage(UITag tag, bool bAsync) {
    const UIBaseInfo& info = Utilities::GetUIInfo(tag);
    // The tag is entered before anything is loaded. A second call therefore stops here, even while
    // a background load is still running or after one that failed.
    if (!additional_.emplace(tag, true).second) return;
    // Nobody waits for this task, which is why AddPackageAsync catches and logs its own errors.
    if (bAsync) return static_cast<void>(AddPackageAsync(info));
    AddBundle(info, [&] { return LoadUIAssetsBundle(info.PackageName())->Bundle(); });
}

void ResidentPackages::Init() {
    font_ = LoadLater(kFont);
    for (const UITag tag : {UITag::Common, UITag::Common2})
        loads_.emplace_back(tag, LoadLater(UrlOf(Utilities::GetUIInfo(tag).PackageName())));
}

// Hands out the font once: the exchange empties font_, so a second call throws just as a missing
// file, a load without a bundle or a bundle without "game" does.
std::shared_ptr<Engine::FontAsset> ResidentPackages::TakeFont() {
    const auto load = std::exchange(font_, nullptr);
    if (load) Engine::Application::Current().Bundles().Hurry(*load);
    const auto bundle = load ? load->Bundle() : nullptr;
    const auto font = bundle ? bundle->Find<Engine::FontAsset>("game") : nullptr;
    if (!font) throw Varnis::IOException("There are no letters in " + std::string(kFont));
    return font;
}

void UIPackageManager::AddResidentPackage() {
    for (const auto& [tag, load] : ResidentPackages::Instance().Take()) {
        // Without a bundle to read early, the package takes the ordinary way. The tag must not be
        // entered before this call, or AddPackage would return at once.
        if (!load) {
            AddPackage(tag);
            continue;
        }
        additional_.emplace(tag, true);
        Engine::Application::Current().Bundles().Hurry(*load);
        // This bundle does not go into loadedAsset_, so RemovePackage would find none to dispose
        // of for these tags.
        if (load->Bundle()) AddBundle(Utilities::GetUIInfo(tag), [&] { return load->Bundle(); });
    }
}

UIPackageManager::WrapBundle UIPackageManager::LoadUIAssetsBundle(const std::string& packageName) {
    // Creates an empty entry for a new name, which the next line fills. If GetBundle throws, the
    // entry stays empty and a later call tries again.
    WrapBundle& bundle = loadedAsset_[packageName];
    if (!bundle) bundle = Code::System::AB::ABSystem::GetBundle(UrlOf(packageName));
    return bundle;
}

Varnis::Task<> UIPackageManager::AddPackageAsync(const UIBaseInfo& info) {
    const std::string name = info.PackageName();
    try {
        const auto bytes = co_await Resource::LoadDataAsync(PathOfUi(name + "_fui.bytes"));
        if (!bytes) throw Varnis::IOException("There is no such file.");
        // LoadResourceAsync is handed over as the loader for the package's pictures and sounds;
        // only the description has been read at this point.
        Kui::Root::Current().Packages().Add(*bytes, name, LoadResourceAsync);
    } catch (const std::exception& error) {
        LogFailure(info, error.what());
    }
}

// Takes the package out of the list before its bundle is disposed of. Erasing the tag lets
// AddPackage load it again. Packages from loose files have no entry in loadedAsset_ and are
// finished at the early return.
void UIPackageManager::RemovePackage(UITag tag) {
    const std::string name = Utilities::GetUIInfo(tag).PackageName();
    Kui::Root::Current().Packages().Remove(name);
    additional_.erase(tag);
    const auto bundle = loadedAsset_.find(name);
    if (bundle == loadedAsset_.end()) return;
    bundle->second.Dispose();
    loadedAsset_.erase(bundle);
}

void UIPackageManager::UnloadAssets(UITag tag) {
    const auto added = additional_.find(tag);
    if (added == additional_.end() || !added->second) return;
    try {
        Kui::Root::Current().Packages().UnloadAssets(Utilities::GetUIInfo(tag).PackageName());
        // Changed only after the call has succeeded, so that a failed unload can be repeated.
        added->second = false;
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
}

void UIPackageManager::ReloadAssets(UITag tag) {
    const auto added = additional_.find(tag);
    // Assets that are still loaded are left alone. As in UnloadAssets, the flag follows only when
    // the work is done, so a failed reload can be tried again.
    if (added != additional_.end() && added->second) return;
    try {
        Kui::Root::Current().Packages().ReloadAssets(Utilities::GetUIInfo(tag).PackageName());
        additional_[tag] = true;
    } catch (const std::exception& error) {
        Log().ErrorFormat("资源加载错误，{0}", error.what());
    }
}

}  // namespace Quen
