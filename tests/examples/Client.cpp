// Declares the names that the examples in the headers of client/ use.

#include "client/core/EventHandle.h"
#include "client/modules/EventConstants.h"
#include "client/modules/KavraClientManager.h"
#include "client/modules/LogModule.h"
#include "client/modules/LoginModule.h"
#include "client/modules/ServiceModule.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace {

struct Title {
    void SetText(const std::string& text);
};
void GameDataManagerExample(Title* title) {
    using namespace Kavra::Data;
#include "tables/sheets/GameDataManager.h.example"
}

using Kavra::Client::KavraClient;

Varnis::Task<> KavraClientExample(KavraClient& client) {
#include "client/modules/KavraClient.h.example"
}

void KavraClientManagerExample() {
    using namespace Kavra::Client;
    using Kavra::Client::Engine::PathIndexer;
    using Varnis::Ref;
#include "client/modules/KavraClientManager.h.example"
}

struct ChatPage : Varnis::ListenerOwner {
    Varnis::Task<> OnChat();
    void EventModuleExample(KavraClient& client) {
        using Kavra::Client::EventConstants;
#include "client/modules/EventModule.h.example"
    }
};

struct ClubLog {
    std::string FileName;
    std::string Format() const;
};
void LogModuleExample(const Varnis::Ref<Kavra::Client::Modules::LogModule>& logs, const ClubLog& clubLog,
                      const ::Engine::Application& application) {
#include "client/modules/LogModule.h.example"
}

struct RoleInfo {};
struct Module {
    Kavra::Client::EventHandle<Varnis::Ref<RoleInfo>> OnRoleInfoChange;
};
struct Screen : Varnis::ListenerOwner {
    Varnis::Task<> OnRole(const Varnis::Ref<RoleInfo>& role);
    Varnis::Task<> Example(Module& module, Varnis::Ref<RoleInfo> role) {
#include "client/core/EventHandle.h.example"
    }
};

struct NameModule : Kavra::Client::Modules::ServiceModule {
    Varnis::Task<bool> Change(Varnis::Text name);
};
using Kavra::Data::Info::ClientUpdateNameRequest;
using Kavra::Data::Info::ClientUpdateNameResponse;
using Varnis::MakeRef;
using Varnis::Task;
using Varnis::Text;
#include "client/modules/ServiceModule.h.example"

}  // namespace
