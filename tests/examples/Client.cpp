// What the examples in the headers of client find around them.

#include "client/core/EventHandle.h"
#include "client/data/GameDataManager.h"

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

}  // namespace
