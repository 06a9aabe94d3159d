#pragma once

#include "app/battle/runtime/FightBase.h"

namespace Fight {

// The services of the game for its battles: bundles, dressed figures and voices.
class FightRuntime final : public FightBase {
public:
    FightRuntime();
    ~FightRuntime() override;

    ResourceBase& Resource() override { return *resource_; }
    ModelBase& Model() override { return *model_; }
    AudioBase& Audio() override { return *audio_; }
    void EventDispatch(EventDispatchType type) override;

private:
    std::unique_ptr<ResourceBase> resource_;
    std::unique_ptr<ModelBase> model_;
    std::unique_ptr<AudioBase> audio_;
};

}  // namespace Fight
