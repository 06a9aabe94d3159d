#include "gate/client/GateClientModule.h"

#include "gate/client/GateClient.h"

namespace Gate::Client {

GateClientModule::GateClientModule(GateClient& client)
    : Client(client), GameSession(client.GameSession()), log(client.log()) {}

}  // namespace Gate::Client
