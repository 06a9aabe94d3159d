#pragma once

#include <type_traits>
#include <utility>

#include "framework/uikit/events/EventListener.h"

namespace Quen {

// Clicks that take their time, as a purchase does: while one is worked on, nobody hears any other of them.
//
//     KuiExtensions::AddListenerAsync(buy->OnClick(), [this]() -> Task<> { co_await Buy(); });
class KuiExtensions {
public:
    // In the place of everybody who listened before. `onClick` takes the context, or nothing.
    template <class F>
    static void AddListenerAsync(Kui::EventListener& button, F onClick) {
        button.Clear();
        button.Add([onClick = std::move(onClick)](Kui::EventListener::Context context) {
            if (!isClicked_) static_cast<void>(Run(onClick, context));
        });
    }

private:
    // Also lets go when the click can never be finished, because its wait was given up.
    struct Guard {
        Guard() noexcept { isClicked_ = true; }
        ~Guard() { isClicked_ = false; }
        Guard(const Guard&) = delete;
        Guard& operator=(const Guard&) = delete;
    };

    // Copies are its own, since the button may lose its listener meanwhile.
    template <class F>
    static Varnis::Task<> Run(F onClick, Kui::Ref<Kui::EventContext> context) {
        const Guard guard;
        if constexpr (std::is_invocable_v<F&, const Kui::Ref<Kui::EventContext>&>)
            co_await onClick(context);
        else
            co_await onClick();
    }

    inline static bool isClicked_ = false;
};

}  // namespace Quen
