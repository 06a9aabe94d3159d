#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/core/IArgs.h"
#include "app/ui/LoadingDisplay.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/UILayer.h"
#include "app/ui/UIPackageManager.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"
#include "framework/uikit/RootFrames.h"
#include "platform/engine/assets/FontAsset.h"

namespace Quen {

// Opens, stacks and closes the windows of the game:
//
//     UIManager::Instance().OpenUI(UITag::Shop);
//     UIManager::Instance().CloseUI(UITag::Shop);     // with all that was opened after it
//
// A window on the layers HUD and Normal covers the one below it, which pauses meanwhile. Windows on other
// layers lie over these two, pause nothing and close alone. The HUD is always at the bottom: it never pauses,
// and only CloseAll closes it. Closed windows are kept for ten minutes and then forgotten; the HUD is kept
// until UnCacheUI or UnCacheAll.
//
// The first call of Instance makes the Kui::Root, with fonts, texts and packages that all windows share. Main
// thread only.
class UIManager : public Singleton<UIManager> {
public:
    UIManager();

    // Without `args`, a window that was open before keeps its last ones. Does nothing when the player may not
    // open the window yet, but tells why. Throws when the window cannot be made; all others are then as
    // before.
    void OpenUI(UITag uiTag, const Varnis::Ref<IArgs>& args = nullptr);
    // The same without asking whether the player may open the window. For checks.
    void Open(const UIBaseInfo& info, const Varnis::Ref<IArgs>& args = nullptr);
    // Closes the topmost window of that tag. On the layers HUD and Normal, this also closes the windows above
    // it, and if no such window is open, all down to the HUD.
    void CloseUI(UITag uiTag);
    // Does nothing when the window is not open.
    void CloseUI(const UIBaseWnd& wnd);
    // Like CloseUI, but does nothing and returns false when no such window is open.
    bool CloseIfOpen(UITag uiTag);
    void CloseAll(bool ignoreHUD);

    // The topmost window of that tag, or null.
    Varnis::Ref<UIBaseWnd> GetUI(UITag uiTag) const;
    // Null when none is open.
    Varnis::Ref<UIBaseWnd> GetTopUIBaseWnd() const;
    bool IsOnTop(UITag uiTag) const;
    bool IsOpen(const UIBaseWnd& wnd) const;
    // From the lowest to the topmost.
    const std::vector<Varnis::Ref<UIBaseWnd>>& OpenWindows() const noexcept { return showStack_; }
    bool IsExistWnd() const noexcept { return showStack_.size() > 1; }
    Kui::Ref<UILayer> GetLayer(UILayerTag layerTag) const;

    // Destroys the window of that tag if it is closed and kept, and with `unload` removes its package. A
    // window that calls this when it closes is made anew each time.
    void UnCacheUI(UITag tag, bool unload);
    void UnCacheAll(bool unload);
    void AddPackage(UITag uiTag) { packages_.AddPackage(uiTag); }

    // Sets two pictures of CommonPackage in the window's child "CommonBg". If either name is empty, none is
    // shown.
    static void SwitchBg(const Kui::Component& gc, const std::string& bgName, const std::string& dtName);
    // The background that belongs to an outfit. An unknown id changes nothing.
    static void SwitchBg(const Kui::Component& gc, std::uint32_t avatarId);

    // Covers the layer. If ShowLoading and HideLoading follow each other quickly, the last call counts.
    Varnis::Task<> ShowLoading(const Kui::Ref<UILayer>& parent) { return loading_.Show(parent); }
    void HideLoading() { loading_.Hide(); }

    // Makes an object of class T out of XML. The root element has the name of the class, and each child the
    // name of a field or of its JsonNameAttribute. Other elements are ignored. Throws an Exception when the
    // text does not fit.
    template <class T>
    static Varnis::Ref<T> DeserializeXmlString(std::string_view xmlString) {
        return ReadXml(xmlString, Varnis::TypeOf<T>()).template As<Varnis::Ref<T>>();
    }

    static constexpr int MAX_UI_CACHED_TIMEMS = 600'000;

protected:
    void Init() override;

private:
    using Wnd = Varnis::Ref<UIBaseWnd>;

    static Varnis::Value ReadXml(std::string_view text, const Varnis::TypeInfo& type);

    void InitTexts();
    void InitKeys();
    void InitLayer();

    // Returns the window that it has paused; null when none was open but the HUD.
    Wnd PauseTop();
    Wnd MakeOrTake(const UIBaseInfo& info);
    Wnd CreateUI(const UIBaseInfo& info);
    void CloseTop() { TakeOff(showStack_.end() - 1); }
    void TakeOff(std::vector<Wnd>::iterator place);
    void BackToCache(const Wnd& wnd);
    // Destroys closed windows that nobody has opened again for ten minutes.
    void ForgetOld();

    const std::shared_ptr<Engine::FontAsset> font_;
    const Kui::Ref<Kui::Root> root_;
    const Kui::RootFrames frames_;
    // Disposes of all windows before the scenes end, since windows show figures of the scenes.
    const Varnis::Subscription ending_;
    struct Cached {
        Wnd Window;
        double ClosedAt;  // in seconds of real time, as Loop().RealSeconds() tells it
    };
    std::map<UITag, Cached> caches_;
    std::map<UILayerTag, Kui::Ref<UILayer>> layers_;
    std::vector<Wnd> showStack_;  // the last one is on top
    UIPackageManager packages_;
    LoadingDisplay loading_;
};
extern template UIManager& Singleton<UIManager>::Make();

}  // namespace Quen
