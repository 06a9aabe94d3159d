#include "app/ui/UIPackageManager.h"

#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/resource/ABSystemImpl.h"
#include "framework/io/Resource.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "platform/engine/Application.h"

namespace Quen {

using Code::System::AB::ABSystemImpl;
using Kavra::Client::Engine::PathIndexer;
namespace Resource = Varnis::IO::Resource;

std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& path) {
    const auto bytes = Resource::LoadData(ABSystemImpl::RootPath + path);
    if (!bytes) throw Varnis::IOException("There is no bundle " + path);
    return Engine::Application::Current().Bundles().Load(
        Engine::ByteSource(std::as_bytes(std::span(*bytes))));
}

void UIPackageManager::AddPackage(UITag tag) {
    const UIBaseInfo& info = Utilities::GetUIInfo(tag);
    if (!additional_.emplace(tag, true).second) return;
    const std::string name = info.PackageName();
    try {
        Kui::AddPackage(Kui::Root::Current().Packages(), name, LoadUIAssetsBundle(name));
    } catch (const std::exception& error) {
        Log().ErrorFormat("无法加载 Package: {0}/{1} \n:{2}", name, info.TagName, error.what());
    }
}

void UIPackageManager::AddResidentPackage() {
    AddPackage(UITag::Common);
    AddPackage(UITag::Common2);
}

const std::shared_ptr<Engine::Bundle>& UIPackageManager::LoadUIAssetsBundle(const std::string& packageName) {
    std::shared_ptr<Engine::Bundle>& bundle = loadedAsset_[packageName];
    if (bundle) return bundle;
    const std::string path =
        "/" + Varnis::ToLower(Resource::CombinePath({PathIndexer::UiDir, packageName + ".ab"}));
    return bundle = LoadBundle(path);
}

void UIPackageManager::RemovePackage(UITag tag) {
    const std::string name = Utilities::GetUIInfo(tag).PackageName();
    Kui::Root::Current().Packages().Remove(name);
    additional_.erase(tag);
    loadedAsset_.erase(name);
}

void UIPackageManager::UnloadAssets(UITag tag) {
    const auto added = additional_.find(tag);
    if (added == additional_.end() || !added->second) return;
    try {
        Kui::Root::Current().Packages().UnloadAssets(Utilities::GetUIInfo(tag).PackageName());
        added->second = false;
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
}

void UIPackageManager::ReloadAssets(UITag tag) {
    const auto added = additional_.find(tag);
    if (added != additional_.end() && added->second) return;
    try {
        Kui::Root::Current().Packages().ReloadAssets(Utilities::GetUIInfo(tag).PackageName());
        additional_[tag] = true;
    } catch (const std::exception& error) {
        Log().ErrorFormat("资源加载错误，{0}", error.what());
    }
}

}  // namespace Quen
