#pragma once

#include <memory>

#include "client/modules/KavraClient.h"
#include "gate/client/GateClientManager.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client {

// Tells the gate client where the data of the game lies, and which codec it speaks. Call PathIndexer::Init
// before.
void ConfigureGateClient();

// Everything that the client needs before it connects: the design tables, the texts of the player's language,
// and what all gate clients share.
//
//     PathIndexer::Init(false);
//     ConfigureGateClient();
//     const KavraClientManager manager("zh_cn");
//     const Ref<KavraClient> client = manager.CreateClient();
//
// A client has to end before its manager. An error in the data raises an Exception with file, sheet and row;
// an earlier manager then goes on as if nothing had happened.
class KavraClientManager : public Gate::Client::GateClientManager {
public:
    // `lang` is the code of a language, such as "en", in lower case.
    explicit KavraClientManager(const Varnis::Text& lang);

    Varnis::Ref<Gate::Client::GateClient> CreateGateClient() override { return CreateClient(); }
    Varnis::Ref<KavraClient> CreateClient() const { return Gate::Client::GateClient::Create<KavraClient>(); }

    // Null without a data root. Other code uses GameDataManager::Instance().
    std::unique_ptr<Data::GameDataManager> DataManager;
};

}  // namespace Kavra::Client
