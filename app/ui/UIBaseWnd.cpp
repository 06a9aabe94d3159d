#include "app/ui/UIBaseWnd.h"

#include <algorithm>
#include <cmath>

#include "app/core/Log.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/redpoints/RedPointManager.h"
#include "app/ui/tutorial/GuideManager.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kui::Component;
using Kui::Node;
using Kui::Ref;
using Kui::Root;
using Kui::Vector2;

void UIBaseWnd::LogStep(std::string_view step) const {
    Log().InfoFormat("++++++++ {0} {1}", step, Info->TagName);
}

void UIBaseWnd::Awake() {
    IsOpened = true;
    resized_ = Root::Current().On(Kui::Events::Resized).Subscribe([this] { MakeSafeScreen(); });
    MakeSafeScreen();
    Enter();
    OnAwake();
    if (IsDisposed()) return;
    LogStep("Awake");
    ShowGuide();
    Begin(Refresh());
    // After Refresh, since some red points sit on rows that it fills.
    if (!IsDisposed()) RedPointManager::Instance().RefreshRedPointsByUITag(Info->Tag, View());
}

void UIBaseWnd::Show() {
    LogStep("Show");
    Root::Current().Keys().HearOpening();
    Window::Show();
    LogStep("OnShown");
}

void UIBaseWnd::ShowGuide() {
    if (HasGuide()) GuideManager::Instance().RefreshByUITag(Info->Tag, View());
}

void UIBaseWnd::Pause() {
    LogStep("pause");
    Try([this] { OnPause(); });
}

void UIBaseWnd::Resume() {
    LogStep("Resume");
    Enter();
    ShowGuide();
    OnResume();
    Begin(Refresh());
}

void UIBaseWnd::Hide() {
    Try([this] { Window::Hide(); });
    LogStep("OnHide");
    Leave();
}

void UIBaseWnd::Close() {
    UIManager::Instance().CloseUI(*this);
}

void UIBaseWnd::CloseForGood() {
    UIBaseWnd::Close();
    UIManager::Instance().UnCacheUI(Info->Tag, true);
}

void UIBaseWnd::LeaveTo(UITag next, const Varnis::Ref<IArgs>& nextArgs) {
    Close();
    UIManager::Instance().OpenUI(next, nextArgs);
}

void UIBaseWnd::LeadTo(std::string_view button, UITag next) {
    OnTap(button, [this, next] {
        if (!Utilities::IsUITagLock(Utilities::GetUIInfo(next).TagName, true)) LeaveTo(next);
    });
}

void UIBaseWnd::Disposing() {
    IsOpened = false;
    resized_ = nullptr;
    End();
    Window::Disposing();
}

// ---- The safe area

void UIBaseWnd::MakeSafeScreen() {
    if (IsDisposed()) return;
    SetSize(Root::Current().SafeArea().Size());
    CenterSafeArea(false);
    DeepFullScreenBg(View());
}

void UIBaseWnd::CenterSafeArea(bool restraint) {
    const Vector2 corner = Root::Current().SafeArea().Location();
    offsetX = corner.X;
    offsetY = corner.Y;
    SetPosition({std::trunc(offsetX), std::trunc(offsetY)});
    if (!restraint) return;
    const Ref<Node> target = Parent() ? Ref<Node>(Parent()) : Ref<Node>(Root::Current().shared_from_this());
    Follow(target, Kui::Relation::CentredAcross);
    Follow(target, Kui::Relation::CentredDown);
}

void UIBaseWnd::DeepFullScreenBg(const Ref<Node>& object) {
    if (!object) return;
    if (object->Name().find("fullscreen_bg") != std::string::npos) CoverScreen(*object);
    if (const auto component = object.As<Component>())
        for (const Ref<Node>& child : component->Children()) DeepFullScreenBg(child);
}

void UIBaseWnd::CoverScreen(Node& object) const {
    const Vector2 size = object.Size();
    if (size.X <= 0 || size.Y <= 0) return;
    // The window may not be on a layer yet. Layers begin in the corner of the screen, so the way up to the
    // window is enough.
    Kui::Affine toScreen;
    for (Ref<Component> parent = object.Parent(); parent; parent = parent->Parent()) {
        toScreen = parent->ToParent() * toScreen;
        if (parent.Get() == this) break;
    }
    const Vector2 screen = Root::Current().Size();
    const float scale = std::max(screen.X / size.X, screen.Y / size.Y);
    object.SetPivot({0.5F, 0.5F}, object.IsAnchored());
    object.SetSize(size * scale);
    const Vector2 middle = toScreen.Inverse()(screen * 0.5F);
    object.SetPosition(object.IsAnchored() ? middle : middle - object.Size() * 0.5F);
}

}  // namespace Quen
