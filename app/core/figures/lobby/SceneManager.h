#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/figures/CommonRoleAnim.h"
#include "app/core/figures/ModelManager.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// The lobby behind the windows: its scene, and who stands there. All of it is below the object of this, so
// that whoever switches that off hides it:
//
//     SceneManager& lobby = SceneManager::Instance();
//     co_await lobby.AddPlayer(role);
//     lobby.RoleAnim()->SetAnimStatus(RoleAnimStatus::MixedIdle);
//
// What stands here has a number, from 0 on, which is never given twice. It is 1.5 times as large as
// elsewhere. Main thread only.
class SceneManager final : public Global::Common::SceneSingleton<SceneManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.SceneManager";
    using SceneSingleton::SceneSingleton;

    using ObjectHandle = ModelManager::ObjectHandle;

    // ---- Players

    // Dressed, at the origin. Whoever is there already keeps his number and changes his clothes, when they
    // are others: the old ones stay until the new ones are ready, and the last call counts. An exception when
    // he cannot be dressed, and an OperationCanceledException when he was removed meanwhile.
    Varnis::Task<int> AddPlayer(Varnis::Ref<Kavra::Data::Info::QuenRoleInfo> info);
    void RemovePlayer(const std::string& uuid);
    void RemoveAllPlayer();
    // What that player wears; null for other numbers.
    std::shared_ptr<AvatarLoader> GetPlayer(int serial) const;
    // Of the player who was added last; null when he is gone.
    const Engine::Handle<CommonRoleAnim>& RoleAnim() const noexcept { return commonRoleAnim_; }

    // ---- Things

    int AddObject(const ObjectHandle& object, const Engine::Vector3& position);
    // A part of a figure, by the name of its model.
    Varnis::Task<int> AddObject(std::string name, Engine::Vector3 position = {});
    // It is destroyed. An unknown number does nothing.
    void RemoveObject(int serial);

    // ---- The scene

    // A model in the place of the scene before; the last call counts. Its object "CameraRig", if it has one,
    // turns as the player drags. When it cannot be loaded, there is an error in the log, and no scene.
    Varnis::Task<> Load(std::string fileName, int layer);
    // With all who stand there.
    void Unload() { Clear(); }

private:
    struct Player {
        int Serial = -1;
        int Call = -1;  // the last one that was heard
        Varnis::Ref<PartMap> Worn;
        std::shared_ptr<AvatarLoader> Loader;  // held, so that it stays
    };

    void OnCreated() override { Object().KeepAcrossScenes(); }
    void OnDestroyed() override { Clear(); }

    void Dress(Player& player, const ObjectHandle& figure, const Varnis::Ref<PartMap>& worn, int call);
    // Below this, and in the size of all that stands here.
    void Place(const ObjectHandle& object, const Engine::Vector3& position);
    void Clear();
    Varnis::Task<ModelManager::WrapGO> LoadWrap(std::string name);

    ModelManager::WrapGO wrap_;
    int loads_ = 0;
    std::map<int, ObjectHandle> objectMap_;
    int serial_ = 0;
    std::map<std::string, Player> playerMap_;
    std::map<int, std::string> coming_;  // players who are being dressed, by the number of their call
    int calls_ = 0;
    Engine::Handle<CommonRoleAnim> commonRoleAnim_;
};

}  // namespace Quen
