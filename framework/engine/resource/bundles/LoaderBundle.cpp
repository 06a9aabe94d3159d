#include "framework/engine/resource/bundles/LoaderBundle.h"

#include <algorithm>
#include <utility>

#include "framework/engine/driver/StreamSource.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "framework/engine/resource/bundles/WrapBundle.h"

namespace Code::System::AB {

using Pool::ObjectPool;
using Pool::Pooled;
using Varnis::Engine3D::Impl::StreamSource;
using World::WorldSystem;

namespace {

void LogError(const std::string& text) {
    Engine::Application::Current().Log().Error(text);
}

// Null when the bundle is broken.
std::shared_ptr<Engine::Bundle> Read(const Varnis::Ref<Varnis::IO::Stream>& stream, const std::string& url) {
    try {
        return Engine::Application::Current().Bundles().Load(StreamSource(stream));
    } catch (const std::exception& error) {
        LogError("The bundle " + url + " cannot be loaded: " + error.what());
        return nullptr;
    }
}

}  // namespace

bool LoaderBundle::Init(const std::string& url) {
    if (status_ != LoaderStatus::Invalid) {
        LogError("invalid loader " + url);
        return false;
    }
    url_ = url;
    status_ = LoaderStatus::Inited;
    return true;
}

Pooled<WrapBundle> LoaderBundle::GetWrap() {
    const Pooled<LoaderBundle> self(*this);
    if (!bundle_ || !bundle_->Exists()) {
        ABSystemImpl::Inst().Release(self);
        return nullptr;
    }
    const Pooled<WrapBundle> wrap = ObjectPool<WrapBundle>::Get();
    wrap->BundleLoader = self;
    return wrap;
}

void LoaderBundle::LoadImmediate() {
    TakeWhatHasCome();
    if (status_ != LoaderStatus::Completed) {
        const auto stream = ABSystemImpl::TryOpenStream(url_);
        if (!stream) {
            throw Varnis::Exception("Cannot load :: RootPath: " + ABSystemImpl::RootPath + ", URL: " + url_);
        }
        // Set before the other bundles are loaded, because they may use this one.
        status_ = LoaderStatus::Completed;
        stream_ = nullptr;
        load_ = nullptr;
        awaited_.clear();
        bundle_ = Read(stream, url_);
        LoadDeps();
        for (const Pooled<LoaderBundle>& dep : std::vector(depLoaders_)) {
            try {
                dep->LoadImmediate();
            } catch (const std::exception& error) {
                LogError(error.what());
            }
        }
        ReleaseMissingDeps();
    }
    Serve();
}

bool LoaderBundle::IsDone() {
    if (status_ == LoaderStatus::Inited) Start();
    if (!HasLoaded() || !std::ranges::all_of(depLoaders_, IsLoaded)) return false;
    Serve();
    return completed_.empty();
}

void LoaderBundle::Start() {
    if (status_ != LoaderStatus::Inited) return LogError("error status: " + url_);
    stream_ = ABSystemImpl::TryOpenStream(url_);
    if (!stream_) {
        LogError("error stream: " + url_);
        status_ = LoaderStatus::Completed;
        return;
    }
    status_ = LoaderStatus::Started;
    LoadDeps();
    for (const Pooled<LoaderBundle>& dep : std::vector(depLoaders_)) {
        if (dep->status_ == LoaderStatus::Inited) dep->Start();
        // A bundle that does not know yet what it waits for is about to wait for this one. Waiting for each
        // other would never end.
        if (dep->knowsAwaited_) awaited_.push_back(dep);
    }
    knowsAwaited_ = true;
    HasLoaded();
}

// Goes on with a load in the background. True when the load has ended.
bool LoaderBundle::HasLoaded() {
    if (status_ != LoaderStatus::Started) return status_ == LoaderStatus::Completed;
    if (!load_) {
        if (!std::ranges::all_of(awaited_, IsLoaded)) return false;
        awaited_.clear();
        ReleaseMissingDeps();
        load_ = Engine::Application::Current().Bundles().LoadLater(
            std::make_unique<StreamSource>(std::exchange(stream_, nullptr)), url_);
    }
    if (!load_->Bundle() && !load_->IsDone()) return false;
    bundle_ = std::exchange(load_, nullptr)->Bundle();
    status_ = LoaderStatus::Completed;
    return true;
}

// Takes a bundle that the load in the background has brought already. Other bundles find it, so there must
// not be a second one beside it.
void LoaderBundle::TakeWhatHasCome() {
    if (load_ && load_->Bundle()) HasLoaded();
}

bool LoaderBundle::IsLoaded(const Pooled<LoaderBundle>& loader) {
    return !loader || loader->HasLoaded();
}

void LoaderBundle::LoadDeps() {
    if (!depLoaders_.empty()) return;
    ABSystemImpl& system = ABSystemImpl::Inst();
    for (const std::string& name : system.GetDeps(url_)) {
        const Pooled<LoaderBundle> dep = system.GetBundleLoader("/res/" + name);
        if (dep.Get() == this) continue;
        dep->Retain();
        depLoaders_.push_back(dep);
    }
}

// Gives back the bundles that could not be loaded, so that they can be tried again.
void LoaderBundle::ReleaseMissingDeps() {
    std::erase_if(depLoaders_, [](const Pooled<LoaderBundle>& dep) {
        const bool isMissing = !dep->bundle_ && dep->status_ != LoaderStatus::Started;
        if (isMissing) ABSystemImpl::Inst().Release(dep);
        return isMissing;
    });
}

void LoaderBundle::Serve() {
    for (const Handler& handler : std::exchange(completed_, {})) {
        const Pooled<WrapBundle> wrap = GetWrap();
        WorldSystem::Call([&] { handler(wrap); });
    }
}

void LoaderBundle::Disposing() {
    ObjectPool<LoaderBundle>::Release(*this);
}

void LoaderBundle::OnClear() {
    TakeWhatHasCome();
    // A bundle that nobody else needs stays loaded until somebody takes it and gives it back.
    for (const Pooled<LoaderBundle>& dep : std::exchange(depLoaders_, {})) {
        if (dep) dep->Release();
    }
    awaited_.clear();
    knowsAwaited_ = false;
    for (const Handler& handler : std::exchange(completed_, {})) {
        WorldSystem::Call([&] { handler(nullptr); });
    }
    if (const auto bundle = std::exchange(bundle_, nullptr)) bundle->Unload();
    stream_ = nullptr;
    load_ = nullptr;
    url_.clear();
    Loader::OnClear();
}

}  // namespace Code::System::AB
