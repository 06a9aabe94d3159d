// What the examples in the headers of client find around them.

#include "client/core/EventHandle.h"
#include "client/data/GameDataManager.h"
#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/RoleMessages.schema.h"

namespace {

struct Title {
    void SetText(const std::string& text);
};
void GameDataManagerExample(Title* title) {
    using namespace Kavra::Data;
#include "client/data/GameDataManager.h.example"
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
    Varnis::Ref<Kavra::Data::Info::ClientUpdateNameRequest> last_Request;
    Varnis::Ref<Kavra::Data::Info::ClientUpdateNameResponse> last_Response;
};
using Varnis::Task;
using Varnis::Text;
#include "client/modules/ServiceModule.h.example"

}  // namespace
