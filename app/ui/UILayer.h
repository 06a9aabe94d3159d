#pragma once

#include "app/core/UITag.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// Windows that lie over those of lower layers, whenever they were opened. A shade lies below its topmost
// modal window, and a pane over all of them while the layer waits.
class UILayer : public Kui::Component {
public:
    explicit UILayer(UILayerTag tag);

    const UILayerTag LayerTag;

    // A window that cannot be added is an error in the log.
    void Add(const Kui::Ref<Kui::Component>& window);
    void Remove(const Kui::Ref<Kui::Component>& window, bool dispose);

    // Nothing when the game has no such pane (Root::Settings).
    void ShowWait();
    void HideWait();
    bool IsWaiting() const { return waitPane_ && waitPane_->Stage() != nullptr; }

protected:
    void Disposing() override;

private:
    void AdjustLayer();
    Kui::Ref<Kui::Node> MakeShade();

    Kui::Ref<Kui::Node> layer_;  // the shade
    Kui::Ref<Kui::Component> waitPane_;
};

}  // namespace Quen
