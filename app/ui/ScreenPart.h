#pragma once

#include <concepts>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/core/Lang.h"
#include "app/core/figures/CommonRoleModel.h"
#include "app/core/figures/GraphEffect.h"
#include "framework/core/threading/Stay.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

class IPage;
class UIBaseWnd;

// A wait that ends when its window or page closes, see ScreenPart::Here.
template <class T>
struct HereWait {
    Varnis::StayWait<T> Wait;
    auto operator co_await() && { return std::move(Wait).operator co_await(); }
};

// The promise of all coroutines that are methods of a ScreenPart. It only accepts waits made by Here.
template <class T>
class ScreenPromise : public Varnis::Detail::TaskPromise<T> {
public:
    template <class Result>
    HereWait<Result> await_transform(HereWait<Result> wait) const {
        return wait;
    }
    template <class Other>
    void await_transform(Other&&) const {
        static_assert(sizeof(Other) == 0, "The window may close meanwhile: co_await Here(...)");
    }
};

// What windows and their pages share: one way each to find a child, to take a tap, to wait and to ask.
//
//     void OnAwake() override {
//         OnTap("btn_buy", [this] { return Buy(); });  // a second tap waits for the first one's end
//     }
//     Task<> Buy() {
//         if (!co_await Ask(Lang("真的要买吗？"))) co_return;
//         const auto reply = co_await Here(GameGlobal::StoreModule()->RequestBuyShop(id_, number_));
//         SetPage("status", reply.IsSuccess());  // never runs when the window has closed
//     }
//
// Coroutines that are methods of a ScreenPart may only wait by Here; other waits do not compile. Work that
// has to go on after the window has closed belongs in a static function, or outside the class.
class ScreenPart {
public:
    ScreenPart();
    virtual ~ScreenPart();
    ScreenPart(const ScreenPart&) = delete;
    ScreenPart& operator=(const ScreenPart&) = delete;

    // The component in which Part and SetPage look up names.
    virtual const Kui::Ref<Kui::Component>& View() const = 0;
    // True from the opening until the closing, also while another window lies above.
    bool IsHere() const noexcept { return stay_ != nullptr; }

protected:
    // Runs once, to bind children. It cannot wait, so that all buttons work from the first frame on.
    virtual void OnAwake() {}
    // Fills the window or page with current data. Runs at each opening, and when the window above has closed.
    virtual Varnis::Task<> Refresh() { return Varnis::Task<>::FromResult(); }

    // ---- Parts, by name or path

    template <class T = Kui::Node>
    Kui::Ref<T> Part(std::string_view path) const {
        return View()->template Child<T>(path);
    }
    // Selects a page of a controller. True is page 1.
    void SetPage(std::string_view controller, int page) const {
        View()->Controller(controller)->Select(page);
    }
    void SetPage(std::string_view controller, const char* page) const {
        View()->Controller(controller)->Select(page);
    }

    // ---- Taps. While the Task of an action is running, the button ignores further taps. The player is told
    // of failures and refusals, unless the action has shown a message itself.

    template <class F>
    void OnTap(std::string_view button, F action) {
        OnTap(Part(button), std::move(action));
    }
    // Replaces the action that this ScreenPart has set for the node before, as rows of a list need it.
    template <class F>
    void OnTap(const Kui::Ref<Kui::Node>& button, F action) {
        if constexpr (std::is_void_v<std::invoke_result_t<F&>>)
            SetTap(button, std::move(action));
        else
            SetTap(button, OneAtATime([action = std::move(action)]() mutable { return Done(action()); }));
    }

    // Enter in the text field `input` does the same as a tap on `button`.
    void OnEnter(std::string_view input, std::string_view button);

    // For a row of a list as a whole.
    template <class F>
    void OnTap(Kui::Node& node, F action) {
        OnTap(Kui::Ref<Kui::Node>(node.shared_from_this()), std::move(action));
    }

    // ---- Waits

    // Waits for the task while this is open. When it closes first, the code behind the wait never runs, not
    // even after another opening.
    template <class T>
    HereWait<T> Here(Varnis::Task<T> task) const {
        return {stay_ ? stay_->Wait(std::move(task))
                      : Varnis::StayWait<T>{Varnis::TaskCompletionSource<>().GetTask(), nullptr}};
    }
    // For a wait that can also end earlier: co_await Here(attempt_.Wait(…)).
    template <class T>
    HereWait<T> Here(Varnis::StayWait<T> wait) const {
        return Here(Varnis::StayWait<T>::ToTask(std::move(wait)));
    }
    // Starts a task that nobody waits for. If it fails, the player is told.
    template <class T>
    static void Begin(Varnis::Task<T> task) {
        static_cast<void>(Work([task = Done(std::move(task))] { return task; }));
    }
    // True when the player agrees; false however else the question closes.
    HereWait<bool> Ask(std::string question) const;

