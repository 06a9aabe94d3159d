#pragma once

#include <any>
#include <cstdint>
#include <string_view>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

enum class RedPointStatus { None, Active, NotRequired };

// A badge that a window shows.
struct RedPointObject {
    Varnis::Ref<Data::Table::Data::RedPoint> RedPoint;
    RedPointStatus Status = RedPointStatus::None;
    // For whoever draws it: the badge, the window from which its path leads, and what it sits on.
    std::any Component;
    std::any Root;
    std::any RedPointParentComponent;
};

// The badges that tell where something waits, as a reward or a letter. Some follow a flag of the server, some
// their children, and some a rule: those are found out here, from what the other modules know. A push of the
// server says when to look again.
class RedPointModule : public ServiceModule {
public:
    enum Point_Type : std::int32_t { Touch = 1, Chain, Condition };
    using Objects = std::vector<Varnis::Ref<RedPointObject>>;
    using ObjectsByTag = Varnis::HashMap<Varnis::Text, Varnis::Ref<Objects>>;

    explicit RedPointModule(KavraClient& client);

    // After each push, when the badges are right again.
    EventHandle<Varnis::Ref<Data::Info::CLRedPointUpdateNty>> OnRedUpdate;

    // The first call makes the badges and looks at everything; when it fails, it is not repeated.
    Varnis::Task<> Init();
    // Whether a badge with a rule shows, and whether anybody has looked at it yet.
    bool IsExistRedPoint(std::int32_t id) const { return conditionRedPointExistMap_.Get(id); }
    bool IsKnown(std::int32_t id) const { return conditionRedPointExistMap_.ContainsKey(id); }
    // Those without. Null when there is none.
    Varnis::Ref<RedPointObject> GetRedPointObjectById(std::int32_t id) const { return redPoints_.Get(id); }
    Varnis::Ref<Objects> GetRedPointObjectByTag(const Varnis::Text& tag) const {
        return redPointObjectMap_.Get(tag);
    }
    ObjectsByTag& GetAllTagRedPointObject() { return redPointObjectMap_; }

    // Each looks at some badges again. One that fails leaves them as far as it got.
    Varnis::Task<> UpdateTask();
    Varnis::Task<> UpdateEmail();
    Varnis::Task<> UpdateWelfare();
    Varnis::Task<> UpdateTurnTable();
    Varnis::Task<> UpdateGachaTicket();
    Varnis::Task<> UpdateItem();

private:
    Varnis::Task<> OnRedPointUpdate(Varnis::Ref<Data::Info::CLRedPointUpdateNty> notify);
    // For the points of this week.
    bool HasGift() const;
    // The badge of a rule. False when there is none.
    bool Hide(std::string_view tag);
    // It shows if `find` says so. Nothing happens when there is none.
    template <class Find>
    void Look(std::string_view tag, const Find& find);

    bool isInit_ = false;
    Varnis::HashMap<std::int32_t, Varnis::Ref<RedPointObject>> redPoints_;
    Varnis::HashMap<std::int32_t, bool> conditionRedPointExistMap_;
    ObjectsByTag redPointObjectMap_;
};

}  // namespace Kavra::Client::Modules
