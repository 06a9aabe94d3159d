#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/input/Clipboard.h"
#include "framework/uikit/input/Keys.h"
#include "framework/uikit/input/Touches.h"
#include "framework/uikit/motion/Tweens.h"
#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/packages/Packages.h"
#include "framework/uikit/text/FontList.h"
#include "platform/window/Event.h"
#include "platform/window/Screen.h"

namespace Kui {

// All that is on the screen stands below it. It knows no window: it takes what arrives in one, and time, and
// gives a list of what to draw. There is one at a time, made with MakeRef<Root>(font).
//
//     root->SetScreen(screen);
//     for (const Window::Event& event : arrived) root->Hear(event);
//     root->Step(seconds, seconds);
//     painter.SetOverlay(&root->Picture());
//
// RootFrames does that in the frames of an application. Its size is in units, of which 1920 x 1080 fit into
// every screen; its scale is that of a unit in pixels.
class Root final : public Component {
public:
    // `font` has to outlive it.
    explicit Root(Fonts::Font& font);
    ~Root() override;

    // InvalidOperationException when there is none.
    static Root& Current();
    // Null when there is none.
    static Root* Find() noexcept;

    // First nodes follow the new size, then Events::Resized is told.
    void SetScreen(const ::Window::Screen& screen);
    // How many pixels a unit has.
    float ContentScale() const noexcept { return Scale().X; }
    // Where nothing covers the screen, in units.
    const Rectangle& SafeArea() const noexcept { return safeArea_; }

    // One after another, as they arrive in a window.
    void Hear(const ::Window::Event& event);
    // `seconds` of the game's time, which can stand still, and of real time.
    void Step(double seconds, double realSeconds);
    // What it shows now. Stays where it is, and changes only in here.
    const Engine::Overlay& Picture();
    // Real time, since it began.
    double RealSeconds() const noexcept { return realSeconds_; }

    // What a finger would touch at this pixel; null for nothing.
    Ref<Node> NodeAt(const Vector2& pixel);
    // The pixel where the mouse is, or the last finger.
    const Vector2& Pointer() const noexcept { return pointer_; }
    bool IsPointerOnNode() { return static_cast<bool>(NodeAt(pointer_)); }
    // Whether a finger on the middle of the node would touch it, or something in it.
    bool CanTouch(const Node& node);
    Kui::Touches& Touches() noexcept { return touches_; }

    // Who gets typed text and keys. The former one is told Events::FocusLost.
    Ref<Node> Focus() const;
    void SetFocus(const Ref<Node>& node);
    // Where the next character will stand while somebody types, in pixels; nothing while nobody does.
    std::optional<Rectangle> CaretOnScreen() const;
    Kui::Clipboard& Clipboard() noexcept { return *clipboard_; }
    // Null for one of its own. It has to outlive the root, or be taken away before.
    void SetClipboard(Kui::Clipboard* clipboard) noexcept;

    // What a game decides once for all its windows.
    struct Looks {
        // Lies below a modal window, over all others.
        Kui::Colour ModalShade{0xE8, 0xF8, 0xFF, 0x73};
        // Covers a layer that waits: the address of a component; empty for none.
        std::string WaitingPane;
        // Around what the keyboard would press: the address of a picture.
        std::string FocusRing = "ui://CommonPackage/focus";
    };
    Looks Settings;

    Kui::Packages& Packages() noexcept { return packages_; }
    Kui::Tweens& Tweens() noexcept { return tweens_; }
    Kui::FontList& FontList() noexcept { return fonts_; }

    // ---- For nodes

    void KeepFullScreen(std::weak_ptr<Node> node);
    void DrawAgain() noexcept { isChanged_ = true; }
    void EndTouchesOn(const Node& node) { touches_.EndOn(node); }
    void EndHiddenTouches() { touches_.EndHidden(); }
    // Calls its Updating in each frame in which it shows.
    void CallInFrames(std::weak_ptr<Component> component) { updated_.push_back(std::move(component)); }
    // Until it is over.
    void StepInFrames(std::weak_ptr<Kui::Transition> transition) { moving_.push_back(std::move(transition)); }

protected:
    void HearResize(const Vector2& formerSize) override;

private:
    void StepTransitions(double seconds);
    void ForgetEnded();
    static void Forget(Component& component);
    void Begin(const Touch& touch);

    Kui::FontList fonts_;
    Kui::Packages packages_;
    Kui::Tweens tweens_;
    Kui::Touches touches_;
    Keys keys_;
    Canvas canvas_;
    Vector2 screenSize_;
    Rectangle safeArea_;
    Vector2 pointer_;
    std::weak_ptr<Node> focus_;
    Kui::Clipboard ownClipboard_;
    Kui::Clipboard* clipboard_ = &ownClipboard_;
    std::vector<std::weak_ptr<Node>> fullScreen_;
    std::vector<std::weak_ptr<Component>> updated_;
    std::vector<std::weak_ptr<Kui::Transition>> moving_;
    double realSeconds_ = 0;
    bool isChanged_ = true;
    int retries_ = 0;
};

}  // namespace Kui
