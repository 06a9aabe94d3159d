#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "framework/engine/resource/tasks/ResourceSystemImpl.h"
#include "framework/engine/resource/tasks/TaskStepWrapAssetWebRequest.h"
#include "framework/engine/resource/tasks/TaskStepWrapGO.h"
#include "framework/engine/resource/tasks/TaskStepWrapScene.h"

namespace Code::System::Resource {

// Everything that lies in bundles, by the url of the bundle and a name in there, while the game runs:
//
//     const Pooled<WrapGO> hat = co_await ResourceSystem::GetWrapGOAsync("/res/object/hat.ab", "Hat");
//     if (const auto& object = SceneObjectOf(hat)) Wear(*object);
//
// Whoever gets a wrapper owns its content, and disposes of it once; later calls do nothing. When the load has
// failed, the result is null, or a wrapper without an object.
//
// Loads wait in a queue of tasks, of which ten run at once. A task with `top` goes before all that wait. With
// `discardMS`, a task is given up when it could not start within that many milliseconds. Everybody who waits
// for a task that was given up or cancelled gets null.
//
// The calls without "Async" load before they return, while the frame waits. They raise Varnis::Exception for
// a bundle that does not exist. Main thread only.
class ResourceSystem {
public:
    using BundleCompletedHandler =
        std::function<void(std::int64_t serial, const Pool::Pooled<AB::WrapBundle>& wrap)>;
    using Parent = Engine::Handle<Engine::GameObject>;
    using Cache = Pool::Pooled<WrapGOCache>;

    // ---- One thing

    // A copy of the template with this name, below `parent` or at the root of the active scene. If other code
    // destroys the object, a wrapper from an "Async" call ends by itself. Other wrappers stay until their
    // owner disposes of them.
    static Pool::Pooled<WrapGO> GetWrapGO(const std::string& url, const std::string& name_without_ext,
                                          const Cache& cache = nullptr, const Parent& parent = nullptr) {
        return GetNow<Resource::TaskStepWrapGO>(url, name_without_ext, cache, parent);
    }
    // If the parent no longer exists when the load ends, the object comes to the root of the active scene.
    static Varnis::Task<Pool::Pooled<WrapGO>> GetWrapGOAsync(const std::string& url,
                                                             const std::string& name_without_ext,
                                                             bool top = false, std::int16_t discardMS = 0,
                                                             const Cache& cache = nullptr,
                                                             const Parent& parent = nullptr) {
        return GetLater<Resource::TaskStepWrapGO>(top, discardMS, url, name_without_ext, cache, parent);
    }
    static void GetWrapGOInvoke(std::function<void(const Pool::Pooled<WrapGO>& wrap)> cb,
                                const std::string& url, const std::string& name_without_ext, bool top = false,
                                std::int16_t discardMS = 0, const Cache& cache = nullptr,
                                const Parent& parent = nullptr) {
        const auto callback = [cb = std::move(cb)](std::int64_t, const Pool::Pooled<WrapGO>& wrap) {
            cb(wrap);
        };
        TaskStepWrapGO(Task(top, discardMS), url, name_without_ext, callback, cache, parent);
    }

    // A url that ends with ".png" lies below the root of the bundles, unless it is an address on the web.
    template <class T>
    static Pool::Pooled<AB::WrapAsset<T>> GetWrapAsset(const std::string& url,
                                                       const std::string& name_without_ext) {
        return GetNow<Resource::TaskStepWrapAsset<T>>(PictureUrl("", url), name_without_ext);
    }
    template <class T>
    static Varnis::Task<Pool::Pooled<AB::WrapAsset<T>>> GetWrapAssetAsync(const std::string& url,
                                                                          const std::string& name_without_ext,
                                                                          bool top = false) {
        return GetLater<Resource::TaskStepWrapAsset<T>>(top, 0, PictureUrl("file://", url), name_without_ext);
    }
    // Always null, because no download ends within a call.
    template <class T>
    static Pool::Pooled<AB::WrapAsset<T>> GetWrapAssetWebRequest(const std::string& url, const std::string&) {
        return GetNow<Resource::TaskStepWrapAssetWebRequest<T>>(PictureUrl("", url));
    }

    // The scene in that bundle. With `additive` it joins the other scenes, otherwise it replaces them.
    static Varnis::Task<Pool::Pooled<WrapScene>> GetWrapSceneAsync(const std::string& url, bool additive,
                                                                   bool top = false,
                                                                   std::int16_t discardMS = 0) {
        return GetLater<Resource::TaskStepWrapScene>(top, discardMS, url, additive);
    }

