#pragma once

#include "base/events/Listener.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/window/IWindow.h"

namespace Kui {

// Lets a root take part in the frames of the running application. In each frame the root gets what has
// arrived in the window, lets time pass, and is drawn over everything else. While some of its pictures are
// still loading, the last complete picture stays, so that nobody sees half a window. Text inputs use the
// keyboard and the clipboard of the window.
class RootFrames {
public:
    // Raised at the root in each frame, when cameras and all else in the scene have moved. Whoever places
    // nodes over things of the scene does it now.
    static constexpr std::string_view SceneMoved = "SceneMoved";

    explicit RootFrames(Ref<Root> root);
    ~RootFrames();

private:
    class WindowClipboard final : public Clipboard {
        std::string Text() const override;
        void SetText(const std::string& text) override;
    };

    void SetScreen();
    void Update();
    void Show();
    void ShowCaret(::Window::IWindow& window);

    const Ref<Root> root_;
    WindowClipboard clipboard_;
    std::optional<Rectangle> caret_;
    double realSeconds_;
    Engine::Overlay shown_;
    const Varnis::Subscription update_;
    const Varnis::Subscription place_;
    const Varnis::Subscription draw_;
};

}  // namespace Kui
