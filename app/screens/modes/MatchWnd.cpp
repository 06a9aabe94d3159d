#include <memory>

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/RaceModule.h"
#include "framework/uikit/motion/Transition.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMatchRoomData;
using Varnis::Ref;
using Varnis::Task;

namespace {

// Turns the planet below the walking players.
class SceneBallRotation final : public Engine::Component {
public:
    using Component::Component;

    Engine::Vector3 speed{-10, 0, 0};  // degrees a second
    bool isRotate = true;

private:
    void OnUpdate() override {
        if (!isRotate) return;
        Engine::Transform& transform = Object().Transform();
        const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
        transform.SetLocalRotation(transform.LocalRotation() * Engine::Space::Euler(speed * seconds));
    }
};

// A scene with a planet. It is shared with the coroutine that loads it, so the scene is removed when both
// have ended.
class Planet {
public:
    Planet() = default;
    ~Planet() {
        if (scene_) ModelManager::Instance().RemoveFakeObject(scene_);
    }
    Planet(const Planet&) = delete;
    Planet& operator=(const Planet&) = delete;

    static Task<> Load(std::shared_ptr<Planet> planet) {
        const Kui::Vector2 size = Kui::Root::Current().Size();
        planet->scene_ = co_await ModelManager::Instance().GetFakeObject(
            "matchscene", static_cast<int>(size.X), static_cast<int>(size.Y));
        planet->Begin();
    }
    void Show(Kui::Graph& graph) {
        graph.Show(scene_->KuiImage());
        scene_->Model()->SetActive(true);
        ball_->isRotate = true;
    }
    void Hide() {
        if (scene_) scene_->Model()->SetActive(false);
    }
    void Stop() {
        if (ball_) ball_->isRotate = false;
    }

private:
    void Begin() {
        ball_ = scene_->Model()->AddComponent<SceneBallRotation>();
        Engine::Camera& camera = *scene_->Camera();
        camera.FieldOfView = 50;
        camera.FarDistance = 1000;
        camera.Object().Transform().SetLocal({0, 51.3f, 5.75f}, Engine::Space::Euler({0, 180, 0}),
                                             Engine::Vector3(1));
        Engine::Transform& place = scene_->Model()->Transform();
        place.SetLocalPosition(place.LocalPosition() + Engine::Vector3(0, 50, 0));
        scene_->SetNoBgMode();
        Hide();
    }

    ModelManager::View scene_;
    Engine::Handle<SceneBallRotation> ball_;
};

constexpr int kSlots = 4;
constexpr float kSuccessSeconds = 1.5f;
constexpr float kSecondsBetweenRanks = 60;

// The search for a match: the team walks over a small planet until enough players have come.
class MatchWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        OnTap("cancelBtn", [] { return Cancel(); });
        OnEvent(EventConstants::OnMatchFail, [this] { return Fail(); });
        OnEvent(EventConstants::OnGameMatchRoomUpdate, [this] { ShowCount(); });
        // Both events can come for one match. The second one counts when the player is alone with bots, the
        // first one otherwise.
        OnEvent(EventConstants::OnGameMatchRoomStartGame, [this] { return ShowSuccess(false); });
        OnEvent(EventConstants::OnGameMatchRoomCreateDetsimRoom, [this] { return ShowSuccess(true); });
        OnEvent(EventConstants::OnGameMatchRoomWaitingDetsim, [this] { return ShowQueue(); });
    }
    Task<> Refresh() override {
        if (!planet_ || arrival_.IsFaulted()) {
            planet_ = std::make_shared<Planet>();
            arrival_ = Planet::Load(planet_);
        }
        View()->Transition("begin")->Play();
        SetPage("showCancel", IsLeader() && !GameGlobal::GameDataModule()->IsPrixGameMode());
        SetPage("showWaiting", 0);
        ShowCount();
        Begin(RememberSegment());
        ShowMembers();
        co_await Here(arrival_);
        planet_->Show(*Part<Kui::Graph>("fullscreen_bg_scene"));
    }
    void OnHide() override {
        args = nullptr;
        planet_->Hide();
    }
    void Disposing() override {
        planet_ = nullptr;
        UIBaseWnd::Disposing();
    }

