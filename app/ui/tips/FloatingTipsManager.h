#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/CommonFloatingItem.h"
#include "app/ui/tips/CommonGamePlayTips.h"
#include "app/ui/tips/CommonMouseClickEffect.h"
#include "app/ui/tips/CommonTipContainer.h"
#include "app/ui/tips/CommonTipDialog.h"
#include "app/ui/tips/TurnRound.h"
#include "app/ui/tips/dialogue/DialogHistroyPopComp.h"
#include "protocol/messages/shop/Items.schema.h"

namespace Quen {

// Texts, questions and effects on the layer Floating, above all other windows, which go on meanwhile:
//
//     FloatingTipsManager::Instance().Fire("修改成功。");
//     FloatingTipsManager::Instance().ShowTipDialog("提示", "club_leave_ask",
//                                                   [] { LeaveClub(); }, nullptr, false);
//
// Texts may be keys of the language's texts. Each piece is made when it is first needed, and then kept. At
// the next login all are hidden. If a piece cannot be made, it is left out, with an error in the log.
class FloatingTipsManager : public Singleton<FloatingTipsManager>, public Varnis::ListenerOwner {
public:
    using Call = std::function<void()>;

    // ---- Short texts. One shows at a time.

    void Fire(const std::string& text) { PlayItem(text); }
    void FireBanText() { PlayItem("包含敏感字，请重新输入"); }
    void PlayItem(const std::string& text);
    // Ends this text before its time. Does nothing when it does not show.
    void Withdraw(const std::string& text);

    // For code that shows several short texts itself. A new item lies outside the screen. Null when there is
    // no such component.
    Kui::Ref<CommonFloatingItem> CreateItem();
    Kui::Ref<CommonFloatingItem> Alloc();
    void Free(const Kui::Ref<CommonFloatingItem>& item);
    static constexpr std::size_t ExpansionCount = 4;
    static constexpr std::size_t PoolMaxCapacity = 16;

    // ---- Dialogs

    // Replaces the dialog that is open. With `isonlyConf` there is only one button to confirm.
    void ShowTipDialog(const std::string& title, const std::string& text, Call okCall, Call cancelCall,
                       bool isonlyConf);
    // `alertId` is a row of the design table "Alert".
    void ShowGamePlayDialog(std::int32_t alertId);

    // ---- While somebody waits

    Varnis::Task<> ShowLoading();
    void HideLoading();
    void ShowSmallLoading() { loading_ = ShowTip("vfx/ui/loading/", "loading", false); }
    void HideSmallLoading();
    // Shows an effect by its folder and name, or with `isKui` a component by its package and name. Each is
    // loaded once.
    Kui::Ref<CommonTipContainer> ShowTip(const std::string& path, const std::string& name, bool isKui);
    void ShowGlobalMask();
    void HideGlobalMask();

    // ---- Decoration

    // `place` is in pixels from the bottom left.
    void PlayClickEffect(const Varnis::Geometry::Vector3& place);
    // Closes a curtain over the screen, and then calls `call`. The curtain stays until CloseTurnRound.
    void ShowTurnRound(Call call);
    void CloseTurnRound();
    void IdleTurnRound();
    // Removes the curtain at once, without calling anybody.
    void StopTurnRound();

    // ---- What the player gets

    // From now on a window shows everything that the player gets. Further calls change nothing.
    void AddItemChange();
    void OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify);

    // ---- Scenes of the story: lines, one after another

    void CreateLongerDialogue(const std::vector<std::string>& roleIcon, const std::vector<int>& position,
                              const std::vector<int>& scale, const std::string& background,
                              const std::string& name, const std::string& info, Call completeCall,
                              Call nextCall);
    // Ends the scene, and forgets its lines.
    void DelDialogPop();
    void CreateHistroyDialogue(const std::string& roleUrl, std::vector<DialogHistroyItem> lines,
                               Call closeCall);
    void DelDialogHistroyPop();

protected:
    void Init() override;

private:
    void Listener() { PlayItem("服务器验证失败！"); }
    void BeginAnew();
    // Makes the piece at the first call. Null when there is no such component.
    template <class T>
    const Kui::Ref<T>& Piece(Kui::Ref<T>& piece, std::string_view item);
    template <class T>
    static Kui::Ref<T> Create(std::string_view item);

    // Initialised here so that it is made first and ends last.
    UIManager& windows_ = UIManager::Instance();
    const Kui::Ref<UILayer> root_ = windows_.GetLayer(UILayerTag::Floating);
    std::vector<Kui::Ref<CommonFloatingItem>> pool_;
    Kui::Ref<CommonFloatingItem> commonFloatingItem_;
    Kui::Ref<CommonTipDialog> commonTipDialog_;
    Kui::Ref<CommonGamePlayTips> commonGamePlayTips_;
    Kui::Ref<CommonGlobalMask> commonGlobalMask_;
    Kui::Ref<CommonMouseClickEffect> clickEffect_;
    Kui::Ref<TurnRound> turnRound_;
    Kui::Ref<DialogPop> dialogPop_;
    Kui::Ref<DialogHistroyPopComp> dialogHitroyPop_;
    std::map<std::string, Kui::Ref<CommonTipContainer>> commonTipContainer_;
    Kui::Ref<CommonTipContainer> loading_;
    ClientFollower client_;
    ClientFollower items_;
};
extern template FloatingTipsManager& Singleton<FloatingTipsManager>::Make();

}  // namespace Quen
