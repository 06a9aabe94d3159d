#include "app/core/figures/lobby/SceneManager.h"

#include <algorithm>
#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/lobby/SceneCameraManager.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/driver/EngineHelper.h"

namespace Quen {

using namespace Varnis;
using Code::System::Resource::ResourceSystem;
using Engine3D::EngineHelper::GetOrAddComponent;
using Kavra::Client::Engine::PathIndexer;

namespace {

constexpr int kLayer = 1;
constexpr float kScale = 1.5f;

}  // namespace

// ---- Players

Task<int> SceneManager::AddPlayer(Ref<Kavra::Data::Info::QuenRoleInfo> info) {
    const Engine::Handle<SceneManager> self = *this;
    const std::string uuid(info->uuid);
    const auto worn = MakeRef<PartMap>(*info->Avatar->avatar);
    const int call = calls_++;
    coming_.emplace(call, uuid);
    const auto isWanted = [=, this] { return self && coming_.contains(call); };
    const ObjectHandle figure =
        co_await ModelManager::Instance().LoadAvatar(uuid, worn, AvatarModeType::h_, isWanted);
    if (!isWanted()) {
        if (figure) figure->Destroy();
        throw OperationCanceledException();
    }
    coming_.erase(call);
    if (!figure) throw Exception("Nobody can be shown in the lobby for " + uuid);

    Player& player = playerMap_[uuid];
    Dress(player, figure, worn, call);
    player.Loader = ModelManager::Instance().GetLoaderWithConfig(*player.Worn);
    commonRoleAnim_ = GetOrAddComponent<CommonRoleAnim>(*objectMap_.at(player.Serial));
    co_return player.Serial;
}

// A later call may be ready before an earlier one.
void SceneManager::Dress(Player& player, const ObjectHandle& figure, const Ref<PartMap>& worn, int call) {
    const bool isNew = player.Worn == nullptr, isLast = call > player.Call;
    if (isLast) player.Call = call;
    if (!isNew && (!isLast || AvatarLoader::IsSame(*worn, *player.Worn))) return figure->Destroy();
    player.Worn = worn;
    if (isNew) {
        player.Serial = AddObject(figure, {});
    } else {
        Place(figure, {});
        std::exchange(objectMap_.at(player.Serial), figure)->Destroy();
    }
}

void SceneManager::RemovePlayer(const std::string& uuid) {
    std::erase_if(coming_, [&](const auto& call) { return call.second == uuid; });
    if (const auto player = playerMap_.extract(uuid)) RemoveObject(player.mapped().Serial);
}

void SceneManager::RemoveAllPlayer() {
    coming_.clear();
    for (const auto& [uuid, player] : std::exchange(playerMap_, {})) RemoveObject(player.Serial);
}

std::shared_ptr<AvatarLoader> SceneManager::GetPlayer(int serial) const {
    const auto found =
        std::ranges::find(playerMap_, serial, [](const auto& player) { return player.second.Serial; });
    return found != playerMap_.end() ? found->second.Loader : nullptr;
}

// ---- Things

void SceneManager::Place(const ObjectHandle& object, const Engine::Vector3& position) {
    Engine::Transform& place = object->Transform();
    place.SetParent(&Object(), Engine::Stays::PlaceBelowParent);
    place.SetLocalPosition(position);
    place.SetLocalScale(Engine::Vector3(kScale));
    Engine3D::EngineHelper::SetLayer(*object, kLayer);
}

int SceneManager::AddObject(const ObjectHandle& object, const Engine::Vector3& position) {
    Place(object, position);
    objectMap_.emplace(serial_, object);
    return serial_++;
}

Task<int> SceneManager::AddObject(std::string name, Engine::Vector3 position) {
    const Engine::Handle<SceneManager> self = *this;
    const ObjectHandle copy = co_await ModelManager::Instance().LoadAvatar(std::move(name), Object());
    if (!self || !copy) throw OperationCanceledException();
    co_return AddObject(copy, position);
}

void SceneManager::RemoveObject(int serial) {
    const auto removed = objectMap_.extract(serial);
    std::erase_if(playerMap_, [&](const auto& player) { return player.second.Serial == serial; });
    if (!removed || !removed.mapped()) return;
    const std::string name = removed.mapped()->Name();
    removed.mapped()->Destroy();
    ModelManager::Instance().UnloadModel(name);
}

// ---- The scene

Task<> SceneManager::Load(std::string fileName, int layer) {
    const Engine::Handle<SceneManager> self = *this;
    std::exchange(wrap_, nullptr).Dispose();
    const int load = ++loads_;
    const ModelManager::WrapGO wrap = co_await LoadWrap(fileName);
    if (!self || load != loads_ || !wrap || !wrap->SceneObject()) {
        wrap.Dispose();
        if (self && load == loads_) Log().Error("There is no scene " + fileName);
        co_return;
    }
    wrap_ = wrap;
    wrap->SceneObject()->SetLayer(layer);
    if (Engine::GameObject* const rig =
            Engine3D::EngineHelper::FindRecursive(wrap->SceneObject()->Transform(), "CameraRig"))
        GetOrAddComponent<SceneCameraManager>(*rig);
}

Task<ModelManager::WrapGO> SceneManager::LoadWrap(std::string name) {
    const std::string bundle = PathIndexer::ModelDir + "/" + ToLower(name) + ".ab";
    Log().Info("------------ SceneManager: Load:" + name + " from:" + bundle);
    return ResourceSystem::GetWrapGOAsync(bundle, name, false, 0, nullptr, Object());
}

void SceneManager::Clear() {
    ++loads_;
    coming_.clear();
    playerMap_.clear();
    for (const auto& [serial, object] : std::exchange(objectMap_, {}))
        if (object) object->Destroy();
    std::exchange(wrap_, nullptr).Dispose();
}

}  // namespace Quen
