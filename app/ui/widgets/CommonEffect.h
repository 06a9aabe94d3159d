#pragma once

#include <string>

#include "app/core/figures/GraphEffect.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A component that shows an effect, and makes it heard:
//
//     static_cast<void>(effect->LoadEffect("vfx/ui/shop/shine", true));
//
// It keeps one. The last wish counts, also while an effect is still loading.
class CommonEffect : public Kui::Component {
public:
    using ObjectHandle = GraphEffect::ObjectHandle;

    // A folder and a name. The one that it has already is not loaded again. Gives the effect once it is
    // there, and null when another one was wished for meanwhile. What cannot be loaded is left out, with an
    // error in the log.
    Varnis::Task<ObjectHandle> LoadEffect(std::string effectName, bool defaultActive);
    // From its beginning.
    void Play();
    void Stop();
    // Forgets the effect. The component stays.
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
