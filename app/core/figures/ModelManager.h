#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/figures/LoadCache.h"
#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "platform/engine/animation/AnimatorController.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Loads what the bundles have for scenes and windows. Each thing is loaded once for its name, whatever its
// path, and stays until somebody lets it go; models, effects and puppets are handed out as copies, which
// belong to whoever asked.
//
//     const auto puff = co_await ModelManager::Instance().LoadEffect("character", "Rebirth");
//     puff->SetActive(true);
//
// What is not there is an error for whoever awaits it, and the next request tries again. A copy for a parent
// that has gone meanwhile is null. The file of a bundle has the name in lower case, with ".ab". Main thread
// only.
class ModelManager final : public Global::Common::SceneSingleton<ModelManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.ModelManager";
    using SceneSingleton::SceneSingleton;

    using ObjectHandle = Engine::Handle<Engine::GameObject>;
    using WrapGO = Code::System::Pool::Pooled<Code::System::Resource::WrapGO>;
    template <class T>
    using WrapAsset = Code::System::Pool::Pooled<Code::System::AB::WrapAsset<T>>;

    // ---- Copies

    // So that the first LoadModel of that name takes no time.
    Varnis::Task<> LoadModelAB(std::string name, std::string path = "");
    // Active. Without a parent they stand far away from everything, until somebody places them.
    Varnis::Task<ObjectHandle> LoadModel(std::string name, std::string path = "",
                                         ObjectHandle parent = nullptr);
    Varnis::Task<ObjectHandle> LoadAvatar(std::string name, ObjectHandle parent = nullptr);
    // Switched off, so that whoever asked can prepare them.
    Varnis::Task<ObjectHandle> LoadSkeloModel(std::string name, ObjectHandle parent = nullptr);
    Varnis::Task<ObjectHandle> LoadEffect(std::string path, std::string name, ObjectHandle parent = nullptr);
    // An effect for windows, as "folder/name". A GraphEffect shows it there.
    Varnis::Task<ObjectHandle> LoadUiEffect(std::string effectPath);

    // ---- Shared things

    Varnis::Task<std::shared_ptr<Engine::AudioClip>> LoadAudio(std::string path, std::string name);
    Varnis::Task<std::shared_ptr<Engine::AnimatorController>> LoadAnimController(std::string path,
                                                                                 std::string name);

    // ---- The same for those who keep it themselves: each call loads, and whoever called disposes of it

    Varnis::Task<WrapGO> LoadWrapAsync(const std::string& name, const std::string& path = "");
    Varnis::Task<WrapGO> LoadAvatarAsync(const std::string& name);
    Varnis::Task<WrapGO> LoadSkeloWrap(const std::string& name);
    Varnis::Task<WrapGO> LoadEffectWrap(const std::string& path, const std::string& name);
    // While the frame waits.
    WrapGO LoadWrap(const std::string& name);

    // ---- Letting go. Copies stay.

    // That of a copy names its template.
    void UnloadModel(std::string name);
    void DestroySkeloModel(const std::string& name) { templates_.Remove(name); }
    // Everything but scenes, with the copies that were made without a parent.
    void ClearAll();

    // ---- Scenes

    // Adds the scene, calls `action`, and makes it the active one.
    void LoadScene(const std::string& sceneName, std::function<void()> action = nullptr);
    // Only the active scene goes; the bundle is given back in any case.
    void UnloadScene(const std::string& sceneName);

private:
    using Bundle = Code::System::Pool::Pooled<Code::System::AB::WrapBundle>;

    void OnCreated() override;
    void OnDestroyed() override { ClearAll(); }

    Varnis::Task<WrapGO> LoadTemplate(std::string url, std::string name);
    Varnis::Task<ObjectHandle> CopyOf(Varnis::Task<WrapGO> loading, std::string name, ObjectHandle parent,
                                      Engine::Stays stays, bool isActive);
    Varnis::Task<> AddScene(std::string sceneName, std::function<void()> action);

    ObjectHandle root_;   // has the copies without a parent
    ObjectHandle store_;  // has the templates, and is off
    LoadCache<Code::System::Resource::WrapGO> templates_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AudioClip>> audioClips_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AnimatorController>> animCtrls_;
    LoadCache<Code::System::AB::WrapBundle> loadedScene_;
};

}  // namespace Quen
