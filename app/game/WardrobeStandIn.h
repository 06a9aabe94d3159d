#pragma once

#include <vector>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/StandInWnd.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// The player's figure, which a finger turns, beside all clothes that there are. He wears whatever is tapped,
// and has it on for as long as the window is open.
class WardrobeStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInWardrobe"; }

private:
    void OnAwake() override;
    void OnShown() override;
    void OnHide() override { figure_.Dispose(); }

    AvatarPart Slot() const;
    void FillPieces();
    void NamePiece(int index, const Kui::Ref<Kui::Component>& row);
    void PutOn();
    Varnis::Task<> Dress();
    void ShowWorn();

    void OnTouch(const Kui::Ref<Kui::EventContext>& touch);
    void OnTurn(const Kui::Ref<Kui::EventContext>& touch);

    Kui::Ref<Kui::List> slots_;
    Kui::Ref<Kui::List> pieces_;
    std::vector<std::uint32_t> ids_;  // of the slot that is open
    Varnis::Ref<PartMap> worn_;
    CommonRoleModel figure_;
    float finger_ = 0;
};

}  // namespace Quen
