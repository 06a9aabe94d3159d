#pragma once

#include <cstdint>
#include <string>

#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// A player's portrait in its frame. A tap opens the player's profile.
class CharacterHeader : public Kui::Component {
public:
    // Portrait and frame are ids of items. With 0 or an unknown id there is none; an empty disc then stands
    // for the portrait.
    std::int32_t IconID() const noexcept { return iconID_; }
    void SetIconID(std::int32_t id);
    std::int32_t FrameID() const noexcept { return frameID_; }
    void SetFrameID(std::int32_t id);
    // The background: 0 behind a girl, 1 behind a boy, -1 without a portrait.
    std::int32_t BgID() const noexcept { return bgID_; }
    void SetBgID(std::int32_t id);

    void SetFrame(std::int32_t iconID, std::int32_t frameID, const std::string& uuid, bool isClick);
    // Shows the portrait of `role`. A tap does nothing.
    template <class Role>
    void ShowFace(const Role& role) {
        SetFrame(static_cast<std::int32_t>(role.iconId), static_cast<std::int32_t>(role.iconFrameId), "",
                 false);
    }
    void OnIconClick();
    bool TakesFocus() const override { return IsHeard(Kui::Events::Click); }

protected:
    void Constructed() override;
    void HearResize(const Kui::Vector2& formerSize) override;
    void LeaveStage() override;

private:
    void FitFrame();

    Kui::Ref<Kui::Loader> bgFrame_;
    Kui::Ref<Kui::Loader> bgIcon_;
    Kui::Ref<Kui::Loader> icon_;
    std::int32_t frameID_ = 0;
    std::int32_t bgID_ = -2;
    std::int32_t iconID_ = 0;
    std::string uuid_;
};

}  // namespace Quen
