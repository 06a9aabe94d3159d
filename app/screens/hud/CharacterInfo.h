#pragma once

#include "app/core/ClientFollower.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/role/RoleMessages.schema.h"

namespace Quen {

// Experience points on the way to the next level.
class ExpBar : public Kui::ProgressBar {
protected:
    void Constructed() override { SetValue(0); }
};

// The player's portrait, name and level in the corner of the hub.
class CharacterInfo : public Kui::Button {
public:
    // Shows the current data, and follows all later changes.
    void RefreshInfo();

protected:
    void Constructed() override;

private:
    using Notify = Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>;

    void OnRoleInfoChange(const Notify& notify);
    void ShowHead();
    void ShowName();
    void ShowLevel();

    Kui::Ref<ExpBar> exp_bar_;
    Kui::Ref<CharacterHeader> header_;
    Kui::Ref<Kui::TextField> title_;
    Kui::Ref<Kui::Node> level_;
    ClientFollower client_;
};

}  // namespace Quen
