#include "client/modules/LoginModule.h"

#include "client/modules/CharacterModule.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;

namespace Kavra::Client::Modules {

// The steps of a login are logged as errors, since other levels may be off, and players have to be able to
// report them.
Task<bool> LoginModule::Connect() {
    const auto server = Gate::Client::GateClientManager::Instance().ServerList->GetServer(ServerID);
    if (server == nullptr) {
        log->Error("ServerID not exist: " + std::string(ServerID));
        co_return false;
    }
    log->Error("ServerID: " + server->ToString());
    const Player player = Named();
    if (player_ != player) {
        // Nothing of the former player counts for this one.
        if (GameSession.IsConnected()) GameSession.Disconnect();
        Client.CharacterModule->CharacterList->Clear();
        player_ = {};
    }
    auto answer = co_await Client.ConnectGateAndServerAsync(server, AccountID, Token);
    if (answer->s2c_code == ClientEnterGateResponse::CODE_OK_IN_QUEUE && co_await WaitInQueue())
        answer = co_await Client.ConnectServerAsync();
    response = answer;
    log->Error("Connect gate and server: " + answer->ToString());
    const bool isIn = answer->s2c_code != ClientEnterGateResponse::CODE_OK_IN_QUEUE && answer->IsSuccess();
    if (isIn) {
        player_ = player;
        log->Info("Connect success");
    } else {
        log->Error("Gate connect failed");
    }
    co_return isIn;
}

// False when the connection to the gate is lost meanwhile.
Task<bool> LoginModule::WaitInQueue() {
    const TaskCompletionSource<bool> source;
    leftQueue_ = Client.OnGateEntered.Subscribe([source](const auto&) { source.TrySetResult(true); });
    lostGate_ =
        Client.GateSession().OnDisconnected.Subscribe([source](auto&&...) { source.TrySetResult(false); });
    return source.GetTask();
}

}  // namespace Kavra::Client::Modules
