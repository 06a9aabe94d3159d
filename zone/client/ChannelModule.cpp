#include "zone/client/ChannelModule.h"

#include <utility>

using namespace Varnis;

namespace Gate::Client {

std::function<Ref<WorldLayout>(Slave::IClientAdapter&)> ChannelManager::CreateWorldLayout =
    [](Slave::IClientAdapter& adapter) { return MakeRef<WorldLayout>(adapter); };

ChannelModule::ChannelModule(GateClient& client)
    : GateClientModule(client), layout_(ChannelManager::CreateWorldLayout(*this)) {}

void ChannelModule::Listen(const TypeInfo& type, std::function<void(const Ref<Object>&)> action,
                           bool recursion_base_type) {
    GameSession.Listen(type, std::move(action), recursion_base_type);
}

void ChannelModule::SendRequest(const Ref<Protocol::Request>& req,
                                std::function<void(const Ref<Protocol::Response>&)> callback) {
    GameSession.Request(req,
                        [callback = std::move(callback)](const auto* /*error*/, const Ref<Object>& answer) {
                            callback(answer.As<Protocol::Response>());
                        });
}

}  // namespace Gate::Client
