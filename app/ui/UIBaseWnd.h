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
// What ends with an opening belongs to OnHide: matches, invitations, a log-out and the windows below close a
// window without its Close. ScreenPart tells what it can do, and what ends by itself.
class UIBaseWnd : public Kui::Window, public ScreenPart {
public:
    // True from its first opening until it is disposed of.
    bool IsOpened = false;
    const UIBaseInfo* Info = nullptr;
    // Of the last opening that brought any.
    Varnis::Ref<IArgs> args;

    const Kui::Ref<Kui::Component>& View() const noexcept final { return Content(); }

    // Null without arguments. Those of another class raise InvalidCastException.
    template <class T>
    Varnis::Ref<T> GetArgs() const {
        return args.Cast<T>();
    }

    // As UIManager::CloseUI does. A window that is closed already leaves the others alone.
    virtual void Close();

    // ---- For the manager

    void Awake();
    void Show() override;
    void Pause();
    void Resume();
    void Hide() override;
    // What its content is made of: a component in the package of a tag.
    virtual UITag PackageTag() const { return Info->Tag; }
    virtual std::string ContentName() const { return Info->WndName(); }
    // The step of the tutorial at which the player is, if it belongs here.
    void ShowGuide();

protected:
    // Close of a window that is made anew each time.
    void CloseForGood();
    // Closes it, and opens another one in its place.
    void LeaveTo(UITag next, const Varnis::Ref<IArgs>& nextArgs = nullptr);
    // A button that does so. What is locked for the player says why.
    void LeadTo(std::string_view button, UITag next);

    virtual void OnPause() {}
    virtual void OnResume() {}
    // Whether steps of the tutorial can appear in it now.
    virtual bool HasGuide() const { return true; }
    void OnCloseButton() override { Close(); }
    void Disposing() override;

    // Keeps the window clear of notches, and whatever is called "fullscreen_bg" all over the screen.
    void MakeSafeScreen();
    void CenterSafeArea(bool restraint);
    void DeepFullScreenBg(const Kui::Ref<Kui::Node>& object);

    // How far the window is from the corner of the screen.
    float offsetX = 0;
    float offsetY = 0;

private:
    UIBaseWnd& OwnWindow() final { return *this; }
    void LogStep(std::string_view step) const;
    void CoverScreen(Kui::Node& object) const;

    Varnis::Subscription resized_;
};

}  // namespace Quen
