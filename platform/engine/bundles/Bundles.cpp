#include "platform/engine/bundles/Bundles.h"

#include "platform/engine/Log.h"
#include "platform/engine/bundles/BundleAssembly.h"
#include "platform/engine/bundles/MissingFinder.h"

namespace Engine {

Bundles::Bundles(Scenes& scenes, Log& log) : scenes_(scenes), log_(log) {
    kinds_.Add(EngineAssets());
}

std::shared_ptr<Bundle> Bundles::Load(IByteSource& bytes) {
    BundleAssembly assembly(BundleContents::Read(bytes, kinds_), scenes_, log_);
    while (assembly.Step()) {
    }
    return Finish(assembly.Bundle());
}

std::shared_ptr<Bundle> Bundles::Finish(const std::shared_ptr<Bundle>& bundle) {
    std::erase_if(loaded_, [](const auto& other) { return other.expired() || !other.lock()->Exists(); });
    loaded_.push_back(bundle);
    for (const auto& other : loaded_) FindMissing(*other.lock());
    return bundle;
}

void Bundles::FindMissing(Bundle& bundle) {
    std::erase_if(bundle.contents_.Missing, [&](MissingAssets& missing) {
        MissingFinder finder(missing,
                             [&](std::uint32_t other) { return Find(bundle.contents_.Others[other]); });
        try {
            return finder.Run();
        } catch (const std::exception& error) {
            log_.Error("The bundle " + bundle.Name() +
                       " goes without an asset of another one: " + error.what());
            return true;
        }
    });
}

std::shared_ptr<Asset> Bundles::Find(const BundleFormat::OtherAsset& other) {
    for (const auto& loaded : loaded_) {
        const std::shared_ptr<Bundle> bundle = loaded.lock();
        if (!bundle || bundle->Name() != other.Bundle) continue;
        for (const BundleContents::Item& item : bundle->Items())
            if (item.IsListed && item.Asset->Name() == other.Name &&
                kinds_.KindOf(*item.Asset)->Name == other.Kind)
                return item.Asset;
    }
    return nullptr;
}

}  // namespace Engine
