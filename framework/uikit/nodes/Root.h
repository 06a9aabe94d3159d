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

// Everything on the screen stands below the root. It knows no window: it takes what arrives in one, lets time
// pass, and returns a list of what to draw. Only one root exists at a time, made with MakeRef<Root>(font).
//
//     root->SetScreen(screen);
//     for (const Window::Event& event : arrived) root->Hear(event);
//     root->Step(seconds, seconds);
//     painter.SetOverlay(&root->Picture());
//
// RootFrames does this in the frames of an application. The root's size is in units, of which 1920 × 1080 fit
// into every screen; its scale is the number of pixels in a unit.
class Root final : public Component {
public:
    // `font` has to outlive the root.
    explicit Root(Fonts::Font& font);
    ~Root() override;

    // Raises InvalidOperationException if there is no root.
    static Root& Current();
    // Null if there is no root.
    static Root* Find() noexcept;

    // Nodes follow the new size first; then Events::Resized is raised.
    void SetScreen(const ::Window::Screen& screen);
    // How many pixels a unit has.
    float ContentScale() const noexcept { return Scale().X; }
    // The part of the screen that nothing covers, in units.
    const Rectangle& SafeArea() const noexcept { return safeArea_; }

    // Takes the events of a window, one after another, in the order in which they arrived.
    void Hear(const ::Window::Event& event);
    // `seconds` is the time of the game, which may stand still; `realSeconds` is real time.
    void Step(double seconds, double realSeconds);
    // What the root shows now. The result is always the same object, which changes only within this function.
    const Engine::Overlay& Picture();
    // Real time, since the root was made.
    double RealSeconds() const noexcept { return realSeconds_; }

    // The node that a finger would touch at this pixel. Null if there is none.
    Ref<Node> NodeAt(const Vector2& pixel);
    // The pixel where the mouse is, or the last finger.
    const Vector2& Pointer() const noexcept { return pointer_; }
    bool IsPointerOnNode() { return static_cast<bool>(NodeAt(pointer_)); }
    // Whether a finger on the middle of the node would touch it, or something in it.
    bool CanTouch(const Node& node);
    Kui::Touches& Touches() noexcept { return touches_; }
    Kui::Keys& Keys() noexcept { return keys_; }

    // The node that gets typed text and keys. When it loses the focus, Events::FocusLost is raised at it.
    Ref<Node> Focus() const;
    void SetFocus(const Ref<Node>& node);
    // Call it when something opens or closes, since one begins anew there with each opening.
    void EndFocusIn(const Component& part);
    // Where the next character will stand while a text is edited, in pixels. Empty otherwise.
    std::optional<Rectangle> CaretOnScreen() const;
    Kui::Clipboard& Clipboard() noexcept { return *clipboard_; }
    // Null stands for the root's own clipboard. A clipboard has to outlive the root, or be taken away before.
    void SetClipboard(Kui::Clipboard* clipboard) noexcept;

    // What a game decides once for all its windows.
    struct Looks {
        // The colour that lies below a modal window, over all other windows.
        Kui::Colour ModalShade;
        // The address of a component that covers a layer while it waits. Empty for none.
        std::string WaitingPane;
        // The address of a picture around the node that has the focus of the keyboard. Empty for none.
        std::string FocusRing;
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
    // Calls Updating of a component in each frame in which it shows.
    void CallInFrames(std::weak_ptr<Component> component) { updated_.push_back(std::move(component)); }
    // Steps a transition in each frame until it is over.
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
    Kui::Keys keys_;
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
