#pragma once

#include "app/core/ChatMessages.h"
#include "app/core/ClientFollower.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// The newest message that everybody may read. A tap opens the chat.
class CommonChatBar : public Kui::Component {
protected:
    void Constructed() override;
    void EnterStage(Kui::Root& root) override;

private:
    void OnRefreshChat(const Varnis::Ref<ChatEventArgs>& args);
    void ShowNewest();

    ClientFollower client_;
};

}  // namespace Quen
