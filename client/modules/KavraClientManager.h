#pragma once

#include <memory>

#include "client/modules/KavraClient.h"
#include "gate/client/GateClientManager.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client {

// Tells the gate client where the data of the game lies, and by which codec it speaks. Once PathIndexer
// knows.
void ConfigureGateClient();

// Everything that the client needs before it connects: the design tables, the texts of the player's language,
// and what all gate clients share.
//
//     PathIndexer::Init(false);
//     ConfigureGateClient();
//     const KavraClientManager manager("zh_cn");
//     const Ref<KavraClient> client = manager.CreateClient();
//
// A client ends before its manager. What is wrong in the data is an Exception with file, sheet and row; the
// manager before this one then goes on as if nothing had happened.
class KavraClientManager : public Gate::Client::GateClientManager {
public:
    // A code such as "en", in lower case.
    explicit KavraClientManager(const Varnis::Text& lang);

    Varnis::Ref<Gate::Client::GateClient> CreateGateClient() override { return CreateClient(); }
    Varnis::Ref<KavraClient> CreateClient() const { return Gate::Client::GateClient::Create<KavraClient>(); }

    // Null without a data root. Others ask GameDataManager::Instance().
    std::unique_ptr<Data::GameDataManager> DataManager;
};

}  // namespace Kavra::Client
