#pragma once

#include "app/core/Singleton.h"
#include "framework/sdk/SDKEventData.h"

namespace Quen {

// Tells the game server what the publisher says about payments. The first Instance begins with that.
class ConsumeManager : public Singleton<ConsumeManager>, public Varnis::ListenerOwner {
public:
    void OnPayResult(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>& args);

private:
    void Init() override;
};

}  // namespace Quen
