#include "app/ui/tutorial/GuideManager.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/Refusals.h"
#include "app/ui/Utilities.h"
#include "client/modules/GuideModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RedPointModule.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kui::Component;
using Kui::Ref;
using Kui::Vector2;

namespace {

// A race that was left at once is none.
bool HasRaced(const GameGlobal::KavraClient& client) {
    const auto& profile = client.RaceModule->RaceInfo;
    return profile != nullptr && profile->TotalGround > 0;
}

constexpr Vector2 kDesignSize{1920, 1080};

enum PieceType : std::int32_t { Text = 3, Tap = 6, TouchesItself = 7 };
enum Alignment : std::int32_t { InProportion, FromTheEnd };

// Converts a coordinate of the design (1920 × 1080) into one of a larger window.
float Align(float place, std::int32_t alignment, float size, float designSize) {
    if (alignment == InProportion) return size * (place / designSize);
    if (alignment == FromTheEnd) return size - (designSize - place);
    return place;
}

bool IsLike(float size, float design) {
    return size >= design && size < design + 0.1F;
}

// A step "Guide…" shows only while one of these badges does. One "Present…" also lasts that long, so the
// guide points at a present until the player has taken it. Null for all other steps.
Ref<Kavra::Data::Rows::RedPoint> BadgesOf(const char* kind, std::int32_t step) {
    return GameDataManager::Instance().GetRedPointByTypeAndTag(
        Kavra::Client::Modules::RedPointModule::Condition, kind + std::to_string(step));
}

// The answer to an earlier attempt may have been lost. The server is then at a later step already.
Varnis::Task<bool> EndStep(std::int32_t step) {
    const auto guide = GameGlobal::Client()->GuideModule;
    co_return co_await guide->FinishGuide() ||
        (co_await guide->InitGuide() && guide->CurrentGuideStepId != step);
}

}  // namespace

void GuideManager::Init() {
    client_.Follow([this](Kavra::Client::KavraClient&) { ForgetSteps(); });
}

// Some windows survive a log-out, with the step on them.
void GuideManager::ForgetSteps() {
    leftOut_ = 0;
    if (const auto overlay = shown_.lock()) overlay->Dispose();
}

bool GuideManager::IsShown(std::int32_t step) const {
    const auto overlay = shown_.lock();
    return shownStep_ == step && overlay && !overlay->IsDisposed();
}

void GuideManager::RefreshByUITag(UITag tag, const Ref<Component>& view) {
    const auto& client = GameGlobal::Client();
    const std::int32_t id = client ? client->GuideModule->CurrentGuideStepId : 0;
    // Nobody would see the step on a window that has closed meanwhile.
    if (id == 0 || !view || view->Stage() == nullptr) return;
    Log().Info("init guide");
    const Ref<Step> step = GameDataManager::Instance().GetGuideStep(id);
    if (!step || leftOut_ == id || step->Tag != NameOf(tag)) return;
    if (client->GuideModule->IsFightGuide() && !HasRaced(*client)) return;

    const auto present = BadgesOf("Present", id);
    if (const auto badge = present ? present : BadgesOf("Guide", id)) {
        const auto& badges = *client->RedPointModule;
        const auto isKnown = [&](std::int32_t child) { return badges.IsKnown(child); };
        const auto shows = [&](std::int32_t child) { return badges.IsExistRedPoint(child); };
        // Not all of them are known yet. The hub calls this function again when they are.
        if (!std::ranges::all_of(*badge->ChildRedPointId, isKnown)) return;
        if (std::ranges::none_of(*badge->ChildRedPointId, shows))
            return static_cast<void>(LeaveOut(id, tag, view.Shared()));
    }
    if (IsShown(id)) return;

    const bool isWholeWindow = step->Path.IsNullOrEmpty();
    const Ref<Component> target = isWholeWindow ? view : view->TryChild<Component>(step->Path);
    if (!target) return Log().ErrorFormat("Step {0} of the tutorial leads nowhere: {1}", id, step->Path);

    const Place place{tag, view, Kui::MakeRef<GuideComponent>(), isWholeWindow};
    place.Overlay->SetName("guide");
    place.Overlay->SetSize(view->Size());
    view->AddChild(place.Overlay);
    if (isWholeWindow)
        place.Overlay->target = target;
    else
        place.Overlay->Start(target);
    for (const std::int32_t piece : *step->StepArt)
        if (const auto art = GameDataManager::Instance().GetGuideStepArt(piece)) AddPiece(*art, place);
    shownStep_ = id;
    shown_ = place.Overlay.Shared();
}

