#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "platform/engine/bundles/Bundle.h"
#include "platform/engine/bundles/BundleLoad.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

class Log;

// Loads bundles that a BundleWriter has made. Main thread only.
//
// An asset can use assets of another bundle. Such a reference is null until that bundle is loaded too; the
// order of loading does not matter.
class Bundles {
public:
    Bundles(Scenes& scenes, Log& log);

    // Loads a bundle at once. Throws std::invalid_argument, with the reason, for a broken bundle, and passes
    // on what `bytes` throws.
    std::shared_ptr<Bundle> Load(IByteSource& bytes);
    std::shared_ptr<Bundle> Load(IByteSource&& bytes) { return Load(bytes); }

    // Loads a bundle in the background. `bytes` is read and destroyed on a thread of its own. All loads
    // together use the main thread for about a millisecond in each frame. A failure is an error in the log,
    // which names `place`. A load is dropped when nobody holds the returned pointer any more.
    std::shared_ptr<BundleLoad> LoadLater(std::unique_ptr<IByteSource> bytes, std::string place = {});

    // Waits until a load has been read, and completes it. For code that needs several bundles now: start all
    // loads first, so that they are read at the same time. Listeners are still called in a later frame.
    void Hurry(BundleLoad& load);

    bool IsLoading() const noexcept { return !loading_.empty(); }
    // The time that loads may use in each frame; 0 pauses them.
    void SetTimePerFrame(std::chrono::nanoseconds time) noexcept { timePerFrame_ = time; }

    // The classes of assets that bundles can hold.
    AssetKinds& Kinds() noexcept { return kinds_; }

private:
    void Update();
    bool Continue(BundleLoad& load, std::chrono::steady_clock::time_point end);
    void Fail(BundleLoad& load, const std::exception& error);
    std::shared_ptr<Bundle> Finish(const std::shared_ptr<Bundle>& bundle);
    void RegisterScenes(Bundle& bundle);
    void FindMissing(Bundle& bundle);
    // Null when the other bundle is not loaded, or has no such asset.
    std::shared_ptr<Asset> Find(const BundleFormat::OtherAsset& other);

    Scenes& scenes_;
    Log& log_;
    AssetKinds kinds_;
    std::vector<std::weak_ptr<Bundle>> loaded_;
    std::vector<std::shared_ptr<BundleLoad>> loading_;
    std::chrono::nanoseconds timePerFrame_ = std::chrono::milliseconds(1);
    const Varnis::Subscription update_;
};

}  // namespace Engine
