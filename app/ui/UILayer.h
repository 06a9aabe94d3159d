#pragma once

#include "app/core/UILayerTag.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A layer of windows. Windows of a higher layer cover those of a lower one, whenever they were opened. Below
// the topmost modal window of a layer lies a shade, and over all of its windows a pane while the layer waits.
class UILayer : public Kui::Component {
public:
    explicit UILayer(UILayerTag tag);

    const UILayerTag LayerTag;

    // Logs an error when the window cannot be added.
    void Add(const Kui::Ref<Kui::Component>& window);
    void Remove(const Kui::Ref<Kui::Component>& window, bool dispose);

    // Does nothing when Root::Settings names no waiting pane.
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
