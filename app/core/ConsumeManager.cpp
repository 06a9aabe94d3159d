#include "app/core/ConsumeManager.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "framework/sdk/SimpleSDK.h"
#include "protocol/messages/shop/Payments.schema.h"

namespace Quen {

using namespace Varnis;
using namespace Global::Common::SDK;

void ConsumeManager::Init() {
    SimpleSDK::Instance().Subscribe(SDKEventType::PayResult,
                                    EventCallback::Of<&ConsumeManager::OnPayResult>(this));
}

void ConsumeManager::OnPayResult(const Ref<SDKEventArgs>& args) {
    // Where there is no publisher, nobody pays.
    if (args == nullptr) return;
    try {
        const auto request = MakeRef<Kavra::Data::Proto::ClientPayResultRequest>();
        request->OrderID = args->Data->Get("sdkOrderID");
        request->InnerOrderID = args->Data->Get("cpOrderId");
        GameGlobal::Client()->GameSession().Request(request, nullptr);
    } catch (const std::exception& error) {
        Log().ErrorFormat(" ----- Pay Result: {0} \n {1}", args->ToString(), error.what());
    }
}

}  // namespace Quen
