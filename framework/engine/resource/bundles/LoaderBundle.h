#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/engine/resource/bundles/Loader.h"
#include "framework/engine/resource/pool/Pooled.h"
#include "platform/engine/bundles/BundleLoad.h"

namespace Code::System::AB {

class WrapBundle;

// Loads a bundle after the bundles that it uses, and holds a reference to each of them.
class LoaderBundle final : public Loader {
public:
    using Handler = std::function<void(const Pool::Pooled<WrapBundle>& wrap)>;

    // Only for a loader that is idle. Otherwise there is an error in the log, and the result is false.
    bool Init(const std::string& url);

    const std::string& Url() const noexcept { return url_; }
    const std::string& Key() const noexcept { return url_; }
    // Null when there is no such bundle, or when it was unloaded.
    const std::shared_ptr<Engine::Bundle>& Bundle() const noexcept { return bundle_; }

    // `handler` gets a wrapper when the load has ended, or null when it has failed. The caller has to add a
    // reference before, which the wrapper takes over.
    void Await(Handler handler) { completed_.push_back(std::move(handler)); }
    // Makes a wrapper for a reference that was added before. When there is no bundle, the reference is given
    // back, and the result is null.
    Pool::Pooled<WrapBundle> GetWrap();

    // Loads the bundle, and all that it uses, before it returns. Raises Varnis::Exception when there is no
    // such file. A load in the background that has not brought the bundle yet is given up.
    void LoadImmediate();
    bool IsDone();
    void Abandon() { completed_.clear(); }

private:
    void Disposing() override;
    void OnClear() override;

    void Start();
    bool HasLoaded();
    void TakeWhatHasCome();
    static bool IsLoaded(const Pool::Pooled<LoaderBundle>& loader);
    void LoadDeps();
    void ReleaseMissingDeps();
    void Serve();

    std::string url_;
    std::vector<Handler> completed_;
    std::shared_ptr<Engine::Bundle> bundle_;
    std::vector<Pool::Pooled<LoaderBundle>> depLoaders_;

    // For a load in the background, which begins when all of `awaited_` have been loaded.
    std::vector<Pool::Pooled<LoaderBundle>> awaited_;
    bool knowsAwaited_ = false;
    Varnis::Ref<Varnis::IO::Stream> stream_;
    std::shared_ptr<Engine::BundleLoad> load_;
};

}  // namespace Code::System::AB
