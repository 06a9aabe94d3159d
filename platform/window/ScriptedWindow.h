#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "platform/window/IWindow.h"
#include "platform/window/Screen.h"

namespace Window {

// A window without a display, for tests and for programs that play by themselves. A script does what a player
// would; all of it arrives in the next Poll.
//
//     window.Tap({640, 360});
//     window.Type("你好");
//     application.Loop().Step(16ms);
class ScriptedWindow final : public IWindow {
public:
    explicit ScriptedWindow(const Screen& screen = {}) : screen_(screen), nextScreen_(screen) {}

    // What the player does.
    void Press(Key key) { Arrive(KeyChange{.key = key, .isDown = true}); }
    void Release(Key key) { Arrive(KeyChange{.key = key}); }
    void Strike(Key key);
    void MovePointer(const Varnis::Geometry::Vector2& position);
    void Click(const Varnis::Geometry::Vector2& position, Key button = Key::MouseLeft);
    void Touch(const Varnis::Geometry::Vector2& position, FingerPhase phase, int finger = 0);
    void Tap(const Varnis::Geometry::Vector2& position);
    // Types a text. As in a real window, it is lost unless the game has called BeginTyping.
    void Type(const std::string& text);
    void SetFocus(bool hasFocus);
    void Minimise(bool isMinimised) { isMinimised_ = isMinimised; }
    // Gives the player a keyboard on which this key has another letter.
    void Print(Key key, const std::string& letter) { printed_[key] = letter; }
    // Changes the size and the safe area at the next Poll, as when a phone is turned.
    void Resize(const Screen& screen) { nextScreen_ = screen; }
    // Adds any other event.
    void Arrive(Event event) { arriving_.push_back(std::move(event)); }

    // What the game did.
    const Varnis::Geometry::Rectangle& Caret() const noexcept { return caret_; }
    int PresentedFrames() const noexcept { return presentedFrames_; }

    std::vector<Event> Poll() override;
    Varnis::Geometry::Size2D Size() const override { return screen_.size; }
    Varnis::Geometry::Rectangle SafeArea() const override { return screen_.SafeArea(); }
    bool HasFocus() const override { return hasFocus_; }
    bool IsMinimised() const override { return isMinimised_; }
    bool IsFullScreen() const override { return isFullScreen_; }
    void SetFullScreen(bool isFullScreen) override { isFullScreen_ = isFullScreen; }
    std::string PrintedOn(Key key) const override;
    void BeginTyping(const Varnis::Geometry::Rectangle& caret) override;
    void EndTyping() override { isTyping_ = false; }
    bool IsTyping() const override { return isTyping_; }
    std::string Clipboard() const override { return clipboard_; }
    void SetClipboard(const std::string& text) override { clipboard_ = text; }
    void Present() override { ++presentedFrames_; }
    bool PaceBy(int) override { return false; }

private:
    Screen screen_;
    Screen nextScreen_;
    std::vector<Event> arriving_;
    Varnis::Geometry::Vector2 pointer_;
    Varnis::Geometry::Rectangle caret_;
    std::string clipboard_;
    int presentedFrames_ = 0;
    std::map<Key, std::string> printed_;
    bool hasFocus_ = true;
    bool isMinimised_ = false;
    bool isFullScreen_ = false;
    bool isTyping_ = false;
};

}  // namespace Window
