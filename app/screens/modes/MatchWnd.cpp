#include <memory>

#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/core/figures/CommonRoleModel.h"
#include "app/core/figures/GraphEffect.h"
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
#include "framework/core/util/Format.h"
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

// Turns the planet below those who walk on it.
class SceneBallRotation final : public Engine::Component {
public:
    using Component::Component;

    Engine::Vector3 speed{-10, 0, 0};  // in degrees a second
    bool isRotate = true;

private:
    void OnUpdate() override {
        if (!isRotate) return;
        Engine::Transform& transform = Object().Transform();
        const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
        transform.SetLocalRotation(transform.LocalRotation() * Engine::Space::Euler(speed * seconds));
    }
};

constexpr int kSlots = 4;
constexpr float kSuccessSeconds = 1.5f;
constexpr float kSecondsBetweenRanks = 60;

// The team walks over a small planet while others come.
class MatchWnd final : public UIBaseWnd {
protected:
    Task<> OnAwake() override {
        View()->Child("cancelBtn")->OnClick().Add<&MatchWnd::OnCancel>(this);
        client_.Register<&MatchWnd::OnMatchFail>(EventConstants::OnMatchFail, this);
        client_.Register<&MatchWnd::ShowCount>(EventConstants::OnGameMatchRoomUpdate, this);
        client_.Register<&MatchWnd::OnStartGame>(EventConstants::OnGameMatchRoomStartGame, this);
        client_.Register<&MatchWnd::OnCreateRoom>(EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
        client_.Register<&MatchWnd::OnWaiting>(EventConstants::OnGameMatchRoomWaitingDetsim, this);
        static_cast<void>(MakeScene());
        Refresh();
        co_return;
    }
    void OnResume() override {
        UIBaseWnd::OnResume();
        Refresh();
    }
    void OnHide() override {
        UIBaseWnd::OnHide();
        args = nullptr;
        isHide_ = true;
        success_ = nullptr;
        effect_.Stop();
        models_.clear();
        ShowScene(false);
    }
    void Disposing() override {
        client_.Stop();
        models_.clear();
        if (scene_) ModelManager::Instance().RemoveFakeObject(scene_);
        UIBaseWnd::Disposing();
    }

private:
    static const Ref<GameMatchRoomData>& Room() {
        return GameGlobal::Client()->GameDataModule->GameMatchRoom;
    }

    // ---- The planet

    Task<> MakeScene() {
        const auto alive = shared_from_this();
        const Kui::Vector2 size = Kui::Root::Current().Size();
        const auto scene = co_await ModelManager::Instance().GetFakeObject(
            "matchscene", static_cast<int>(size.X), static_cast<int>(size.Y));
        if (IsDisposed() || !scene || !scene->Model()) {
            ModelManager::Instance().RemoveFakeObject(scene);
            co_return;
        }
        scene_ = scene;
        ball_ = scene->Model()->AddComponent<SceneBallRotation>();
        Engine::Camera& camera = *scene->Camera();
        camera.FieldOfView = 50;
        camera.FarDistance = 1000;
        camera.Object().Transform().SetLocal({0, 51.3f, 5.75f}, Engine::Space::Euler({0, 180, 0}),
                                             Engine::Vector3(1));
        Engine::Transform& place = scene->Model()->Transform();
        place.SetLocalPosition(place.LocalPosition() + Engine::Vector3(0, 50, 0));
        scene->SetNoBgMode();
        View()->Child<Kui::Graph>("backgroundGraph")->Show(scene->KuiImage());
        ShowScene(!isHide_);
    }
    void ShowScene(bool isShown) {
        if (scene_ && scene_->Model()) scene_->Model()->SetActive(isShown);
    }
    void Turn(bool turns) {
        if (ball_) ball_->isRotate = turns;
    }

    // ---- The team

    void Refresh() {
        isHide_ = false;
        ShowScene(true);
        View()->Transition("begin")->Play();
        const auto client = GameGlobal::Client();
        const auto team = client->GameTeamModule->GameTeam();
        const auto leader = team ? team->GetLeader() : nullptr;
        const bool isLeader = leader && leader->Role->uuid == client->CharacterModule->GetRoleId();
        View()
            ->Controller("showCancel")
            ->Select(isLeader && !client->GameDataModule->IsPrixGameMode() ? 1 : 0);
        View()->Controller("showWaiting")->Select(0);
        ShowCount();
        static_cast<void>(RememberSegment());
        Turn(true);
        if (team) ShowMembers(*team);
    }

    void ShowMembers(const Kavra::Data::Info::GameTeamData& team) {
        const auto members = View()->Child<Kui::Component>("MatchMemberListComp");
        members->Controller("showCount")->Select(std::clamp(team.GameTeamMembers->Count(), 1, kSlots) - 1);
        const auto slot = [&](int index) {
            return members->Child<Kui::Component>("matchMember" + std::to_string(index));
        };
        for (int i = 0; i < kSlots; ++i) slot(i)->SetVisible(i < team.GameTeamMembers->Count());
        int index = 0;
        for (const auto& [id, member] : *team.GameTeamMembers) {
            if (index == kSlots) break;
            const auto place = slot(index);
            place->Child<CharacterHeader>("roleHeader")
                ->SetFrame(static_cast<std::int32_t>(member->Role->iconId),
                           static_cast<std::int32_t>(member->Role->iconFrameId), "", false);
            place->Child("nameTxt")->SetText(PlayerNames::Of(*member));
            static_cast<void>(ShowMember(ModelAt(index++), member->Role->Avatar->avatar,
                                         place->Child<Kui::Graph>("roleGraph")));
        }
    }
    std::shared_ptr<CommonRoleModel> ModelAt(int index) {
        while (static_cast<int>(models_.size()) <= index)
            models_.push_back(std::make_shared<CommonRoleModel>());
        return models_[static_cast<std::size_t>(index)];
    }
    static Task<> ShowMember(std::shared_ptr<CommonRoleModel> model, Ref<PartMap> worn,
                             Kui::Ref<Kui::Graph> graph) {
        co_await model->ShowIn(graph, worn);
        model->PlayAnim("Match_Walk");
    }

    // The results tell later how the player's rank has changed.
    static Task<> RememberSegment() {
        const std::int32_t score = co_await GameGlobal::RaceModule()->GetSegment();
        const GameDataManager& tables = GameDataManager::Instance();
        if (const auto segment = tables.GetSegment(score)) tables.SetPreSegment(segment->Id);
    }

    // ---- What the server says

    void ShowCount() {
        if (!Room() || !Room()->MatchInfoTemplate) return;
        // The room of the last race stays until there is another one. Of those in it, only the team waits
        // now.
        const auto& team = GameGlobal::Client()->GameTeamModule->GameTeam();
        const int count =
            Room()->IsOut || !team ? Room()->GameMembers->Count() : team->GameTeamMembers->Count();
        View()
            ->Child("countTxt")
            ->SetText(Varnis::Format("{0}/{1}", count, Room()->MatchInfoTemplate->MatchCount));
    }
    void OnMatchFail() {
        FloatingTipsManager::Instance().Fire("玩家不足，请稍后再匹配");
        if (View()->Controller("showCancel")->Selected() == 1) OnCancel();
    }
    void OnCancel() { static_cast<void>(GameGlobal::Client()->GameMatchModule->LeaveMatch()); }

    // One of the two comes first, as many people as there are in the room.
    void OnStartGame() {
        if (!isHide_ && Room() && !Room()->IsAllAI()) static_cast<void>(ShowSuccess());
    }
    void OnCreateRoom() {
        if (!isHide_ && Room() && Room()->IsAllAI()) static_cast<void>(ShowSuccess());
    }
    Task<> ShowSuccess() {
        const auto alive = shared_from_this();
        Turn(false);
        View()->Controller("showCancel")->Select(0);
        for (const auto& model : models_) model->CrossFade("MatchSuccessful");
        View()->Transition("success")->Play();
        effect_.Play(View()->Child<Kui::Graph>("backgroundGraph"), "战斗内/matchsuccessful");
        const auto run = success_ = std::make_shared<int>();
        co_await Utilities::Delay(kSuccessSeconds);
        if (run == success_) effect_.Stop();
    }

    void OnWaiting() {
        View()->Controller("showWaiting")->Select(1);
        const auto match = GameGlobal::Client()->GameMatchModule;
        View()
            ->Child("waitingTxt")
            ->SetText(Varnis::Format(GameDataManager::Lang("match_queue"), match->WaitingRank));
        static_cast<void>(AskForRank(match));
    }
    static Task<> AskForRank(Ref<Kavra::Client::Modules::GameMatchModule> match) {
        co_await Utilities::Delay(kSecondsBetweenRanks);
        if (GameGlobal::Client() && match == GameGlobal::Client()->GameMatchModule)
            co_await match->GetWaitingRank();
    }

    ClientFollower client_;
    bool isHide_ = true;
    ModelManager::View scene_;
    Engine::Handle<SceneBallRotation> ball_;
    std::vector<std::shared_ptr<CommonRoleModel>> models_;
    GraphEffect effect_;
    std::shared_ptr<int> success_;  // the last one that shows
};

}  // namespace

Ref<UIBaseWnd> MakeMatchWnd() {
    return Varnis::MakeRef<MatchWnd>();
}

}  // namespace Quen
