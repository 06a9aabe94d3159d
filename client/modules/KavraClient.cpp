#include "client/modules/KavraClient.h"

#include "client/modules/LoginModule.h"
#include "gate/client/GateClientManager.h"

namespace Kavra::Client {

namespace {

// Where this build is published.
constexpr std::string_view Channel = "1";

}  // namespace

KavraClient::KavraClient() {
    Gate::Client::GateClientManager::Instance().ClientInfo->channel = Channel;
}

void KavraClient::OnInitModules() {
    Make(EventModule);
    Make(LoginModule);
}

void KavraClient::Fire(std::int32_t eventID) {
    static_cast<void>(EventModule->Fire(eventID));
}
void KavraClient::Fire(std::int32_t eventID, Modules::EventModule::Args args) {
    static_cast<void>(EventModule->Fire(eventID, std::move(args)));
}

}  // namespace Kavra::Client
