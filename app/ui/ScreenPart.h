#pragma once

#include <concepts>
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
#include "app/ui/Stay.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

class IPage;
class UIBaseWnd;

// A wait that ends with the part of the screen that it belongs to, see ScreenPart::Here.
template <class T>
struct HereWait {
    Varnis::Task<T> Task;
    auto operator co_await() && { return std::move(Task).operator co_await(); }
};

// Behind the coroutines that are methods of a ScreenPart.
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

// What windows and their pages share: one way each to find a part, to take a tap, to wait and to ask.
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
// Coroutines that are methods of it may wait by Here only; another wait does not compile. What has to go on
// without the window is a static function, or one outside.
class ScreenPart {
public:
    ScreenPart();
    virtual ~ScreenPart();
    ScreenPart(const ScreenPart&) = delete;
    ScreenPart& operator=(const ScreenPart&) = delete;

    // The component in which its parts are looked up.
    virtual const Kui::Ref<Kui::Component>& View() const = 0;
    // From its opening until it closes, also while another window lies above it.
    bool IsHere() const noexcept { return stay_ != nullptr; }

protected:
    // Once, to bind what is in it. Nothing can be waited for: its buttons work at once.
    virtual void OnAwake() {}
    // Fills it with what is true now: whenever it opens, and when what lay above it has closed.
    virtual Varnis::Task<> Refresh() { return Varnis::Task<>::FromResult(); }

    // ---- Parts, by name or path

    template <class T = Kui::Node>
    Kui::Ref<T> Part(std::string_view path) const {
        return View()->template Child<T>(path);
    }
    // Of a controller. True is page 1.
    void SetPage(std::string_view controller, int page) const {
        View()->Controller(controller)->Select(page);
    }
    void SetPage(std::string_view controller, const char* page) const {
        View()->Controller(controller)->Select(page);
    }

    // ---- Taps. An action that gives a Task takes no other tap until that has ended. What failed or
    // was refused is told, unless the action has said something itself.

    template <class F>
    void OnTap(std::string_view button, F action) {
        OnTap(Part(button), std::move(action));
    }
    // In the place of the action that the node had from here, as in the rows of a list.
    template <class F>
    void OnTap(const Kui::Ref<Kui::Node>& button, F action) {
        if (!button) return;  // its name is missing, which has been recorded
        Varnis::Subscription& tap = taps_[button->Number()];
        if constexpr (std::is_void_v<std::invoke_result_t<F&>>)
            tap = button->OnClick().Subscribe(std::move(action));
        else
            tap =
                button->OnClick().Subscribe([action = std::move(action), isBusy = std::make_shared<bool>()] {
                    if (!*isBusy) static_cast<void>(Act(isBusy, action));
                });
    }

    // Enter in a text field does what the button beside it does.
    void OnEnter(std::string_view input, std::string_view button);

    // For a whole row.
    template <class F>
    void OnTap(Kui::Node& node, F action) {
        OnTap(Kui::Ref<Kui::Node>(node.shared_from_this()), std::move(action));
    }

    // ---- Waits

    // The same result, as long as this is open. When it has closed, whatever stands behind the wait never
    // happens, also if it is open again.
    template <class T>
    HereWait<T> Here(Varnis::Task<T> task) const {
        return {stay_ ? stay_->Wait(std::move(task)) : Varnis::TaskCompletionSource<T>().GetTask()};
    }
    // Lets it go on by itself. A failure is told.
    template <class T>
    static void Begin(Varnis::Task<T> task) {
        static_cast<void>(Work([task = std::move(task)] { return task; }));
    }
    // True when the player agrees. However else the question closes, that is a no.
    HereWait<bool> Ask(std::string question) const;

    // ---- What it shows of the scene, until it closes

    // Somebody in these clothes. The last wish counts.
    void ShowFigure(const Kui::Ref<Kui::Graph>& graph, const Varnis::Ref<PartMap>& worn,
                    Mood mood = Mood::Calm);
    // Who plays here, as he is dressed.
    void ShowOwnFigure(const Kui::Ref<Kui::Graph>& graph, Mood mood = Mood::Calm);
    // Who stands in a graph; for motions, which do nothing while he dresses.
    CommonRoleModel& Figure(const Kui::Ref<Kui::Graph>& graph);
    // An effect, as "商城/结算/商城_恭喜获得".
    void PlayEffect(const Kui::Ref<Kui::Graph>& graph, const std::string& path) {
        Effect(graph).Play(graph, path);
    }
    // What a graph shows beside figures.
    GraphEffect& Effect(const Kui::Ref<Kui::Graph>& graph);

    // ---- Pages: parts with a class of their own

    // Made when it is first asked for, with what its constructor takes. It stands in a child of this name.
    template <std::derived_from<IPage> T, class... Given>
    T& Page(std::string_view path, Given&&... given) {
        std::unique_ptr<IPage>& page = pages_[std::string(path)];
        if (!page) {
            page = std::make_unique<T>(std::forward<Given>(given)...);
            BeginPage(*page, path);
        }
        return static_cast<T&>(*page);
    }

    // ---- Events of the client, while this is open

    template <class F>
    void OnEvent(std::int32_t eventId, F action) {
        client_.Register(eventId, [this, action = std::move(action)] {
            if (!IsHere()) return;
            if constexpr (std::is_void_v<std::invoke_result_t<const F&>>)
                action();
            else
                Begin(action());
        });
    }
    // For those that bring something. Methods hear them also while this is closed.
    ClientFollower client_;

    // ---- For the bases

    // Waits can begin.
    void Enter();
    // Ends them, and all that it shows of the scene.
    void Leave();
    // For good.
    void End();

private:
    friend class IPage;

    // What a tap has begun. It is told once the next tap counts.
    template <class F>
    static Varnis::Task<> Act(std::shared_ptr<bool> isBusy, F action) {
        ForgetRefusals();
        {
            // Also lets go when the action is given up.
            struct Mark {
                std::shared_ptr<bool> IsBusy;
                ~Mark() { *IsBusy = false; }
            };
            const Mark mark{isBusy};
            *isBusy = true;
            co_await Work(std::move(action));
        }
        TellRefusal();
    }
    template <class F>
    static Varnis::Task<> Work(F action) {
        try {
            static_cast<void>(co_await action());
        } catch (const Varnis::OperationCanceledException&) {
            throw;
        } catch (const std::exception& error) {
            Tell(error);
        }
    }
    static void ForgetRefusals();
    static void TellRefusal();
    static void Tell(const std::exception& error);
    void BeginPage(IPage& page, std::string_view path);
    virtual UIBaseWnd& OwnWindow() = 0;

    std::unique_ptr<Stay> stay_;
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
