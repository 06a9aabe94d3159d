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
//
// It also dresses people. A figure that cannot be made is null, and its reason stands in the log:
//
//     const auto figure = co_await ModelManager::Instance().LoadAvatar(*role, AvatarModeType::h_);
//
// Outfits are kept for those who ask again: the 16 that were asked for last, and all that somebody holds.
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

    // ---- Dressed figures: active, at the origin and on the layer "player"

    // `key` names the outfit, unless there is the same one already. It is not made when `isWanted` says no by
    // then.
    Varnis::Task<ObjectHandle> LoadAvatar(std::string key, Varnis::Ref<PartMap> worn, AvatarModeType mode,
                                          std::function<bool()> isWanted = nullptr);
    Varnis::Task<ObjectHandle> LoadAvatar(const Kavra::Data::Info::QuenRoleInfo& info, AvatarModeType mode) {
        return LoadAvatar(std::string(info.uuid), info.Avatar ? info.Avatar->avatar : nullptr, mode);
    }
    Varnis::Task<ObjectHandle> LoadAvatar(const Kavra::Data::Info::QuenRoleSnap& snap, AvatarModeType mode) {
        return LoadAvatar(std::string(snap.uuid), snap.avatar, mode);
    }

    // The outfit of that name, empty when it is new. It stays for as long as somebody holds it.
    std::shared_ptr<AvatarLoader> GetLoader(const std::string& key);
    // Null when nobody wears that.
    std::shared_ptr<AvatarLoader> GetLoaderWithConfig(const PartMap& worn) const;
    void RemoveLoader(const std::string& key);

    // The templates of all that shows of an outfit, the skeleton first, when it is the caller's turn to make
    // a figure of them. They stay where they are. An exception when one of them is missing.
    Varnis::Task<std::vector<ObjectHandle>> LoadParts(PartMap worn, AvatarModeType mode);

    // What the character creation begins with. A change there shows here.
    const Varnis::Ref<PartMap> Gender0Avatar = SinglePieces(100001, 101001, 104001, 105001);
    const Varnis::Ref<PartMap> Gender1Avatar = SinglePieces(100001, 101001, 114001, 115001);

    // ---- Views: figures and models in windows

    // Of a model, or of the player with that uuid. When something is missing, the view has no model, and the
    // reason stands in the log.
    Varnis::Task<View> GetFakeObject(std::string modelNameOrUuid, int width, int height);
    Varnis::Task<View> GetFakeAvatar(Varnis::Ref<PartMap> worn, int width, int height);
    // Disposes of it. Null does nothing.
    void RemoveFakeObject(const View& view);
    bool TryRemoveFakeObjectByID(int id);

    // ---- Shared things

    Varnis::Task<std::shared_ptr<Engine::AudioClip>> LoadAudio(std::string path, std::string name);
    // Music is large, so it stays only as long as somebody holds it.
    static Varnis::Task<std::shared_ptr<Engine::AudioClip>> LoadMusic(std::string path, std::string name);
    Varnis::Task<std::shared_ptr<Engine::AnimatorController>> LoadAnimController(std::string path,
                                                                                 std::string name);

    // ---- The same for those who keep it themselves: each call loads, and whoever called disposes of it

    Varnis::Task<WrapGO> LoadWrapAsync(const std::string& name, const std::string& path = "");
    Varnis::Task<WrapGO> LoadAvatarAsync(const std::string& name);
    static std::string AvatarBundle(const std::string& name);
    Varnis::Task<WrapGO> LoadSkeloWrap(const std::string& name);
    Varnis::Task<WrapGO> LoadEffectWrap(const std::string& path, const std::string& name);
    // While the frame waits.
    WrapGO LoadWrap(const std::string& name);

    // ---- Letting go. Copies stay.

    // That of a copy names its template.
    void UnloadModel(std::string name);
    void DestroySkeloModel(const std::string& name) { templates_.Remove(name); }
    // Everything but scenes and views, with the copies that were made without a parent.
    void ClearAll();

    // ---- Scenes

    // Adds the scene, calls `action`, and makes it the active one. `failed` hears that it will never come.
    void LoadScene(const std::string& sceneName, std::function<void()> action = nullptr,
                   std::function<void()> failed = nullptr);
    // Ends the oldest one of that name. While it still loads, it never comes, and nobody is called.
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
        std::shared_ptr<Engine::SceneLoad> Load;  // null as long as its bundle is not there
    };
    Varnis::Task<> AddScene(std::shared_ptr<AddedScene> scene, std::function<void()> action,
                            std::function<void()> failed);
    bool IsWanted(const std::shared_ptr<AddedScene>& scene) const;
    // Unless another scene needs it.
    void GiveBackBundle(const std::string& sceneName);

    // It was asked for last.
    void KeepLongest(std::vector<std::shared_ptr<AvatarLoader>>::iterator loader);
    Varnis::Task<ObjectHandle> Dress(std::string key, PartMap worn, AvatarModeType mode,
                                     std::function<bool()> isWanted);
    Varnis::Task<AvatarLoader::Controller> GetAnimatorController(std::uint32_t skeleton, AvatarModeType mode);
    View NewView(int width, int height);
    // Gives it the next id.
    void Register(const View& view);
    Varnis::Task<> ShowAvatar(View view, Varnis::Ref<PartMap> worn);

    ObjectHandle root_;   // has the copies without a parent
    ObjectHandle store_;  // has the templates, and is off
    LoadCache<Code::System::Resource::WrapGO> templates_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AudioClip>> audioClips_;
    LoadCache<Code::System::AB::WrapAsset<Engine::AnimatorController>> animCtrls_;
    LoadCache<Code::System::AB::WrapBundle> loadedScene_;
    std::vector<std::shared_ptr<AddedScene>> addedScenes_;  // that nobody has unloaded

    std::vector<std::shared_ptr<AvatarLoader>> container_;  // who was asked for last stands last
    std::vector<std::shared_ptr<AvatarLoader>> defaults_;   // held, so that they stay
    FrameShare dressing_{std::chrono::milliseconds(3)};

    int fakeID_ = 0;
    std::map<int, View> fakeObjList_;
};

}  // namespace Quen
