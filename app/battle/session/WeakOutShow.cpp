#include "app/battle/session/WeakOutShow.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <random>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StartData.h"
#include "app/battle/view/FightController.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/await/Awaiter.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/physics/Body.h"
#include "platform/engine/view/Renderers.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using namespace Varnis;
using Engine::GameObject;
using Fight::FightBase;
using Global::Common::CoroutineAwaiter::Awaiter::NextFrame;

namespace {

constexpr const char* kScene = "WeakOutScence";
constexpr std::string_view kParts = "MoveObj/Map_Move_Interactor/";

GameObject& Part(const GameObject& scene, std::string_view name) {
    GameObject* const part = scene.Transform().Find(std::string(kParts).append(name));
    if (part == nullptr) throw InvalidOperationException("The stands have no " + std::string(name));
    return *part;
}

// User ids of the players who passed the round before. Empty in the first round.
std::optional<std::vector<std::int32_t>> ChosenBefore() {
    if (GameManager::Instance().CurGroundCount() == 0) return std::nullopt;
    const auto* const passed = MatchManager::Instance().Room.GetCustonProperties("PassPlayer");
    const auto* const ids = passed != nullptr ? std::get_if<std::vector<std::int32_t>>(passed) : nullptr;
    return ids != nullptr && !ids->empty() ? std::optional(*ids) : std::nullopt;
}

std::vector<int> PassedIds() {
    return Fight::FightModel::Instance().GetPassPlayerId(GameManager::Instance().CurGroundCount());
}

// Puts a figure's body a little above its stand, onto which it falls.
void PutOn(const GameObject& plane, GameObject& body) {
    body.Transform().SetPosition(plane.Transform().Position() + Engine::Space::Up * 1.2f);
    body.GetComponent<Engine::Body>()->Velocity = {};
}

void PaintTop(const GameObject& plane, std::string_view shown) {
    for (const std::string_view top : {"Maybe", "Safe", "Out"})
        if (GameObject* const one = plane.Transform().Find(top)) one->SetActive(top == shown);
}

// `show` is one of ShowType_Animat, with the number of the sex added to it.
void SetShow(const GameObject& model, int show) {
    if (const auto animator = model.FindComponent<Engine::Animator>(Engine::Search::Everything))
        animator->Set("ShowType", static_cast<float>(show));
}

}  // namespace

// ---- Preparation

void WeakOutShow::PreLoad() {
    if (match_ || !FightBase::IsShown()) return;
    match_ = std::make_shared<bool>();
    static_cast<void>(Load());
}

Task<> WeakOutShow::Load() {
    const std::weak_ptr<const bool> match = match_;
    const ObjectHandle root = co_await ModelManager::Instance().LoadModel(kScene);
    if (!root) co_return;
    if (match.expired()) {
        root->Destroy();
        co_return;
    }
    root_ = root;
    root->Transform().SetLocalPosition({0, 0, -599});
    root->SetActive(false);
    co_await GenerateModel();
}

Task<> WeakOutShow::GenerateModel() {
    const std::weak_ptr<const bool> match = match_;
    const auto room = GameGlobal::GameDataModule()->GameMatchRoom;
    const auto chosen = ChosenBefore();
    std::vector<ObjectHandle> planes;
    for (GameObject* const plane : Part(*root_, "StandPlane").Transform().Children())
        planes.push_back(*plane);
    const std::size_t count = std::min<std::size_t>(planes.size(), room->GameMembers->Count());
    for (std::size_t i = 0; i < count; ++i) {
        const int userId = ToDigitId((*room->GameMembers)[static_cast<int>(i)]->Role->digitID).value_or(0);
        if (chosen && std::ranges::find(*chosen, userId) == chosen->end()) continue;
        const ObjectHandle& plane = planes[i];
        FightBase::Inst()->Model().Load(userId, 0, [this, match, userId, plane](const ObjectHandle& model) {
            if (match.expired()) {
                if (model) model->Destroy();
            } else if (model) {
                AddRole(userId, plane, model);
            } else {
                Log().Error("Load Fail,skinId=" + std::to_string(userId));
            }
        });
        co_await NextFrame();
        if (match.expired()) co_return;
    }
}

void WeakOutShow::AddRole(int userId, const ObjectHandle& plane, const ObjectHandle& model) {
    const GameObject& pattern = Part(*root_, "RoleCollider");
    const ObjectHandle body = pattern.Home().Copy(pattern, pattern.Transform().Parent());
    PutOn(*plane, *body);
    model->Transform().SetParent(&*body, Engine::Stays::PlaceBelowParent);
    model->Transform().SetLocal({}, Engine::Space::Euler({0, 180, 0}), model->Transform().LocalScale());
    body->GetComponent<Engine::Body>()->IsKinematic = false;
    body->SetActive(true);
    // Each figure is seen well here, also in the last row, so none uses its mesh for distant views.
    for (const auto& figure : model->FindComponents<Engine::FigureRenderer>(Engine::Search::Everything))
        figure->FarMesh = nullptr;
    // Each figure has a start and a pace of its own, so that neighbours do not move alike.
    if (const auto animator = model->FindComponent<Engine::Animator>(Engine::Search::Everything)) {
        constexpr float golden = 0.618034f;
        const float share = std::fmod(golden * static_cast<float>(rolePlane_.size()), 1.0f);
        animator->Speed = 0.92f + 0.16f * share;
        animator->Play(animator->Current().Hash, 0, share);
    }
    rolePlane_[userId] = {plane, model};
}

// ---- The show