    // ---- What it shows of the scene, until it closes

    // Shows a figure in these clothes. If called again, the last call counts.
    void ShowFigure(const Kui::Ref<Kui::Graph>& graph, const Varnis::Ref<PartMap>& worn,
                    Mood mood = Mood::Calm);
    // Shows the player's own figure in what he now wears.
    void ShowOwnFigure(const Kui::Ref<Kui::Graph>& graph, Mood mood = Mood::Calm);
    // The figure in a graph, to turn or move it. Its motions do nothing until it has loaded.
    CommonRoleModel& Figure(const Kui::Ref<Kui::Graph>& graph);
    // Plays an effect by its path, such as "商城/结算/商城_恭喜获得".
    void PlayEffect(const Kui::Ref<Kui::Graph>& graph, const std::string& path) {
        Effect(graph).Play(graph, path);
    }
    // Whatever a graph shows of the scene besides a figure.
    GraphEffect& Effect(const Kui::Ref<Kui::Graph>& graph);

    // ---- Pages: parts with a class of their own

    // The page in the child at `path`. It is made at the first call, with `given` for its constructor.
    template <std::derived_from<IPage> T, class... Given>
    T& Page(std::string_view path, Given&&... given) {
        std::unique_ptr<IPage>& page = pages_[std::string(path)];
        if (!page) {
            page = std::make_unique<T>(std::forward<Given>(given)...);
            BeginPage(*page, path);
        }
        return static_cast<T&>(*page);
    }
    // Hides all other pages, also those that lie above it as dialogs.
    void HideAllBut(const IPage& page);

    // ---- Events of the client, while this is open

    // `event` is a number of EventConstants, or finds an event of a module, see ClientEvents.h. The action
    // takes what the event brings: an argument or nothing.
    template <class Which, class F>
    void OnEvent(Which event, F action) {
        const auto call = [this, action](const auto&... args) -> std::void_t<decltype(action(args...))> {
            if (!IsHere()) return;
            if constexpr (std::is_void_v<decltype(action(args...))>)
                action(args...);
            else
                Begin(action(args...));
        };
        client_.Register(event, call);
    }
    // For what has to be heard also while this is closed.
    ClientFollower client_;

    // ---- For the bases

    // At each opening: from now on Here can wait.
    void Enter();
    // At each closing: ends all waits, and removes figures and effects.
    void Leave();
    // Calls a hook that belongs to a closing, which goes on even if the hook fails.
    static void Try(const std::function<void()>& hook);
    // Before the destruction: also removes taps, and listeners to the client.
    void End();

private:
    friend class IPage;

    // The coroutines behind taps are the same for all actions, so that each window compiles only its own.
    using Action = std::function<Varnis::Task<>()>;

    // The end of a task, without its result.
    static Varnis::Task<> Done(Varnis::Task<> task) { return task; }
    template <class T>
    static Varnis::Task<> Done(Varnis::Task<T> task) {
        static_cast<void>(co_await task);
    }
    void SetTap(const Kui::Ref<Kui::Node>& button, std::function<void()> action);
    // Starts the action, unless the former one of these is still running.
    static std::function<void()> OneAtATime(Action action);
    static Varnis::Task<> Act(std::shared_ptr<bool> isBusy, Action action);
    static Varnis::Task<> Work(Action action);
    void BeginPage(IPage& page, std::string_view path);
    virtual UIBaseWnd& OwnWindow() = 0;

    std::unique_ptr<Varnis::Stay> stay_;
    std::map<std::uint64_t, Varnis::Subscription> taps_;
    std::map<std::uint64_t, CommonRoleModel> figures_;
    std::map<std::uint64_t, GraphEffect> effects_;
    std::map<std::string, std::unique_ptr<IPage>, std::less<>> pages_;
};

}  // namespace Quen

template <class T, std::derived_from<Quen::ScreenPart> Part, class... Arguments>
struct std::coroutine_traits<Varnis::Task<T>, Part&, Arguments...> {
    using promise_type = Quen::ScreenPromise<T>;
};
