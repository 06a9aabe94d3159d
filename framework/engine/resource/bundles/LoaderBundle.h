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

// Loads a bundle after those that it uses. It holds a reference to each of them.
class LoaderBundle final : public Loader {
public:
    using Handler = std::function<void(const Pool::Pooled<WrapBundle>& wrap)>;

    // Only for one that is idle; otherwise an error in the log, and false.
    bool Init(const std::string& url);

    const std::string& Url() const noexcept { return url_; }
    const std::string& Key() const noexcept { return url_; }
    // Null when there is none, or it was unloaded.
    const std::shared_ptr<Engine::Bundle>& Bundle() const noexcept { return bundle_; }

    // `handler` gets a wrapper when the load has ended, null when it failed. It brings a reference for that.
    void Await(Handler handler) { completed_.push_back(std::move(handler)); }
    // A wrapper for a reference that somebody has taken. When there is no bundle, that reference is given
    // back.
    Pool::Pooled<WrapBundle> GetWrap();

    // Now, with all that it uses. Varnis::Exception when there is no such file. A load in the background is
    // left to itself.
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

    // Of a load in the background. It begins when all of `awaited_` have been loaded.
    std::vector<Pool::Pooled<LoaderBundle>> awaited_;
    bool knowsAwaited_ = false;
    Varnis::Ref<Varnis::IO::Stream> stream_;
    std::shared_ptr<Engine::BundleLoad> load_;
};

}  // namespace Code::System::AB
