/*
 * Loads models, effects, audio, animator controllers and scenes from bundles, and hands them out
 * as copies or shared assets. A model request goes through templates_, which runs LoadTemplate on
 * a first request and keeps the inactive template below store_; CopyOf waits for it and makes the
 * caller's copy. OnCreated has to come first, since templates need store_ and many copies without
 * a parent need root_. Scenes take another path: LoadScene enters a request in addedScenes_, and
 * AddScene looks there again after its waits to see whether the scene is still wanted.
 */
#include "app/core/figures/ModelManager.h"

#include <algorithm>
#include <utility>

#include "app/core/Log.h"
#include "framework/core/await/Awaiter.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/ResourcePath.h"

namespace Quen {

using namespace Varnis;
using Code::System::AB::ABSystem;
using Code::System::Resource::ResourceSystem;
using Kavra::Client::Engine::PathIndexer;

namespace {

// Engines add this to the names of copies.
constexpr std::string_view kCopy = "(Clone)";

// Only the name is put in lower case; folder and path keep their letters. The path may end with a
// slash or not: folder "f" and name "Wolf" give "f/npc/wolf.ab" for both "npc" and "npc/", and
// "f/wolf.ab" for an empty path.
std::string BundleOf(const std::string& folder, const std::string& path, const std::string& name) {
    std::string url = folder + "/";
    if (!path.empty()) url += path.ends_with("/") ? path : path + "/";
    return url + ToLower(name) + ".ab";
}

[[noreturn]] void ThrowMissing(const std::string& url, const std::string& name) {
    throw Exception(Format("There is no {0} in {1}", name, url));
}

// Raises an error when there is no such asset.
template <class T>
Task<ModelManager::WrapAsset<T>> LoadAsset(std::string url, std::string name) {
    const ModelManager::WrapAsset<T> wrap = co_await ResourceSystem::GetWrapAssetAsync<T>(url, name);
    if (wrap && wrap->Asset() != nullptr) co_return wrap;
    // No caller will receive this wrapper, so it is given back before the exception leaves.
    wrap.Dispose();
    ThrowMissing(url, name);
}

// Turns the callback of GetBundleAsync into a task. The lambda holds copies of source and url,
// because it may run after this function has returned.
Task<Code::System::Pool::Pooled<Code::System::AB::WrapBundle>> LoadBundle(std::string url) {
    using Bundle = Code::System::Pool::Pooled<Code::System::AB::WrapBundle>;
    const TaskCompletionSource<Bundle> source;
    ABSystem::GetBundleAsync(url, [source, url](const Bundle& bundle) {
        if (bundle) {
            source.TrySetResult(bundle);
        } else {
            source.TrySetException(std::make_exception_ptr(Exception("There is no bundle " + url)));
        }
    });
    return source.GetTask();
}

}  // namespace

void ModelManager::OnCreated() {
    Object().KeepAcrossScenes();
    Engine::Scenes& scenes = Object().Home();
    root_ = scenes.Create("ModelManager", Object());
    root_->Transform().SetPosition({1000, 1000, 1000});
    store_ = scenes.Create("Templates", Object());
    store_->SetActive(false);
    // Comes last, because its loads need store_ and root_. Creation does not wait for it, so the
    // task is dropped.
    static_cast<void>(PreLoad());
}

void ModelManager::OnDestroyed() {
    ClearAll();
    // ClearAll leaves the views alone, so they go here. The list is emptied before the first
    // Dispose, so a view that removes itself on the way finds no entry and cannot disturb the
    // loop.
    for (const auto& [id, view] : std::exchange(fakeObjList_, {})) view.Dispose();
}

// ---- Loads

Task<ModelManager::WrapGO> ModelManager::LoadTemplate(std::string url, std::string name) {
    const WrapGO wrap = co_await ResourceSystem::GetWrapGOAsync(url, name, false, 0, nullptr, store_);
    if (!wrap || !wrap->SceneObject()) {
        wrap.Dispose();
        ThrowMissing(url, name);
    }
    // The template is itself a copy, and further copies take over its name.
    wrap->SceneObject()->SetName(name);
    // The inactive store_ hides the template already, but copies take over this flag. Without it,
    // the copies from LoadEffect and LoadSkeloModel would not start switched off.
    wrap->SceneObject()->SetActive(false);
    co_return wrap;
}

Task<ModelManager::WrapGO> ModelManager::LoadWrapAsync(const std::string& name, const std::string& path) {
    return LoadTemplate(BundleOf(PathIndexer::ModelDir, path, name), name);
}

std::string ModelManager::AvatarBundle(const std::string& name) {
    return BundleOf(PathIndexer::AvatarDir, "", name);
}

Task<ModelManager::WrapGO> ModelManager::LoadAvatarAsync(const std::string& name) {
    return LoadTemplate(AvatarBundle(name), name);
}

Task<ModelManager::WrapGO> ModelManager::LoadSkeloWrap(const std::string& name) {
    return LoadTemplate(BundleOf(PathIndexer::SkeloModelDir, "", name), name);
}

Task<ModelManager::WrapGO> ModelManager::LoadEffectWrap(const std::string& path, const std::string& name) {
    return LoadTemplate(BundleOf(PathIndexer::EffectDir, path, name), name);
}

// Asks the ResourceSystem directly, without the steps of LoadTemplate, so the check for an empty
// result, the name and the active state are up to the caller.
ModelManager::WrapGO ModelManager::LoadWrap(const std::string& name) {
    return ResourceSystem::GetWrapGO(BundleOf(PathIndexer::ModelDir, "", name), name, nullptr, store_);
}

// ---- Copies

// The parent may be destroyed while the template is loading.
Task<ModelManager::ObjectHandle> ModelManager::CopyOf(Task<WrapGO> loading, std::string name,
                                                      ObjectHandle parent, Engine::Stays stays,
                                                      bool isActive) {
    // Noted before the wait, because the handle of a destroyed object is false too. Afterwards, a
    // parent that is gone could not be told from one that was never given.
    const bool hasParent = static_cast<bool>(parent);
    const Engine::Handle<ModelManager> self = *this;
    const WrapGO wrap = co_await loading;
    // Object() needs a living manager, so this check has to come before the copy is made.
    if (!self || (hasParent && !parent)) co_return nullptr;
    const ObjectHandle copy = Object().Home().Copy(*wrap->SceneObject(), parent.Get(), stays);
    if (isActive) {
        copy->SetName(std::move(name));
        copy->SetActive(true);
    }
    co_return copy;
}

Task<> ModelManager::LoadModelAB(std::string name, std::string path) {
    co_await templates_.Get(name, [&] { return LoadWrapAsync(name, path); });
}

Task<ModelManager::ObjectHandle> ModelManager::LoadModel(std::string name, std::string path,
                                                         ObjectHandle parent) {
    // The lambda refers to name and path, which end with this function, so Get has to run it
    // before returning. PlaceInWorld keeps the model from being shifted by root_, which stands at
    // (1000, 1000, 1000).
    return CopyOf(templates_.Get(name, [&] { return LoadWrapAsync(name, path); }), name,
                  parent ? parent : root_, Engine::Stays::PlaceInWorld, true);
}

Task<ModelManager::ObjectHandle> ModelManager::LoadAvatar(std::string name, ObjectHandle parent) {
    // PlaceBelowParent lets the avatar move along with root_ or the given parent. Models, avatars,
    // skeletons and effects share templates_, so a name must stand for the same thing in all four.
    return CopyOf(templates_.Get(name, [&] { return LoadAvatarAsync(name); }), name, parent ? parent : root_,
                  Engine::Stays::PlaceBelowParent, true);
}

Task<ModelManager::ObjectHandle> ModelManager::LoadSkeloModel(std::string name, ObjectHandle parent) {
    // A null parent is not replaced by root_ here, nor in LoadEffect, so ClearAll does not reach
    // such a copy and the caller has to destroy it.
    return CopyOf(templates_.Get(name, [&] { return LoadSkeloWrap(name); }), name, parent,
                  Engine::Stays::PlaceBelowParent, false);
}

Task<ModelManager::ObjectHandle> ModelManager::LoadEffect(std::string path, std::string name,
                                                          ObjectHandle parent) {
    return CopyOf(templates_.Get(name, [&] { return LoadEffectWrap(path, name); }), name, parent,
                  Engine::Stays::PlaceBelowParent, false);
}

Task<ModelManager::ObjectHandle> ModelManager::LoadUiEffect(std::string effectPath) {
    // The last slash divides folder and name: "Buff/Fire/Glow" loads "glow" from
    // "vfx/ui/buff/fire". Unlike in LoadEffect, the asset name itself is put in lower case too,
    // not just the file name.
    const std::size_t slash = effectPath.rfind('/');
    if (slash == std::string::npos) throw ArgumentException("An effect has a folder: " + effectPath);
    co_return co_await LoadEffect("vfx/ui/" + ToLower(effectPath.substr(0, slash)),
                                  ToLower(effectPath.substr(slash + 1)));
}

// ---- Shared things

Task<std::shared_ptr<Engine::AudioClip>> ModelManager::LoadAudio(std::string path, std::string name) {
    const auto wrap = co_await audioClips_.Get(name, [&] {
        return LoadAsset<Engine::AudioClip>(BundleOf(PathIndexer::AudioDir, path, name), name);
    });
    co_return wrap->Asset();
}

Task<std::shared_ptr<Engine::AudioClip>> ModelManager::LoadMusic(std::string path, std::string name) {
    const auto wrap =
        co_await LoadAsset<Engine::AudioClip>(BundleOf(PathIndexer::AudioDir, path, name), name);
    // The clip is taken out before the wrapper is disposed of; the other way round, a disposed
    // wrapper would be read.
    const std::shared_ptr<Engine::AudioClip> clip = wrap->Asset();
    wrap.Dispose();
    co_return clip;
}

Task<std::shared_ptr<Engine::AnimatorController>> ModelManager::LoadAnimController(std::string path,
                                                                                   std::string name) {
    const auto wrap = co_await animCtrls_.Get(name, [&] { return LoadAnimControllerWrap(path, name); });
    co_return wrap->Asset();
}

Task<ModelManager::WrapAsset<Engine::AnimatorController>> ModelManager::LoadAnimControllerWrap(
    const std::string& path, const std::string& name) {
    return LoadAsset<Engine::AnimatorController>(BundleOf(PathIndexer::AnimDir, path, name), name);
}

// ---- Letting go

void ModelManager::UnloadModel(std::string name) {
    // Removes the addition wherever it stands and however often, as copies of copies have several:
    // "Wolf(Clone)(Clone)" becomes "Wolf", the key in templates_.
    for (std::size_t at = name.find(kCopy); at != std::string::npos; at = name.find(kCopy))
        name.erase(at, kCopy.size());
    templates_.Remove(name);
}

void ModelManager::ClearAll() {
    // PreLoad fills defaults_ only once, from OnCreated. After this call the default outfits are
    // no longer kept apart from others.
    defaults_.clear();
    container_.clear();
    templates_.Clear();
    audioClips_.Clear();
    animCtrls_.Clear();
    if (!root_) return;
    const auto copies = root_->Transform().Children();
    for (auto copy = copies.rbegin(); copy != copies.rend(); ++copy) (*copy)->Destroy();
}

// ---- Scenes

void ModelManager::LoadScene(const std::string& sceneName, std::function<void()> action,
                             std::function<void()> failed) {
    // The entry is made before loading starts, so that UnloadScene can find a scene that is still
    // on its way. AddScene takes its own copy of the pointer, since the reference ends when the
    // vector grows.
    const auto& scene = addedScenes_.emplace_back(std::make_shared<AddedScene>(AddedScene{sceneName, {}}));
    static_cast<void>(AddScene(scene, std::move(action), std::move(failed)));
}

Task<> ModelManager::AddScene(std::shared_ptr<AddedScene> scene, std::function<void()> action,
                              std::function<void()> failed) {
    const Engine::Handle<ModelManager> self = *this;
    try {
        co_await loadedScene_.Get(
            scene->Name, [&] { return LoadBundle(BundleOf(PathIndexer::SceneDir, "", scene->Name)); });
        if (!self) co_return;
        // The scene was unloaded during the wait. The bundle has arrived all the same and goes
        // back, unless another entry has this name.
        if (!IsWanted(scene)) co_return GiveBackBundle(scene->Name);
        // Nothing waits between the check above and this line, so UnloadScene sees either no Load,
        // and the check stops the scene, or a Load that it can remove.
        scene->Load = Object().Home().Add(scene->Name);
    } catch (const std::exception&) {
        // Zero erased entries mean that UnloadScene came first, and then `failed` stays silent.
        // The entry must go before GiveBackBundle, which keeps the bundle while an entry has that
        // name.
        if (self && std::erase(addedScenes_, scene) > 0) {
            GiveBackBundle(scene->Name);
            if (failed) failed();
        }
        throw;
    }
    co_await scene->Load;
    // Nothing to clean up here: UnloadScene has already removed the load and given back the
    // bundle.
    if (!self || !IsWanted(scene)) co_return;
    Log().Info("load scene complete");
    if (action) action();
    // Asked again, because `action` may have unloaded the scene or destroyed the manager.
    if (self && IsWanted(scene) && scene->Load->Scene()) Object().Home().SetActive(*scene->Load->Scene());
}

// Compares pointers, not names, so two requests for the same scene are wanted or dropped
// separately.
bool ModelManager::IsWanted(const std::shared_ptr<AddedScene>& scene) const {
    return std::ranges::find(addedScenes_, scene) != addedScenes_.end();
}

void ModelManager::UnloadScene(const std::string& sceneName) {
    const auto found =
        std::ranges::find(addedScenes_, sceneName, [](const auto& scene) { return scene->Name; });
    if (found == addedScenes_.end()) return;
    // Keeps the entry alive past the erase, as its Load is needed below.
    const std::shared_ptr<AddedScene> scene = *found;
    addedScenes_.erase(found);
    if (scene->Load) Object().Home().Remove(scene->Load);
    GiveBackBundle(sceneName);
}

// Callers take their own entry out first. After two LoadScene calls for "Arena", the first
// UnloadScene leaves one entry and the bundle stays; the second lets it go.
void ModelManager::GiveBackBundle(const std::string& sceneName) {
    if (std::ranges::find(addedScenes_, sceneName, [](const auto& scene) { return scene->Name; }) ==
        addedScenes_.end())
        loadedScene_.Remove(sceneName);
}

}  // namespace Quen
