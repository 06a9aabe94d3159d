#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/window/PictureFit.h"
#include "platform/window/IWindow.h"
#include "platform/window/Screen.h"

struct SDL_Window;
union SDL_Event;
struct SDL_MouseMotionEvent;

namespace Desktop {

class GamePads;
class PretendedScreen;

// A window on this machine; there can be one at a time. F11 and Alt+Enter fill the screen with it, and the
// game does not hear them. It has a graphics context (OpenGL 3.3) that is current on the thread that makes
// it. Frames are drawn into the framebuffer that is bound after the constructor; Present binds the same one
// again.
class SystemWindow final : public Window::IWindow {
public:
    struct Settings {
        std::string title;
        // The first size, in units of the system, where the display is large enough. Players can change it.
        Varnis::Geometry::Size2D size = {1280, 720};
        // If set, the picture has this size and this safe area, whatever the size of the window.
        std::optional<Window::Screen> pretended = std::nullopt;
    };

    // Throws std::runtime_error with the reason when no window can be opened, for instance without a display.
    explicit SystemWindow(const Settings& settings);
    ~SystemWindow() override;
    SystemWindow(const SystemWindow&) = delete;
    SystemWindow& operator=(const SystemWindow&) = delete;

    std::vector<Window::Event> Poll() override;
    Varnis::Geometry::Size2D Size() const override { return fit_.picture; }
    Varnis::Geometry::Rectangle SafeArea() const override;
    bool HasFocus() const override { return hasFocus_; }
    bool IsMinimised() const override;
    bool IsFullScreen() const override;
    void SetFullScreen(bool isFullScreen) override;
    std::string PrintedOn(Window::Key key) const override;
    void BeginTyping(const Varnis::Geometry::Rectangle& caret) override;
    void EndTyping() override;
    bool IsTyping() const override;
    std::string Clipboard() const override;
    void SetClipboard(const std::string& text) override;
    void Present() override;
    bool PaceBy(int frameRate) override;

private:
    void Measure();
    void Read(const SDL_Event& event, std::vector<Window::Event>& arrived);
    bool IsPutBack(const SDL_MouseMotionEvent& motion);

    const std::optional<Window::Screen> pretended_;
    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> window_;
    std::unique_ptr<void, void (*)(void*)> context_;
    std::unique_ptr<PretendedScreen> screen_;
    std::unique_ptr<GamePads> pads_;
    PictureFit fit_;
    bool hasFocus_ = false;
    bool hidesPointer_ = false;  // the pointer has come to an edge while the right button is held
};

}  // namespace Desktop
