/*
 * Builds a portrait from three layers: background, picture and frame. The setters skip an
 * unchanged id, look the item up in the design tables and give the address of its picture to a
 * loader; the portrait also chooses the background. SetFrame sets everything at once and decides
 * whether a tap is heard, and a heard tap opens the profile for the stored uuid.
 */
#include "app/ui/widgets/CharacterHeader.h"

#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/RoleInfoArg.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CharacterHeader::Constructed() {
    bgFrame_ = Child<Kui::Loader>("bg_frame");
    bgIcon_ = Child<Kui::Loader>("bg_icon");
    icon_ = Child<Kui::Loader>("icon");
    FitFrame();
}

void CharacterHeader::HearResize(const Kui::Vector2& formerSize) {
    Component::HearResize(formerSize);
    FitFrame();
}

void CharacterHeader::LeaveStage() {
    Component::LeaveStage();
    Log().Info("onRemovedFromStage");
}

void CharacterHeader::FitFrame() {
    constexpr float kOverhang = 252.0F / 200;
    // The frame reaches beyond the portrait by a factor of 1.26, so a header 100 high gets a frame
    // size of 126. The check covers a resize that comes before Constructed has found the frame.
    if (bgFrame_) bgFrame_->SetSize(Kui::Vector2(Size().Y * kOverhang));
}

void CharacterHeader::SetFrameID(std::int32_t id) {
    if (id == frameID_) return;
    frameID_ = id;
    const auto row = GameDataManager::Instance().GetItemDetail(id);
    bgFrame_->SetIcon(row ? Utilities::GetItemIconUrl(row) : "");
}

void CharacterHeader::SetBgID(std::int32_t id) {
    if (id == bgID_) return;
    bgID_ = id;
    // An id other than 0, 1 and -1 is remembered but leaves the picture as it was.
    const char* const picture = id == 0 ? "tx_bg_01" : id == 1 ? "tx_bg_0" : id == -1 ? "tx_bg_1" : nullptr;
    if (picture != nullptr) bgIcon_->SetIcon(Utilities::GetItemUrl(UITag::Common2, picture));
}

void CharacterHeader::SetIconID(std::int32_t id) {
    if (id == iconID_) return;
    iconID_ = id;
    const auto row = GameDataManager::Instance().GetItemDetail(id);
    // The background follows the item's Sex, so a new portrait overrides an earlier SetBgID.
    SetBgID(row ? row->Sex : -1);
    icon_->SetIcon(row ? Utilities::GetItemIconUrl(row) : "");
}

void CharacterHeader::SetFrame(std::int32_t iconID, std::int32_t frameID, const std::string& uuid,
                               bool isClick) {
    SetFrameID(frameID);
    SetIconID(iconID);
    uuid_ = uuid;
    // A header that is used again must lose its former listener, or it would still open a profile
    // and, through TakesFocus, take the focus.
    if (isClick)
        OnClick().Add<&CharacterHeader::OnIconClick>(this);
    else
        OnClick().Remove<&CharacterHeader::OnIconClick>(this);
}

void CharacterHeader::OnIconClick() {
    if (uuid_.empty()) return;
    Log().Info("打开玩家信息" + uuid_);
    const auto args = Varnis::MakeRef<RoleInfoArg>();
    args->uuid = uuid_;
    UIManager::Instance().OpenUI(UITag::RoleInfo, args);
}

}  // namespace Quen
