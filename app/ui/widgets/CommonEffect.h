#pragma once

#include <string>

#include "app/core/figures/GraphEffect.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A component that shows an effect and plays its sounds:
//
//     static_cast<void>(effect->LoadEffect("vfx/ui/shop/shine", true));
//
// It holds one effect. If LoadEffect is called while another effect loads, the last call counts.
class CommonEffect : public Kui::Component {
public:
    using ObjectHandle = GraphEffect::ObjectHandle;

    // `effectName` is a folder and a name. An effect that is shown already is not loaded again. Returns the
    // effect when it is loaded; null when another one was asked for meanwhile, or when it could not be
    // loaded, which is logged.
    Varnis::Task<ObjectHandle> LoadEffect(std::string effectName, bool defaultActive);
    // Starts the effect from its beginning.
    void Play();
    void Stop();
    // Removes the effect, not the component.
    void Unload();

    const Kui::Ref<Kui::Graph>& EffectGraph() const noexcept { return effectGraph_; }

protected:
    void Constructed() override;
    void Disposing() override;

private:
    void ShowWish();

    Kui::Ref<Kui::Graph> effectGraph_;
    GraphEffect effect_;
    std::string effectName_;
    bool isWished_ = false;
};

}  // namespace Quen
