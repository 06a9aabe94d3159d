/*
 * Takes bundles from bytes to usable assets, at once or spread over frames, and connects
 * references between them. Load and Hurry work through to the end, while Update advances the
 * entries of loading_ within a time limit. A success ends in Finish, which registers scenes and
 * retries missing references. loaded_ holds bundles weakly, so being listed there keeps none
 * alive.
 */
#include "platform/engine/bundles/Bundles.h"

#include "platform/engine/Log.h"
#include "platform/engine/bundles/BundleAssembly.h"
#include "platform/engine/bundles/MissingFinder.h"

namespace Engine {

Bundles::Bundles(Scenes& scenes, Log& log)
    : scenes_(scenes), log_(log), update_(scenes.Loop().On(Phase::Update, [this] { Update(); })) {
    kinds_.Add(EngineAssets());
}

std::shared_ptr<Bundle> Bundles::Load(IByteSource& bytes) {
    BundleAssembly assembly(BundleContents::Read(bytes, kinds_), scenes_, log_);
    while (assembly.Step()) {
    }
    return Finish(assembly.Bundle());
}

std::shared_ptr<BundleLoad> Bundles::LoadLater(std::unique_ptr<IByteSource> bytes, std::string place) {
    loading_.push_back(std::shared_ptr<BundleLoad>(
        new BundleLoad(scenes_.Loop(), std::move(bytes), std::move(place), kinds_)));
    return loading_.back();
}

void Bundles::Hurry(BundleLoad& load) {
    if (load.isOver_) return;
    try {
        load.Hurry(scenes_, log_);
        load.bundle_ = Finish(load.assembly_->Bundle());
    } catch (const std::exception& error) {
        Fail(load, error);
    }
    // The load stays in loading_, where the next Update finds it over and posts Complete.
    load.End();
}

void Bundles::Update() {
    const auto end = std::chrono::steady_clock::now() + timePerFrame_;
    std::erase_if(loading_, [&](const std::shared_ptr<BundleLoad>& load) {
        // Only loading_ still holds this load, so it goes without Complete. A running thread keeps
        // its own share of Reading.
        if (load.use_count() == 1) return true;
        if (!load->isOver_ && Continue(*load, end)) return false;
        // Posted, because a listener that calls LoadLater would change loading_ in the middle of
        // erase_if. The captured pointer keeps the load alive until then.
        scenes_.Loop().MainThread()->Post([load] { load->Complete(); });
        return true;
    });
}

// Returns true while there is more to do.
bool Bundles::Continue(BundleLoad& load, std::chrono::steady_clock::time_point end) {
    try {
        // `end` is shared by all loads, so an early one can use up the frame. With a time of 0, no
        // step is done.
        while (std::chrono::steady_clock::now() < end && load.Step(scenes_, log_)) {
        }
        // Step also returns false while the thread is still reading, so only IsReady tells that
        // the load is complete.
        if (!load.IsReady()) return true;
        load.bundle_ = Finish(load.assembly_->Bundle());
    } catch (const std::exception& error) {
        Fail(load, error);
    }
    load.End();
    return false;
}

void Bundles::Fail(BundleLoad& load, const std::exception& error) {
    log_.Error((load.place_.empty() ? "A bundle" : "The bundle " + load.place_) +
               " cannot be loaded: " + error.what());
}

std::shared_ptr<Bundle> Bundles::Finish(const std::shared_ptr<Bundle>& bundle) {
    bundle->contents_.Trees.clear();
    RegisterScenes(*bundle);
    // Must come before the loop below, which dereferences lock() without a check.
    std::erase_if(loaded_, [](const auto& other) { return other.expired() || !other.lock()->Exists(); });
    loaded_.push_back(bundle);
    // Older bundles are tried too: if A uses an asset of B and was loaded first, its reference can
    // be filled only now.
    for (const auto& other : loaded_) FindMissing(*other.lock());
    return bundle;
}

void Bundles::RegisterScenes(Bundle& bundle) {
    for (const BundleContents::Item& item : bundle.Items()) {
        if (const auto scene = std::dynamic_pointer_cast<SceneTemplate>(item.Asset))
            bundle.scenes_.push_back(scenes_.Register(
                scene->Name(), [scene](Scenes& scenes) { scenes.CopyChildren(*scene->Root()); }));
    }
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
            // Drops the entry, so that the error is not logged again with each further bundle.
            return true;
        }
    });
}

// Unlike Bundle::Find, this accepts exact names only. If two bundles share a name, the second is
// searched when the first has no match.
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
