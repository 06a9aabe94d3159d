#pragma once

#include <string>

#include "app/core/IArgs.h"
#include "app/ui/ScreenPart.h"
#include "app/ui/UIDefine.h"
#include "framework/uikit/nodes/Window.h"

namespace Quen {

// Base of every window. UIManager opens and closes it:
//
//     opened for the first time   Awake, with OnAwake and Refresh; Show
//     covered, and on top again   Pause; Resume, with Refresh
//     closed, and opened again    Pause, Hide; Resume, with Refresh; Show
//     forgotten                   Dispose
//
// Whatever ends with an opening belongs in OnHide, not in Close: matches, invitations, a log-out and the
// closing of a lower window all close a window without calling its Close. ScreenPart tells which things end
// by themselves.
class UIBaseWnd : public Kui::Window, public ScreenPart {
public:
    // True from the first opening until the window is disposed of.
    bool IsOpened = false;
    const UIBaseInfo* Info = nullptr;
    // Arguments of the last opening that had any.
    Varnis::Ref<IArgs> args;

    const Kui::Ref<Kui::Component>& View() const noexcept final { return Content(); }

    // Null without arguments. Throws InvalidCastException when they are of another class.
    template <class T>
    Varnis::Ref<T> GetArgs() const {
        return args.Cast<T>();
    }

    // Closes the window as UIManager::CloseUI does. Does nothing if it is closed already.
    virtual void Close();

    // ---- For the manager

    void Awake();
    void Show() override;
    void Pause();
    void Resume();
    void Hide() override;
    // The component that the window shows: its name, and the tag whose package contains it.
    virtual UITag PackageTag() const { return Info->Tag; }
    virtual std::string ContentName() const { return Info->WndName(); }
    // Shows the player's current step of the tutorial, if that step belongs to this window.
    void ShowGuide();

protected:
    // Closes the window and forgets it, so that the next opening makes a new one.
    void CloseForGood();
    // Closes this window and opens another one.
    void LeaveTo(UITag next, const Varnis::Ref<IArgs>& nextArgs = nullptr);
    // A tap on `button` calls LeaveTo. If the player may not open `next` yet, a message tells why.
    void LeadTo(std::string_view button, UITag next);

    virtual void OnPause() {}
    virtual void OnResume() {}
    // Whether steps of the tutorial may appear in the window now.
    virtual bool HasGuide() const { return true; }
    void OnCloseButton() override { Close(); }
    void Disposing() override;

    // Keeps the window clear of notches, and stretches children whose names contain "fullscreen_bg" over the
    // whole screen.
    void MakeSafeScreen();
    void CenterSafeArea(bool restraint);
    void DeepFullScreenBg(const Kui::Ref<Kui::Node>& object);

    // The position of the safe area on the screen, in units.
    float offsetX = 0;
    float offsetY = 0;

private:
    UIBaseWnd& OwnWindow() final { return *this; }
    void LogStep(std::string_view step) const;
    void CoverScreen(Kui::Node& object) const;

    Varnis::Subscription resized_;
};

}  // namespace Quen