    // ---- Several things that belong together
    //
    // The results arrive in the same frame, in the order of the steps:
    //
    //     const std::int64_t task = ResourceSystem::Task(false, 0);
    //     ResourceSystem::TaskStepWrapGO(task, "/res/object/hat.ab", "Hat", wear);
    //     ResourceSystem::TaskStepWrapAsset<Engine::AudioClip>(task, "/res/audio/hat.ab", "Hat", hear);

    // Makes a task and gives its serial, by which the other calls name it.
    static std::int64_t Task(bool top, std::int16_t discardMS) { return Impl().Task(top, discardMS); }
    // Whether the task waits or runs.
    static bool ContainsTask(std::int64_t serial) { return static_cast<bool>(Impl().GetTask(serial)); }
    // True when the task has run to its end. False when it was given up or cancelled, or does not exist.
    static Varnis::Task<bool> TaskAsync(std::int64_t serial) { return Impl().TaskAsync(serial); }
    // A routine that ends with the task.
    static Engine::StepRoutine TaskRoutine(std::int64_t serial) { return Impl().TaskRoutine(serial); }
    static void TaskCancel(std::int64_t serial) { Impl().TaskCancel(serial); }

    // Each `callback` is called once: with the serial and the result, or with 0 and null.
    static void TaskStepWrapGO(std::int64_t serial, const std::string& url,
                               const std::string& name_without_ext, SceneObjectCompletedHandler callback,
                               const Cache& cache = nullptr, const Parent& parent = nullptr) {
        Impl().AddStep<Resource::TaskStepWrapGO>(serial, std::move(callback), url, name_without_ext, cache,
                                                 parent);
    }
    template <class T>
    static void TaskStepWrapAsset(std::int64_t serial, const std::string& url,
                                  const std::string& name_without_ext, AssetCompletedHandler<T> callback) {
        Impl().AddStep<Resource::TaskStepWrapAsset<T>>(serial, std::move(callback), url, name_without_ext);
    }
    static void TaskStepWrapScene(std::int64_t serial, const std::string& url, bool additive,
                                  SceneCompletedHandler callback) {
        Impl().AddStep<Resource::TaskStepWrapScene>(serial, std::move(callback), url, additive);
    }
    // A download: a picture when T is a texture, otherwise bytes (WrapAssetWebRequest).
    template <class T>
    static void TaskStepWrapAssetWebRequest(std::int64_t serial, const std::string& url,
                                            AssetCompletedHandler<T> callback) {
        Impl().AddStep<Resource::TaskStepWrapAssetWebRequest<T>>(serial, std::move(callback), url);
    }
    // Does nothing, and never calls back. ABSystem loads whole bundles.
    static void TaskStepWrapBundle(std::int64_t, const std::string&, const BundleCompletedHandler&) {}

private:
    static ResourceSystemImpl& Impl() { return ResourceSystemImpl::Inst(); }

    static std::string PictureUrl(const std::string& scheme, const std::string& url) {
        const bool isBelowRoot = url.ends_with(".png") && !Engine::IsOfTheWeb(url);
        return isBelowRoot ? scheme + AB::ABSystemImpl::RootPath + url : url;
    }

    template <class Step, class... Given>
    static typename Step::Result GetNow(Given&&... given) {
        typename Step::Result result;
        const Pool::Pooled<Step> step = Pool::ObjectPool<Step>::Get();
        step->Init([&](std::int64_t, const typename Step::Result& wrap) { result = wrap; },
                   std::forward<Given>(given)...);
        try {
            step->Start(false);
            step->Invoke(World::WorldSystem::GenerateSerial());
        } catch (...) {
            step.Dispose();
            throw;
        }
        step.Dispose();
        return result;
    }

    template <class Step, class... Given>
    static Varnis::Task<typename Step::Result> GetLater(bool top, std::int16_t discardMS, Given&&... given) {
        const Varnis::TaskCompletionSource<typename Step::Result> source;
        const auto receive = [source](std::int64_t, const typename Step::Result& wrap) {
            source.TrySetResult(wrap);
        };
        Impl().AddStep<Step>(Task(top, discardMS), receive, std::forward<Given>(given)...);
        return source.GetTask();
    }
};

}  // namespace Code::System::Resource
