#pragma once

#include <string>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/screens/hud/ChatSceneComp.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// Phrases and pictures that runners send, as bubbles above their heads. The bubbles lie in the window, so
// they are readable from every distance. They always stay below the clock.
class ChatLayer : public Varnis::ListenerOwner {
public:
    // Both must have the same parent.
    ChatLayer(Kui::Ref<Kui::Component> layer, Kui::Ref<Kui::Node> clock);

    // Call it in each frame: moves the bubbles to their runners.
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
