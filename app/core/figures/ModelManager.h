#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/figures/AvatarLoader.h"
#include "app/core/figures/FakeObject.h"
#include "app/core/figures/FrameShare.h"
#include "app/core/figures/LoadCache.h"
#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "platform/engine/animation/AnimatorController.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/scene/SceneSingleton.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// Loads assets from the bundles for scenes and windows. Each asset is loaded once for its name, whatever its
// path, and kept until it is unloaded. Models, effects and puppets are handed out as copies, which belong to
// the caller.
//
//     const auto puff = co_await ModelManager::Instance().LoadEffect("character", "Rebirth");
//     puff->SetActive(true);
//
// For a missing asset, the task ends with an error, and the next request tries again. If the parent for a
// copy is gone meanwhile, the result is null. The file of a bundle has its name in lower case, with ".ab".
// Main thread only.
//
// It also dresses figures. For a figure that cannot be made, the result is null, and the log gets the reason:
//
//     const auto figure = co_await ModelManager::Instance().LoadAvatar(*role, AvatarModeType::h_);
//
// The 16 outfits that were asked for last stay loaded, and all that are in use.
class ModelManager final : public Global::Common::SceneSingleton<ModelManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.ModelManager";
    using SceneSingleton::SceneSingleton;

    using ObjectHandle = Engine::Handle<Engine::GameObject>;
    using WrapGO = Code::System::Pool::Pooled<Code::System::Resource::WrapGO>;
    using View = Code::System::Pool::Pooled<FakeObject>;
    template <class T>
    using WrapAsset = Code::System::Pool::Pooled<Code::System::AB::WrapAsset<T>>;

    // ---- Copies

    // Loads a model in advance, so that the first LoadModel of that name is quick.
    Varnis::Task<> LoadModelAB(std::string name, std::string path = "");
    // Both give active copies. Without a parent, a model stands at its own place in the world, and an avatar
    // far away from everything else.
    Varnis::Task<ObjectHandle> LoadModel(std::string name, std::string path = "",
                                         ObjectHandle parent = nullptr);
    Varnis::Task<ObjectHandle> LoadAvatar(std::string name, ObjectHandle parent = nullptr);
    // These give inactive copies, which the caller can prepare and then switch on.
    Varnis::Task<ObjectHandle> LoadSkeloModel(std::string name, ObjectHandle parent = nullptr);
    Varnis::Task<ObjectHandle> LoadEffect(std::string path, std::string name, ObjectHandle parent = nullptr);
    // An effect for windows, by "folder/name". GraphEffect shows it there.
    Varnis::Task<ObjectHandle> LoadUiEffect(std::string effectPath);

    // ---- Dressed figures: active, at the origin and on the layer "player"

    // Uses an outfit with the same parts if there is one; otherwise the outfit `key` gets these parts. When
    // the parts are loaded and `isWanted` gives false, no figure is made, and the result is null.
    Varnis::Task<ObjectHandle> LoadAvatar(std::string key, Varnis::Ref<PartMap> worn, AvatarModeType mode,
                                          std::function<bool()> isWanted = nullptr);
    Varnis::Task<ObjectHandle> LoadAvatar(const Kavra::Data::Info::QuenRoleInfo& info, AvatarModeType mode) {
        return LoadAvatar(std::string(info.uuid), info.Avatar ? info.Avatar->avatar : nullptr, mode);
    }
    Varnis::Task<ObjectHandle> LoadAvatar(const Kavra::Data::Info::QuenRoleSnap& snap, AvatarModeType mode) {
        return LoadAvatar(std::string(snap.uuid), snap.avatar, mode);
    }

    // The outfit with this name; a new and empty one if there is none. It is kept at least as long as the
    // caller holds it.
    std::shared_ptr<AvatarLoader> GetLoader(const std::string& key);
    // The outfit with these parts; null when there is none.
    std::shared_ptr<AvatarLoader> GetLoaderWithConfig(const PartMap& worn) const;
    void RemoveLoader(const std::string& key);

    // Loads the templates of all visible parts of an outfit, the skeleton first, and ends when it is the
    // caller's turn to make a figure of them (FrameShare). They still belong to this manager. Ends with an
    // exception when one is missing.
    Varnis::Task<std::vector<ObjectHandle>> LoadParts(PartMap worn, AvatarModeType mode);

    // The outfits with which the creation of a character begins. Its window changes these very objects.
    const Varnis::Ref<PartMap> Gender0Avatar = SinglePieces(100001, 101001, 104001, 105001);
    const Varnis::Ref<PartMap> Gender1Avatar = SinglePieces(100001, 101001, 114001, 115001);

    // ---- Views: figures and models in windows

    // A view of a model, or of the player with that uuid. When something is missing, the view has no model,
    // and the log gets the reason.
    Varnis::Task<View> GetFakeObject(std::string modelNameOrUuid, int width, int height);
    Varnis::Task<View> GetFakeAvatar(Varnis::Ref<PartMap> worn, int width, int height);
    // Disposes of a view. Does nothing for null.
    void RemoveFakeObject(const View& view);
    bool TryRemoveFakeObjectByID(int id);

    // ---- Shared things

    Varnis::Task<std::shared_ptr<Engine::AudioClip>> LoadAudio(std::string path, std::string name);
    // Not shared: music is large, so it stays loaded only as long as the caller holds it.
    static Varnis::Task<std::shared_ptr<Engine::AudioClip>> LoadMusic(std::string path, std::string name);
    Varnis::Task<std::shared_ptr<Engine::AnimatorController>> LoadAnimController(std::string path,
                                                                                 std::string name);

    // ---- Without sharing: each call loads anew, and the caller disposes of the result

    Varnis::Task<WrapGO> LoadWrapAsync(const std::string& name, const std::string& path = "");
    Varnis::Task<WrapGO> LoadAvatarAsync(const std::string& name);
    static std::string AvatarBundle(const std::string& name);
    Varnis::Task<WrapGO> LoadSkeloWrap(const std::string& name);
    Varnis::Task<WrapGO> LoadEffectWrap(const std::string& path, const std::string& name);
    static Varnis::Task<WrapAsset<Engine::AnimatorController>> LoadAnimControllerWrap(
        const std::string& path, const std::string& name);
    // Blocks the frame until the model is loaded.
    WrapGO LoadWrap(const std::string& name);

    // ---- Unloading. Copies stay.

    // `name` may also be that of a copy.
    void UnloadModel(std::string name);
    void DestroySkeloModel(const std::string& name) { templates_.Remove(name); }
    // Unloads everything but scenes and views, and destroys the copies that were made without a parent.
    void ClearAll();

    // ---- Scenes

    // Adds a scene, calls `action`, and makes the scene the active one. `failed` is called instead when the
    // scene cannot be loaded.
    void LoadScene(const std::string& sceneName, std::function<void()> action = nullptr,
                   std::function<void()> failed = nullptr);
    // Removes the oldest scene with that name. If it is still loading, it is not added, and neither function
    // is called.
    void UnloadScene(const std::string& sceneName);

