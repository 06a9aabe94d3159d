/*
 * Shows a dressed figure in a window and animates it. Refreshes get a view from ModelManager;
 * Dress then adds the shadow and the animation components to its model and starts ShowOff. The
 * state is in Shown, which the loading coroutines hold themselves, so they can end after their
 * owner. Wish numbers the refreshes: a coroutine remembers its number and, after a wait, goes on
 * only if no later refresh or Dispose has raised it.
 */
#include "app/core/figures/CommonRoleModel.h"

#include <algorithm>
#include <array>

#include "app/core/Log.h"
#include "app/core/UIRows.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/Crown.h"
#include "framework/engine/driver/EngineHelper.h"
#include "framework/uikit/nodes/Root.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;
using Varnis::Engine3D::EngineHelper::GetOrAddComponent;
using View = ModelManager::View;

namespace {

constexpr std::array matchPose = {"Matching01", "Matching02", "Matching03"};
constexpr double kMatchSeconds = 10;

// How much larger the picture is for figures that jump or wear a crown than for those that stand still.
constexpr float kRoom = 1.4f;
// Where the ground is in the picture of a view: the share of its height from above.
constexpr float kGround = 0.879f;

// Adds a shadow, which is destroyed with the model.
Task<> AddShadow(ModelManager::ObjectHandle model) {
    // An exception ends here, so Dress, which waits for this task, goes on with a figure that
    // merely lacks its shadow.
    try {
        co_await ModelManager::Instance().LoadModel("shadow_1", "", model);
    } catch (const std::exception& error) {
        Log().Error("A figure has no shadow", error);
    }
}

// The window on top must have a row in UIRows, which turns its tag into the name that the table is
// asked for.
bool IsShownInTopWindow(std::uint32_t skeleton) {
    const auto top = Upstairs::Instance().Windows().TopWindow();
    return top &&
           GameDataManager::Instance().IsAvatarShow(static_cast<std::int32_t>(skeleton),
                                                    std::ranges::find(UIRows(), *top, &UIRow::Tag)->Name);
}

}  // namespace

// ---- Who it is

Task<> CommonRoleModel::ShowIn(Ref<Kui::Graph> graph, Ref<PartMap> worn, Mood mood) {
    // Who feels something begins anew, and so does a figure that needs a picture of another size.
    const bool isStill = mood == Mood::Calm || mood == Mood::Hopeful;
    // The exchange also stores the new mood, which the other ShowIn reads. Calm after Calm keeps
    // the view and changes only the clothes; Glad after Glad starts over, and so does Hopeful
    // after Calm.
    if (std::exchange(shown_->Mood, mood) != mood || !isStill) Dispose();
    return ShowIn(shown_, std::move(graph), std::move(worn));
}

Task<> CommonRoleModel::ShowIn(ShownRef shown, Ref<Kui::Graph> graph, Ref<PartMap> worn) {
    const bool isCalm = shown->Mood == Mood::Calm;
    // A graph of 200 by 300 gets a picture of about 280 by 420 for every mood but Calm.
    const Kui::Vector2 size = graph->Size() * (isCalm ? 1 : kRoom);
    const Task<> dressing = Dress(shown, Varnis::MakeRef<PartMap>(*worn), static_cast<int>(size.X),
                                  static_cast<int>(size.Y), nullptr);
    // Dress has begun to run in the call above and has raised Wish already, so this is the number
    // of this very refresh. Read before that call, it would be too small, and the check after the
    // wait would always end the method.
    const int wish = shown->Wish;
    co_await dressing;
    if (wish != shown->Wish || !shown->View) co_return;
    if (!isCalm) co_await ShowMood(shown);
    // Checked again, since another refresh may have begun while the crown was loading.
    if (wish == shown->Wish) graph->Show(shown->View->KuiImage());
}

Task<> CommonRoleModel::ShowMood(ShownRef shown) {
    const auto model = shown->View->Model();
    if (!model) co_return;
    // The larger picture also enlarges the figure, so a scale of 1 / 1.4, about 0.71, brings it
    // back to the size it has when calm.
    model->Transform().SetLocalScale(Engine::Vector3(1 / kRoom));
    // The figure's feet stay where they would be without the extra room.
    shown->View->KuiImage()->SetPivot({0.5f, kGround});
    // ShowIn does not call this for Calm, and Hopeful is excluded here, so Brave is what remains
    // for the last case.
    if (shown->Anim && shown->Mood != Mood::Hopeful)
        shown->Anim->SetAnimStatus(RoleAnimStatus::SimpleAnim, shown->Mood == Mood::Glad   ? "Glad"
                                                               : shown->Mood == Mood::Best ? "Best"
                                                                                           : "Brave");
    // The model is noted before its crown is loaded, so another call for the same model does not
    // add a second one.
    if (shown->Mood != Mood::Best || std::exchange(shown->Crowned, model) == model) co_return;
    try {
        co_await PutCrownOn(model);
    } catch (const std::exception& error) {
        Log().Error("The best has no crown", error);
    }
}

