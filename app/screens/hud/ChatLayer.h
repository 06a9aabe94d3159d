#pragma once

#include <string>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/screens/hud/ChatSceneComp.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What the runners call to each other, as bubbles above their heads. They lie in the window, so that
// everybody can read them from everywhere, and always below the clock.
class ChatLayer : public Varnis::ListenerOwner {
public:
    // Both have the same parent.
    ChatLayer(Kui::Ref<Kui::Component> layer, Kui::Ref<Kui::Node> clock);

    // Takes the bubbles to where their runners are.
    void Update();

private:
    struct Bubble {
        Kui::Ref<Kui::Component> View;
        Engine::Handle<ChatSceneComp> Speaker;
    };

    void OnRoomChat();
    Bubble& BubbleOf(const Engine::Handle<ChatSceneComp>& speaker);

    const Kui::Ref<Kui::Component> layer_;
    const Kui::Ref<Kui::Node> clock_;
    std::vector<Bubble> bubbles_;
    ClientFollower client_;
};

}  // namespace Quen
