#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "platform/engine/bundles/Bundle.h"
#include "platform/engine/bundles/BundleLoad.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

class Log;

// Loads bundles, which a BundleWriter has made. Main thread only.
//
// An asset can use others that lie in another bundle. They are there while that one is loaded as well, in
// whatever order both come; until then such a reference is null.
class Bundles {
public:
    Bundles(Scenes& scenes, Log& log);

    // Everything at once. std::invalid_argument, with the reason, for a broken bundle; what `bytes` throws
    // comes through.
    std::shared_ptr<Bundle> Load(IByteSource& bytes);
    std::shared_ptr<Bundle> Load(IByteSource&& bytes) { return Load(bytes); }

    // In the background. The load reads `bytes` on a thread of its own and lets go of them there. What only
    // the main thread can do, all loads together do for about a millisecond in each frame. If it fails, the
    // log tells why, and names `place`. A load that nobody holds any more ends without a word.
    std::shared_ptr<BundleLoad> LoadLater(std::unique_ptr<IByteSource> bytes, std::string place = {});

    // Waits until such a load has been read, and ends it: for somebody who needs several bundles now, and
    // reads them at the same time. Its listeners hear of it in a later frame, as ever.
    void Hurry(BundleLoad& load);

    bool IsLoading() const noexcept { return !loading_.empty(); }
    // What loads may take of each frame; 0 holds them.
    void SetTimePerFrame(std::chrono::nanoseconds time) noexcept { timePerFrame_ = time; }

    // What assets bundles can hold.
    AssetKinds& Kinds() noexcept { return kinds_; }

private:
    void Update();
    bool Continue(BundleLoad& load, std::chrono::steady_clock::time_point end);
    void Fail(BundleLoad& load, const std::exception& error);
    std::shared_ptr<Bundle> Finish(const std::shared_ptr<Bundle>& bundle);
    void RegisterScenes(Bundle& bundle);
    void FindMissing(Bundle& bundle);
    // Null when that bundle is not loaded, or has no such asset.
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