Varnis::Task<> GuideManager::LeaveOut(std::int32_t step, UITag tag, std::weak_ptr<Component> view) {
    leftOut_ = step;
    if (const auto overlay = shown_.lock()) overlay->Dispose();
    bool isFinished = false;
    try {
        isFinished = co_await EndStep(step);
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
    leftOut_ = 0;
    if (isFinished) RefreshByUITag(tag, Ref<Component>(view.lock()));
}

void GuideManager::AddPiece(const Art& art, const Place& place) {
    const Ref<Component> piece = Utilities::GetGComponent(UITag::Common, art.Res);
    if (!piece) return;
    place.Overlay->AddChild(piece);
    const bool coversScreen =
        IsLike(piece->Size().X, kDesignSize.X) && IsLike(piece->Size().Y, kDesignSize.Y);
    if (coversScreen) piece->MakeFullScreen();

    Vector2 position((*art.Position)[0], (*art.Position)[1]);
    if (place.IsWholeWindow) {
        const Vector2& size = place.View->Size();
        position = {Align(position.X, (*art.Alignment)[0], size.X, kDesignSize.X),
                    Align(position.Y, (*art.Alignment)[1], size.Y, kDesignSize.Y)};
    }
    // The window may be moved by a notch; a piece that covers the screen must not be.
    if (coversScreen) position = position + Kui::Root::Current().To(*place.Overlay)(Vector2());
    piece->SetPosition(position);
    piece->SetRotation(art.Angel);
    piece->SetScale({(*art.Scale)[0], (*art.Scale)[1]});
    const Vector2 size((*art.Size)[0], (*art.Size)[1]);
    if (size.X != 0 && size.Y != 0) piece->SetSize(size);

    if (art.Type == Tap) {
        // It also covers every button that the back key taps.
        if (const auto veil = piece.As<Kui::Button>(); veil && coversScreen) veil->SetAnswersBack(true);
        return HearTap(piece, place.Tag);
    }
    if (art.Type == TouchesItself) return;
    if (art.Type == Text) piece->SetText(GameDataManager::Lang(art.Tips));
    piece->SetTouchable(false);
}

// The callback holds the piece weakly, since the piece itself owns the callback.
void GuideManager::HearTap(const Ref<Component>& piece, UITag tag) {
    piece->OnClick().Clear();
    piece->OnClick().Add([this, weak = std::weak_ptr(piece.Shared()), tag] {
        if (const Ref<Component> tapped = weak.lock()) static_cast<void>(Finish(tapped, tag));
    });
    // The piece covers the button that had the keyboard focus.
    if (const auto button = piece.As<Kui::Button>()) button->SetCallsForFocus(true);
}

Varnis::Task<> GuideManager::Finish(Ref<Component> piece, UITag tag) {
    const auto overlay = piece->Parent().As<GuideComponent>();
    const Ref<Component> view = overlay->Parent();
    // No further taps until the server has answered.
    piece->OnClick().Clear();
    Refusals::Instance().Forget();
    Log().Info("touch");
    bool isFinished = false;
    try {
        const std::int32_t step = GameGlobal::Client()->GuideModule->CurrentGuideStepId;
        isFinished = BadgesOf("Present", step) || co_await EndStep(step);
    } catch (const std::exception& error) {
        Log().Error(error.what());
    }
    if (!isFinished) {
        HearTap(piece, tag);
        Refusals::Instance().Tell();
        co_return;
    }
    // The player may have gone elsewhere meanwhile.
    const Ref<Component> target = overlay->target;
    if (target && target->IsOnScreen()) {
        if (const auto button = target.As<Kui::Button>())
            button->Click();
        else
            target->Tell(Kui::Events::Click);
    }
    view->RemoveChild(overlay, true);
    RefreshByUITag(tag, view);
}

}  // namespace Quen