private:
    static const Ref<GameMatchRoomData>& Room() {
        return GameGlobal::Client()->GameDataModule->GameMatchRoom;
    }

    // ---- The team

    static Ref<Kavra::Data::Info::GameTeamData> Team() {
        return GameGlobal::Client()->GameTeamModule->GameTeam();
    }
    static bool IsLeader() {
        const auto leader = Team() ? Team()->GetLeader() : nullptr;
        return leader && Utilities::IsSelf(leader->Role->uuid);
    }

    void ShowMembers() {
        if (!Team()) return;
        const int count = Team()->GameTeamMembers->Count();
        const auto slots = Part<Kui::Component>("MatchMemberListComp");
        slots->Controller("showCount")->Select(std::clamp(count, 1, kSlots) - 1);
        const auto& members = Team()->GameTeamMembers->Values();
        auto member = members.begin();
        for (int i = 0; i < kSlots; ++i) {
            const auto slot = slots->Child<Kui::Component>("matchMember" + std::to_string(i));
            slot->SetVisible(i < count);
            if (i < count) ShowMember(**member++, *slot);
        }
    }
    void ShowMember(const Kavra::Data::Info::GameMember& member, Kui::Component& slot) {
        const auto& role = *member.Role;
        slot.Child<CharacterHeader>("roleHeader")->ShowFace(role);
        slot.Child("nameTxt")->SetText(PlayerNames::Of(member));
        Begin(Walk(slot.Child<Kui::Graph>("roleGraph"), role.Avatar->avatar));
    }
    Task<> Walk(Kui::Ref<Kui::Graph> graph, Ref<PartMap> worn) {
        co_await Here(Figure(graph).ShowIn(graph, worn, Mood::Hopeful));
        Figure(graph).PlayAnim("Match_Walk");
    }

    // Stores the rank before the match, so that the results can show the change.
    static Task<> RememberSegment() {
        const std::int32_t score = co_await GameGlobal::RaceModule()->GetSegment();
        const GameDataManager& tables = GameDataManager::Instance();
        if (const auto segment = tables.GetSegment(score)) tables.SetPreSegment(segment->Id);
    }

    // ---- What the server says

    void ShowCount() {
        if (!Room() || !Room()->MatchInfoTemplate) return;
        // The room of the last match stays until there is a new one. Only the team waits then.
        const int count =
            Room()->IsOut || !Team() ? Room()->GameMembers->Count() : Team()->GameTeamMembers->Count();
        Part("countTxt")->SetText(Varnis::Format("{0}/{1}", count, Room()->MatchInfoTemplate->MatchCount));
    }
    static Task<bool> Cancel() { return GameGlobal::Client()->GameMatchModule->LeaveMatch(); }
    Task<> Fail() {
        FloatingTipsManager::Instance().Fire("玩家不足，请稍后再匹配");
        if (View()->Controller("showCancel")->Selected() == 1) co_await Here(Cancel());
    }

    Task<> ShowSuccess(bool isAmongBots) {
        if (!Room() || Room()->IsAllAI() != isAmongBots) co_return;
        AudioMixerManager::Instance().PlayActiveEffectAudio("MatchFound");
        planet_->Stop();
        SetPage("showCancel", 0);
        for (int i = 0; i < kSlots; ++i)
            Figure(Part<Kui::Graph>("MatchMemberListComp/matchMember" + std::to_string(i) + "/roleGraph"))
                .CrossFade("MatchSuccessful");
        View()->Transition("success")->Play();
        const auto stars = Part<Kui::Graph>("fullscreen_bg_success");
        PlayEffect(stars, "战斗内/matchsuccessful");
        co_await Here(Utilities::Delay(kSuccessSeconds));
        Effect(stars).Stop();
    }

    Task<> ShowQueue() {
        const auto match = GameGlobal::Client()->GameMatchModule;
        SetPage("showWaiting", 1);
        Part("waitingTxt")->SetText(Lang("match_queue", match->WaitingRank));
        co_await Here(Utilities::Delay(kSecondsBetweenRanks));
        co_await Here(match->GetWaitingRank());
    }

    std::shared_ptr<Planet> planet_;
    Task<> arrival_;
};

}  // namespace

Ref<UIBaseWnd> MakeMatchWnd() {
    return Varnis::MakeRef<MatchWnd>();
}

}  // namespace Quen
