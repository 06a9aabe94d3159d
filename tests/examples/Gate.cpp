// Declares the names that the examples in the headers of gate/ use.

#include "gate/client/GateClient.h"
#include "gate/client/GateClientManager.h"
#include "gate/households/Household.h"
#include "gate/server/LobbyServer.h"
#include "gate/server/News.h"
#include "gate/server/PerRole.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/shop/Items.schema.h"

namespace {

using namespace Gate::Client;
using namespace Gate::Server;
using Varnis::MakeRef;

void GateClientExample(Ref<Gate::Data::ServerInfo> server, std::string token, std::int32_t elapsedMS) {
#include "gate/client/GateClient.h.example"
}

void OnAnswer(const Ref<ClientEnterGateResponse>& answer);
void LobbyServerExample(Ref<GateClient> client) {
#include "gate/server/LobbyServer.h.example"
}

struct Home {
    void GiveRole(const char* name);
    LobbyServer& Server();
};
void HouseholdExample(Home& home) {
#include "gate/households/Household.h.example"
}

void Greet(Player& player);
using namespace Kavra::Data::Info;
#include "gate/server/Services.h.example"

void LobbyExample(Lobby& lobby, Player& player) {
#include "gate/server/Lobby.h.example"
}
void PerRoleExample(Lobby& lobby, const Player& player) {
    struct Run {
    } run;
#include "gate/server/PerRole.h.example"
}
void RecordsExample(Player& player) {
#include "gate/server/Records.h.example"
}

}  // namespace