Task<> CommonRoleModel::RefreshModel(Ref<PartMap> worn, int width, int height,
                                     Kui::Ref<Kui::Component> window) {
    // The outfit is copied, because the caller may change his own while the parts are loading.
    return Dress(shown_, Varnis::MakeRef<PartMap>(*worn), width, height, std::move(window));
}

Task<> CommonRoleModel::RefreshModel(std::string uuid, int width, int height) {
    return Show(shown_, ModelManager::Instance().GetFakeObject(std::move(uuid), width, height));
}

void CommonRoleModel::Dispose() {
    // Makes loads that are still running remove their views when these arrive, instead of storing
    // them.
    ++shown_->Wish;
    StopMatch();
    if (shown_->View) ModelManager::Instance().RemoveFakeObject(std::exchange(shown_->View, nullptr));
}

Task<> CommonRoleModel::Show(ShownRef shown, Task<View> loading) {
    const int wish = ++shown->Wish;
    const View view = co_await loading;
    ModelManager& models = ModelManager::Instance();
    // If two refreshes have the numbers 1 and 2, the view of the first is removed whenever it
    // arrives, even after that of the second.
    if (wish != shown->Wish) co_return models.RemoveFakeObject(view);
    // The old view is replaced only now, so it stays while the new one loads. On the first
    // refresh, null is passed on.
    models.RemoveFakeObject(std::exchange(shown->View, view));
    view->SetNoBgMode();
}

Task<> CommonRoleModel::Dress(ShownRef shown, Ref<PartMap> worn, int width, int height,
                              Kui::Ref<Kui::Component> window) {
    const int wish = ++shown->Wish;
    // A player who could not be found has a view without a picture.
    if (shown->View && shown->View->KuiImage()) {
        // A view that is kept does not use `width` and `height`; that is why ShowIn disposes of it
        // when a mood needs another size.
        if (!co_await shown->View->ChangeAvatar(worn) || wish != shown->Wish) co_return;
    } else {
        const View view = co_await ModelManager::Instance().GetFakeAvatar(worn, width, height);
        if (wish != shown->Wish) co_return ModelManager::Instance().RemoveFakeObject(view);
        ModelManager::Instance().RemoveFakeObject(std::exchange(shown->View, view));
        view->SetNoBgMode();
    }
    const auto model = shown->View->Model();
    if (!model) co_return;
    // Started here but awaited at the end, so the figure is set up while its shadow loads.
    const Task<> shadow = AddShadow(model);
    shown->Animator = model->FindComponent<Engine::Animator>();
    shown->EndOfClip = GetOrAddComponent<RoleModelComponent>(*model);
    shown->Anim = GetOrAddComponent<CommonRoleAnim>(*model);
    // Starts the match over: the next PlayMatch lets the figure walk first, and makes its random
    // numbers from the seed anew.
    shown->MatchAnimIndex = 0;
    shown->MatchRandom = nullptr;
    const std::uint32_t skeleton = (*worn)[AvatarPart::Skeleton];
    if (window) Upstairs::Instance().Windows().SwitchBg(*window, skeleton);
    // Not awaited, so a refresh does not last until the figure has shown off. ShowOff logs its own
    // errors and holds `shown` itself.
    static_cast<void>(ShowOff(shown, skeleton));
    co_await shadow;
}

// ---- Place

void CommonRoleModel::AddTo(const Ref<Kui::Graph>& graph) const {
    if (shown_->View) graph->Show(shown_->View->KuiImage());
}

void CommonRoleModel::AddToCenter(const Ref<Kui::Graph>& graph) const {
    if (!shown_->View || !shown_->View->KuiImage()) return;
    // Replaces the pivot at the ground that ShowMood may have set.
    shown_->View->KuiImage()->SetPivot({0.5f, 0.5f});
    AddTo(graph);
}

void CommonRoleModel::RotationModelY(float angle) const {
    if (shown_->View) shown_->View->RotationModelY(angle);
}

Engine::Transform* CommonRoleModel::Transform() const {
    return shown_->View && shown_->View->Model() ? &shown_->View->Model()->Transform() : nullptr;
}

// ---- Motion

void CommonRoleModel::TryShowAvatar(std::uint32_t skeleton) const {
    static_cast<void>(ShowOff(shown_, skeleton));
}

