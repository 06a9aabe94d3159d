#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/figures/CommonRoleAnim.h"
#include "app/core/figures/ModelManager.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// The lobby behind the windows: its scene, and the figures in it. All of it is below the object of this
// component, which can be switched off to hide it:
//
//     SceneManager& lobby = SceneManager::Instance();
//     co_await lobby.AddPlayer(role);
//     lobby.RoleAnim()->SetAnimStatus(RoleAnimStatus::MixedIdle);
//
// Each object here has a number, from 0 on, which is never used again. Objects are 1.5 times as large as
// elsewhere. Main thread only.
class SceneManager final : public Global::Common::SceneSingleton<SceneManager> {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.SceneManager";
    using SceneSingleton::SceneSingleton;

    using ObjectHandle = ModelManager::ObjectHandle;

    // ---- Players

    // Shows a dressed player at the origin, and gives the number of the figure. A player who is there already
    // keeps his number and changes his clothes. The old ones stay until the new ones are ready, and the last
    // call counts. Ends with an exception when the player cannot be dressed, and with an
    // OperationCanceledException when he was removed meanwhile.
    Varnis::Task<int> AddPlayer(Varnis::Ref<Kavra::Data::Info::QuenRoleInfo> info);
    void RemovePlayer(const std::string& uuid);
    void RemoveAllPlayer();
    // The outfit of the player with this number; null when there is none.
    std::shared_ptr<AvatarLoader> GetPlayer(int serial) const;
    // The animations of the player who was added last; null when he is gone.
    const Engine::Handle<CommonRoleAnim>& RoleAnim() const noexcept { return commonRoleAnim_; }

    // ---- Things

    int AddObject(const ObjectHandle& object, const Engine::Vector3& position);
    // Adds a copy of an avatar model by its name.
    Varnis::Task<int> AddObject(std::string name, Engine::Vector3 position = {});
    // Destroys the object. Does nothing for an unknown number.
    void RemoveObject(int serial);

    // ---- The scene

    // Loads a model as the scene, in the place of the former one; the last call counts. Its object
    // "CameraRig", if there is one, turns as the player drags. If the model cannot be loaded, there is no
    // scene, and the log gets an error.
    Varnis::Task<> Load(std::string fileName, int layer);
    // Removes the scene, and everything that was added to it.
    void Unload() { Clear(); }

private:
    struct Player {
        int Serial = -1;
        int Call = -1;  // number of the last call of AddPlayer that has counted
        Varnis::Ref<PartMap> Worn;
        std::shared_ptr<AvatarLoader> Loader;  // kept here, so that it stays loaded
    };

    void OnCreated() override { Object().KeepAcrossScenes(); }
    void OnDestroyed() override { Clear(); }

    void Dress(Player& player, const ObjectHandle& figure, const Varnis::Ref<PartMap>& worn, int call);
    // Puts an object into the lobby, in the size of all objects here.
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
