#include "app/ui/ScreenPart.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/IPage.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/Refusals.h"
#include "app/ui/UIManager.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

using Kui::Graph;
using Kui::Ref;

namespace {

void LogFailure(const std::exception& error) {
    Log().Error("What the player wanted has failed", error);
}

void TellOfFailure() {
    FloatingTipsManager::Instance().Fire("没有成功，请再试一次");
}

}  // namespace

ScreenPart::ScreenPart() = default;
ScreenPart::~ScreenPart() = default;

// ---- Its life

void ScreenPart::Enter() {
    if (!stay_) stay_ = std::make_unique<Varnis::Stay>();
}

void ScreenPart::Leave() {
    for (const auto& [path, page] : pages_) page->Hide();
    figures_.clear();
    effects_.clear();
    // Last, and after stay_ is null: destroying the waiting coroutines may run code that calls IsHere.
    const auto ended = std::exchange(stay_, nullptr);
}

void ScreenPart::End() {
    Leave();
    for (const auto& [path, page] : pages_) page->End();
    taps_.clear();
    client_.Stop();
}

void ScreenPart::Try(const std::function<void()>& hook) {
    try {
        hook();
    } catch (const std::exception& error) {
        Log().Error("A window has closed, but something failed meanwhile", error);
    }
}

// ---- Keys

void ScreenPart::OnEnter(std::string_view input, std::string_view button) {
    const auto tapped = Part<Kui::Button>(button);
    if (!tapped) return;
    Part(input)->On(Kui::TextInput::Entered).Add([button = tapped.Get()] {
        if (button->IsEnabled() && Kui::Root::Current().CanTouch(*button)) button->Click(true);
    });
}

// ---- Taps

void ScreenPart::SetTap(const Kui::Ref<Kui::Node>& button, std::function<void()> action) {
    if (!button) return;  // its name is missing, which MissingNames.h has recorded
    taps_[button->Number()] = button->OnClick().Subscribe([action = std::move(action)] {
        try {
            action();
        } catch (const std::exception& error) {
            LogFailure(error);
            TellOfFailure();
        }
    });
}

std::function<void()> ScreenPart::OneAtATime(Action action) {
    return [action = std::move(action), isBusy = std::make_shared<bool>()] {
        if (!*isBusy) static_cast<void>(Act(isBusy, action));
    };
}

// The next tap counts again before the player is told of a refusal.
Varnis::Task<> ScreenPart::Act(std::shared_ptr<bool> isBusy, Action action) {
    Refusals::Instance().Forget();
    {
        // The destructor also runs when the coroutine is destroyed in the middle of a wait.
        struct Mark {
            std::shared_ptr<bool> IsBusy;
            ~Mark() { *IsBusy = false; }
        };
        const Mark mark{isBusy};
        *isBusy = true;
        co_await Work(std::move(action));
    }
    Refusals::Instance().Tell();
}

// Without a connection another dialog tells the player of a failure, so this stays silent.
Varnis::Task<> ScreenPart::Work(Action action) {
    try {
        co_await action();
    } catch (const Varnis::OperationCanceledException&) {
        throw;
    } catch (const std::exception& error) {
        LogFailure(error);
        const auto& client = GameGlobal::Client();
        if (client && client->GameSession().IsConnected()) TellOfFailure();
    }
}

// ---- Questions

HereWait<bool> ScreenPart::Ask(std::string question) const {
    const auto args = Varnis::MakeRef<CommonConfirmArgs>();
    const Varnis::TaskCompletionSource<bool> answer;
    args->Des = std::move(question);
    args->type = 2;
    args->ConfirmAction = [answer] { answer.TrySetResult(true); };
    args->CancelAction = [answer] { answer.TrySetResult(false); };
    UIManager::Instance().OpenUI(UITag::CommonConfirm, args);
    return Here(answer.GetTask());
}

// ---- The scene

void ScreenPart::ShowFigure(const Ref<Graph>& graph, const Varnis::Ref<PartMap>& worn, Mood mood) {
    if (graph && IsHere()) static_cast<void>(Figure(graph).ShowIn(graph, worn, mood));
}

void ScreenPart::ShowOwnFigure(const Ref<Graph>& graph, Mood mood) {
    ShowFigure(graph, OwnOutfit::Instance().Get().Worn(), mood);
}

CommonRoleModel& ScreenPart::Figure(const Ref<Graph>& graph) {
    return figures_[graph->Number()];
}

GraphEffect& ScreenPart::Effect(const Ref<Graph>& graph) {
    return effects_[graph->Number()];
}

// ---- Pages

void ScreenPart::BeginPage(IPage& page, std::string_view path) {
    page.window_ = &OwnWindow();
    page.view_ = Part<Kui::Component>(path);
    if (const auto button = page.view_->CloseButton()) page.OnTap(button, [&page] { page.OnCloseButton(); });
    page.OnAwake();
}

void ScreenPart::HideAllBut(const IPage& page) {
    for (const auto& [path, other] : pages_)
        if (other.get() != &page) other->Hide();
}

void IPage::Show() {
    View()->SetVisible(true);
    Enter();
    Begin(Refresh());
}

void IPage::Hide() {
    Kui::Root::Current().EndFocusIn(*View());
    View()->SetVisible(false);
    if (!IsHere()) return;
    Try([this] { OnHide(); });
    Leave();
}

}  // namespace Quen
