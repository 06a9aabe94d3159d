// Declares the names that the examples in the headers of app/ use.

#include "app/core/AudioMixerManager.h"
#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/HeldDevice.h"
#include "app/core/Singleton.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/core/YiDunManager.h"
#include "app/core/figures/CommonRoleModel.h"
#include "app/core/figures/CommonSkelo.h"
#include "app/core/figures/GraphEffect.h"
#include "app/core/figures/ModelManager.h"
#include "app/core/figures/PackedMaterial.h"
#include "app/core/figures/TaskAvatarLoad.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/Farewell.h"
#include "app/game/Game.h"
#include "app/headless/MatchClient.h"
#include "app/startup/PlayerFolder.h"
#include "app/ui/OwnOutfit.h"
#include "framework/uikit/nodes/Component.h"

using namespace Quen;
using Kavra::Client::EventConstants;
using Kavra::Client::KavraClient;
using Kavra::Data::Info::ItemChangeShowNotify;
using Varnis::Ref;
using Varnis::Task;

#include "app/core/Singleton.h.example"

void UpstairsExample() {
#include "app/core/Upstairs.h.example"
}

namespace {
#include "app/core/ClientFollower.h.example"
}

Task<> GameGlobalExample(Engine::Scenes& scenes){
#include "app/core/GameGlobal.h.example"
}

Task<> RefuseName();
Task<> YiDunManagerExample(std::string name, std::string accountId) {
#include "app/core/YiDunManager.h.example"
}

void HeldDeviceExample(const Ref<Kui::Component>& view) {
#include "app/core/HeldDevice.h.example"
}

void PlayerFolderExample() {
    using Engine::Application;
#include "app/startup/PlayerFolder.h.example"
}

void AudioMixerManagerExample() {
#include "app/core/AudioMixerManager.h.example"
}

using Code::System::Pool::Pooled;
using Code::System::Resource::WrapGO;
Task<Pooled<WrapGO>> LoadHat();
Task<> LoadCacheExample(LoadCache<WrapGO>& hats){
#include "app/core/figures/LoadCache.h.example"
}

Task<> ModelManagerExample(const Ref<Kavra::Data::Info::QuenRoleInfo>& role){
#include "app/core/figures/ModelManager.h.example"
}

Task<> SceneManagerExample(const Ref<Kavra::Data::Info::QuenRoleInfo>& role) {
#include "app/core/figures/lobby/SceneManager.h.example"
}

void AvatarBuilderExample(Engine::Scenes& scenes, AvatarBuilder::ObjectHandle skeleton,
                          AvatarBuilder::ObjectHandle hair, AvatarBuilder::ObjectHandle head,
                          AvatarBuilder::ObjectHandle body, Engine::GameObject& store) {
#include "app/core/figures/AvatarBuilder.h.example"
}

void PackedMaterialExample(const Engine::Material& pattern,
                           const std::vector<std::shared_ptr<Engine::Material>>& materials,
                           const std::shared_ptr<Engine::Mesh>& mesh,
                           const Engine::Handle<Engine::FigureRenderer>& renderer){
#include "app/core/figures/PackedMaterial.h.example"
}

Task<> AvatarLoaderExample(std::string uuid, PartMap worn, std::uint32_t hat, std::uint32_t shoes) {
#include "app/core/figures/AvatarLoader.h.example"
}

void TaskAvatarLoadExample(const std::shared_ptr<AvatarBuilder>& builder, const PartMap& worn) {
#include "app/core/figures/TaskAvatarLoad.h.example"
}

void DressSomebody();
Task<> FrameShareExample(FrameShare& share){
#include "app/core/figures/FrameShare.h.example"
}

Task<> FakeObjectExample(const Ref<PartMap>& worn, const Ref<Kui::Graph>& graph) {
#include "app/core/figures/FakeObject.h.example"
}

void ShowFigure(const Ref<Kui::Graph>& graph, const Ref<PartMap>& worn);
void DressingExample(const Ref<Kui::Graph>& graph) {
#include "app/core/figures/Dressing.h.example"
}

void OwnOutfitExample() {
#include "app/ui/OwnOutfit.h.example"
}

void CommonRoleModelExample(CommonRoleModel& figure_, const Ref<Kavra::Data::Info::QuenRoleInfo>& role,
                            const Ref<Kui::Graph>& graph, float pixels) {
#include "app/core/figures/CommonRoleModel.h.example"
}

void GraphEffectExample(GraphEffect& light_, const Ref<Kui::Graph>& graph) {
#include "app/core/figures/GraphEffect.h.example"
}

struct Badge {
    Task<> Show(const Ref<Kui::Graph>& graph);
    CommonSkelo badge_;
};
Task<> Badge::Show(const Ref<Kui::Graph>& graph) {
#include "app/core/figures/CommonSkelo.h.example"
}

void GameExample(const std::shared_ptr<Window::IWindow>& window) {
#include "app/game/Game.h.example"
}

void FarewellExample(HomeServer& home) {
#include "app/game/Farewell.h.example"
}

void MatchClientExample() {
#include "app/headless/MatchClient.h.example"
}