private:
    using Bundle = Code::System::Pool::Pooled<Code::System::AB::WrapBundle>;

    void OnCreated() override;
    void OnUpdate() override { dressing_.BeginFrame(); }
    void OnLateUpdate() override;
    void OnDestroyed() override;

    Varnis::Task<> PreLoad();

    Varnis::Task<WrapGO> LoadTemplate(std::string url, std::string name);
    Varnis::Task<ObjectHandle> CopyOf(Varnis::Task<WrapGO> loading, std::string name, ObjectHandle parent,
                                      Engine::Stays stays, bool isActive);
    struct AddedScene {
        std::string Name;
        std::shared_ptr<Engine::SceneLoad> Load;  // null until its bundle is loaded
    };
    Varnis::Task<> AddScene(std::shared_ptr<AddedScene> scene, std::function<void()> action,
                            std::function<void()> failed);
    bool IsWanted(const std::shared_ptr<AddedScene>& scene) const;
    // Unloads the bundle of a scene, unless another scene needs it.
    void GiveBackBundle(const std::string& sceneName);

    // Makes `loader` the last one to be unloaded.
    void KeepLongest(std::vector<std::shared_ptr<AvatarLoader>>::iterator loader);
    Varnis::Task<ObjectHandle> Dress(std::string key, PartMap worn, AvatarModeType mode,
                                     std::function<bool()> isWanted);
    Varnis::Task<AvatarLoader::Controller> GetAnimatorController(std::uint32_t skeleton, AvatarModeType mode);
    View NewView(int width, int height);
    // Gives the view the next id.
    void Register(const View& view);
    Varnis::Task<> ShowAvatar(View view, Varnis::Ref<PartMap> worn);

    ObjectHandle root_;   // parent of the copies without one
    ObjectHandle store_;  // parent of the templates; inactive
    LoadCache<Code::System::Resource::WrapGO> templates_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AudioClip>> audioClips_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AnimatorController>> animCtrls_;
    LoadCache<Code::System::AB::WrapBundle> loadedScene_;
    std::vector<std::shared_ptr<AddedScene>> addedScenes_;  // scenes that nobody has unloaded

    std::vector<std::shared_ptr<AvatarLoader>> container_;  // outfits; the last one was asked for last
    std::vector<std::shared_ptr<AvatarLoader>> defaults_;   // kept here, so that they stay loaded
    FrameShare dressing_{std::chrono::milliseconds(3)};

    int fakeID_ = 0;
    std::map<int, View> fakeObjList_;
};

}  // namespace Quen
