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
// A window on the layers HUD and Normal covers the one below it, which pauses meanwhile. Others lie over
// them, pause nothing and close alone. The HUD is the ground of all: it is never paused, and only CloseAll
// closes it. Closed windows are kept for ten minutes, and the HUD for good.
//
// The first Instance makes the Kui::Root, with what all windows share. Main thread only.
class UIManager : public Singleton<UIManager> {
public:
    UIManager();

    // Without arguments, a window that was open before keeps those that it had. What cannot be opened is an
    // exception, and then everything is as before.
    void OpenUI(UITag uiTag, const Varnis::Ref<IArgs>& args = nullptr);
    // The same for checks: nobody asks whether the player may.
    void Open(const UIBaseInfo& info, const Varnis::Ref<IArgs>& args = nullptr);
    // The topmost window of that tag. When there is none, and it would cover others, all down to the HUD.
    void CloseUI(UITag uiTag);
    // This one, if it is open.
    void CloseUI(const UIBaseWnd& wnd);
    // The same, but nothing when there is none. False then.
    bool CloseIfOpen(UITag uiTag);
    void CloseAll(bool ignoreHUD);

    // The topmost one, or null.
    Varnis::Ref<UIBaseWnd> GetUI(UITag uiTag) const;
    // Null when none is open.
    Varnis::Ref<UIBaseWnd> GetTopUIBaseWnd() const;
    bool IsOnTop(UITag uiTag) const;
    bool IsOpen(const UIBaseWnd& wnd) const;
    // From the lowest to the topmost.
    const std::vector<Varnis::Ref<UIBaseWnd>>& OpenWindows() const noexcept { return showStack_; }
    bool IsExistWnd() const noexcept { return showStack_.size() > 1; }
    Kui::Ref<UILayer> GetLayer(UILayerTag layerTag) const;

    // Forgets a closed window; with `unload` its package, too. Windows that call it when they close are made
    // anew each time.
    void UnCacheUI(UITag tag, bool unload);
    void UnCacheAll(bool unload);
    void AddPackage(UITag uiTag) { packages_.AddPackage(uiTag); }

    // In the child "CommonBg" of a window: pictures of CommonPackage. Without both there is none.
    static void SwitchBg(const Kui::Component& gc, const std::string& bgName, const std::string& dtName);
    // Those of an avatar. An unknown one changes nothing.
    static void SwitchBg(const Kui::Component& gc, std::uint32_t avatarId);

    // Over the whole screen, in this layer. The last wish counts.
    Varnis::Task<> ShowLoading(const Kui::Ref<UILayer>& parent) { return loading_.Show(parent); }
    void HideLoading() { loading_.Hide(); }

    // An object out of the XML of another program: the root is called as the class, and each element as a
    // field of it, or as its mark JsonName says. Others are left out. What is no such text is an Exception.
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
    void InitLayer();

    // The window that was on top, when it had to be paused.
    Wnd PauseTop();
    Wnd MakeOrTake(const UIBaseInfo& info);
    Wnd CreateUI(const UIBaseInfo& info);
    void CloseTop() { TakeOff(showStack_.end() - 1); }
    void TakeOff(std::vector<Wnd>::iterator place);
    void BackToCache(const Wnd& wnd);
    // Those that were closed too long ago.
    void ForgetOld();

    const std::shared_ptr<Engine::FontAsset> font_;
    const Kui::Ref<Kui::Root> root_;
    const Kui::RootFrames frames_;
    // Windows show figures and hear components, so they go before the scenes.
    const Varnis::Subscription ending_;
    struct Cached {
        Wnd Window;
        double ClosedAt;  // in seconds of real time
    };
    std::map<UITag, Cached> caches_;
    std::map<UILayerTag, Kui::Ref<UILayer>> layers_;
    std::vector<Wnd> showStack_;  // the last one is on top
    UIPackageManager packages_;
    LoadingDisplay loading_;
};

}  // namespace Quen