void WeakOutShow::Start() {
    root_->SetActive(true);
    ShowCount(MatchManager::Instance().RuntimeConfig().PlayerCount);
    PlayMusic();
    tweens_.Call(2.5, [this] { ShowOut(); });

    Fight::FightController* const controller = FightBase::FightCtrl();
    if (controller == nullptr) return;
    controller->Camera.ChangeCameraUpdateState(false);
    const Engine::Transform& place = Part(*root_, "CameraPos").Transform();
    const auto own = rolePlane_.find(OwnDigitId());
    if (own == rolePlane_.end() || !controller->Camera.Control)
        return controller->Camera.CameraMove(place, 0);
    controller->Camera.Control->LookTransformPos(own->second.Plane->Transform(), {0, 1.8f, -2.5f});
    tweens_.Call(1, [&place] {
        if (auto* const now = FightBase::FightCtrl()) now->Camera.CameraMove(place, 1);
    });
}

void WeakOutShow::Update(double seconds) {
    tweens_.Step(seconds, seconds);
}

void WeakOutShow::ShowOut() {
    const std::vector<int> passed = PassedIds();
    falling_.clear();
    released_ = 0;
    for (const auto& [userId, stand] : rolePlane_) {
        const bool isOut = std::ranges::find(passed, userId) == passed.end();
        PaintTop(*stand.Plane, isOut ? "Out" : "Safe");
        const auto show = isOut ? Fight::ShowType_Animat::Lose : Fight::ShowType_Animat::Pass;
        SetShow(*stand.Model,
                static_cast<int>(show) + static_cast<int>(FightBase::Inst()->Model().GetModelSex(userId)));
        if (isOut) falling_.push_back(stand);
    }
    // In a mixed order, so that nobody can tell who falls next.
    std::ranges::shuffle(falling_, std::minstd_rand(static_cast<unsigned>(falling_.size())));
    const int all = MatchManager::Instance().RuntimeConfig().PlayerCount;
    tweens_.Start(0.0f, static_cast<float>(falling_.size()), 1.5)
        .SetEase(Kui::Ease::Linear)
        .OnStep([this, all](float value) {
            Release(static_cast<std::size_t>(value));
            ShowCount(static_cast<int>(std::floor(static_cast<float>(all) - value)));
        })
        .OnEnd([this, left = passed.size()] { ShowCount(static_cast<int>(left)); });
}

void WeakOutShow::Release(std::size_t count) {
    for (; released_ < std::min(count, falling_.size()); ++released_) {
        const Stand& stand = falling_[released_];
        Engine::Body& body = *stand.Plane->GetComponent<Engine::Body>();
        body.IsKinematic = false;
        body.AddForce({0, -9.8f, 0});
        SetShow(*stand.Model, 0);
        if (const auto animator = stand.Model->FindComponent<Engine::Animator>()) {
            animator->Set("IsGrounded", 0);
            animator->CrossFade(Engine::NameHash("Jump"), 0.1f);
        }
    }
}

void WeakOutShow::ShowCount(int count) {
    if (count < std::exchange(shownCount_, count))
        AudioMixerManager::Instance().PlayActiveEffectAudio("CountUp");
    Part(*root_, "ui/countTxt")
        .GetComponent<Engine::SceneText>()
        ->SetText(std::to_string(count) + "/" +
                  std::to_string(MatchManager::Instance().RuntimeConfig().PlayerCount));
}

void WeakOutShow::PlayMusic() const {
    const Fight::FightController* const controller = FightBase::FightCtrl();
    if (controller == nullptr || !controller->IsJoin()) return;
    AudioMixerManager::Instance().SwitchBGM(
        MatchManager::Instance().Results.IsSuccess(OwnDigitId()) ? "GameWin" : "GameWeekOut");
}

// ---- The end

void WeakOutShow::Clear(bool hasNext) {
    tweens_ = {};
    if (Fight::FightController* const controller = FightBase::FightCtrl()) {
        controller->Camera.ChangeCameraUpdateState(true);
        controller->Camera.CameraReturnToTarget();
    }
    if (!hasNext) return Dispose();
    if (!root_) return;
    falling_.clear();
    const std::vector<int> passed = PassedIds();
    std::erase_if(rolePlane_, [&](const auto& entry) {
        const auto& [userId, stand] = entry;
        if (std::ranges::find(passed, userId) != passed.end()) return false;
        stand.Model->Transform().Parent()->Destroy();
        stand.Plane->Destroy();
        return true;
    });
    CloseRanks();
    root_->SetActive(false);
}

// Players who go on move to the places in front when there are few enough of them, this client's player to
// the first one.
void WeakOutShow::CloseRanks() {
    const auto& places = Part(*root_, "Few").Transform().Children();
    const bool areFew = rolePlane_.size() <= places.size();
    const int ownId = OwnDigitId();
    std::size_t next = rolePlane_.contains(ownId) ? 1 : 0;
    for (const auto& [userId, stand] : rolePlane_) {
        PaintTop(*stand.Plane, "Maybe");
        SetShow(*stand.Model, 0);
        if (!areFew) continue;
        const std::size_t place = userId == ownId ? 0 : next++;
        stand.Plane->Transform().SetPosition(places[place]->Transform().Position());
        PutOn(*stand.Plane, *stand.Model->Transform().Parent());
    }
}

void WeakOutShow::Dispose() {
    tweens_ = {};
    falling_.clear();
    rolePlane_.clear();
    match_ = nullptr;
    if (!root_) return;
    root_->Destroy();
    root_ = nullptr;
    ModelManager::Instance().UnloadModel(kScene);
}

}  // namespace Quen