// Loads may end when the figure has changed, or is gone.
Task<> CommonRoleModel::ShowOff(ShownRef shown, std::uint32_t skeleton) {
    try {
        if (!shown->View) co_return;
        // Both are taken before the first wait, as shown->View may be another one or null
        // afterwards.
        const auto model = shown->View->Model();
        const auto camera = shown->View->CameraAnimator();
        const auto row =
            GameDataManager::Instance().AvatarShowTemplates.Get(static_cast<std::int32_t>(skeleton));
        // Takes away the camera flight that an earlier outfit may have left.
        if (!row || !IsShownInTopWindow(skeleton)) co_return camera->SetController(nullptr);
        if (Upstairs::Instance().Windows().IsSavingAvatar()) co_return;

        ModelManager& models = ModelManager::Instance();
        std::shared_ptr<Engine::AnimatorController> flight;
        if (!row->CremaCtrlName.IsNullOrEmpty())
            flight = co_await models.LoadAnimController("", std::string(row->CremaCtrlName));
        if (!model) co_return;
        // Without a name in the row, `flight` is null, which also ends an earlier flight.
        camera->SetController(flight);
        if (flight) camera->Play(std::string_view(row->CremaAnimation));

        if (!row->sunitemName.IsNullOrEmpty()) {
            const auto item = co_await models.LoadModel(std::string(row->sunitemName), "sunitem/", model);
            if (!item) co_return;
            if (const auto animator = item->FindComponent<Engine::Animator>())
                animator->Play(std::string_view(row->sunitemAnimName));
        }
        // Comes last, so if the row names an item that does not arrive, the figure keeps its
        // present animation.
        if (shown->Anim)
            shown->Anim->SetAnimStatus(RoleAnimStatus::SimpleAnim, std::string(row->CtrlStateName));
    } catch (const std::exception& error) {
        Log().Error("A figure cannot show off", error);
    }
}

void CommonRoleModel::PlayAnim(const std::string& state, std::function<void()> playOver) const {
    // Without `playOver`, this removes the former callback, which would otherwise be called at the
    // end of the new clip.
    if (shown_->EndOfClip) shown_->EndOfClip->SetPlayOverCallback(std::move(playOver));
    if (shown_->Anim) shown_->Anim->SetAnimStatus(RoleAnimStatus::SimpleAnim, state);
}

void CommonRoleModel::CrossFade(const std::string& state, std::function<void()> playOver) const {
    if (shown_->EndOfClip) shown_->EndOfClip->SetPlayOverCallback(std::move(playOver));
    // Goes to the animator directly, so unlike PlayAnim it neither stops a running MixedIdle nor
    // changes the status.
    if (shown_->Animator) shown_->Animator->CrossFadeByLength(Engine::NameHash(state), 0.2f);
}

void CommonRoleModel::PlayAnimIncludeName(std::string_view text) const {
    if (!shown_->Animator || !shown_->Animator->Controller()) return;
    // The name of the clip is then played as a state, so this needs states that are named like
    // their clips.
    for (const auto& clip : shown_->Animator->Controller()->Clips())
        if (clip->Name().find(text) != std::string::npos) return PlayAnim(clip->Name());
}

void CommonRoleModel::PlayMatch(const ShownRef& shown, std::int32_t seed) {
    // Without this, a second call would leave two chains of timed calls running side by side.
    if (shown->MatchTweener) shown->MatchTweener->Stop();
    // Made once and kept: a new one from the same seed in each call would give the same pose every
    // time.
    if (!shown->MatchRandom)
        shown->MatchRandom = std::make_unique<Varnis::Random>(static_cast<std::uint64_t>(seed));
    if (shown->EndOfClip) shown->EndOfClip->SetPlayOverCallback(nullptr);
    // The first call finds 0 and lets the figure walk; the timed call ten seconds later finds 1
    // and picks a pose, as do those after it.
    if (shown->MatchAnimIndex++ == 0) {
        if (shown->Anim) shown->Anim->SetAnimStatus(RoleAnimStatus::SimpleAnim, "Match_Walk");
    } else if (shown->Animator) {
        const auto pose = static_cast<std::size_t>(shown->MatchRandom->Next(matchPose.size()));
        shown->Animator->CrossFadeByLength(Engine::NameHash(matchPose[pose]), 0.2f);
    }
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    // Shown holds the tween, so a strong pointer in its callback would let the two keep each other
    // alive.
    shown->MatchTweener = tweens.Hold(tweens.Call(kMatchSeconds, [weak = std::weak_ptr(shown), seed] {
        if (const ShownRef still = weak.lock()) PlayMatch(still, seed);
    }));
}

void CommonRoleModel::StopMatch() const {
    // MatchAnimIndex stays, so a later PlayMatch goes on with a pose unless a refresh has set it
    // back to 0.
    if (const auto tweener = std::exchange(shown_->MatchTweener, nullptr)) tweener->Stop();
}

}  // namespace Quen
