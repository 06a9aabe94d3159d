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
    // For the code that draws the badge: the badge itself, the window in which its path begins, and what it
    // sits on.
    std::any Component;
    std::any Root;
    std::any RedPointParentComponent;
};

// Badges that tell where something waits, such as a reward or a letter. Some follow a flag of the server,
// some follow their children, and some follow a rule. This module checks the rules, by what the other modules
// know. A push of the server tells when to check again.
class RedPointModule : public ServiceModule {
public:
    enum Point_Type : std::int32_t { Touch = 1, Chain, Condition };
    using Objects = std::vector<Varnis::Ref<RedPointObject>>;
    using ObjectsByTag = Varnis::HashMap<Varnis::Text, Varnis::Ref<Objects>>;

    explicit RedPointModule(KavraClient& client);

    // Raised when the badges are right again, after each push and each UpdateAll. The latter names no flag,
    // which stands for all.
    EventHandle<Varnis::Ref<Data::Info::CLRedPointUpdateNty>> OnRedUpdate;

    // The first call makes the badges and looks at everything.
    Varnis::Task<> Init();
    // Looks at everything again. To be called after a lost connection, since pushes are lost with it. Windows
    // that show their badges afterwards also find those that had been hidden.
    Varnis::Task<> UpdateAll();
    // Whether a badge with a rule shows, and whether its rule was checked yet.
    bool IsExistRedPoint(std::int32_t id) const { return conditionRedPointExistMap_.Get(id); }
    bool IsKnown(std::int32_t id) const { return conditionRedPointExistMap_.ContainsKey(id); }
    // Badges without a rule. Null when there is none.
    Varnis::Ref<RedPointObject> GetRedPointObjectById(std::int32_t id) const { return redPoints_.Get(id); }
    Varnis::Ref<Objects> GetRedPointObjectByTag(const Varnis::Text& tag) const {
        return redPointObjectMap_.Get(tag);
    }
    ObjectsByTag& GetAllTagRedPointObject() { return redPointObjectMap_; }

    // Each of these checks some badges again. When one fails, the badges that it has not reached stay as they
    // were.
    Varnis::Task<> UpdateTask();
    Varnis::Task<> UpdateEmail();
    Varnis::Task<> UpdateWelfare();
    Varnis::Task<> UpdateTurnTable();
    Varnis::Task<> UpdateGachaTicket();
    Varnis::Task<> UpdateItem();
    Varnis::Task<> UpdateRank();

private:
    Varnis::Task<> OnRedPointUpdate(Varnis::Ref<Data::Info::CLRedPointUpdateNty> notify);
    // Whether the points of this week are enough for a gift.
    bool HasGift() const;
    // Hides a badge with a rule. Returns false when there is no such badge.
    bool Hide(std::string_view tag);
    // Shows a badge with a rule if `find` returns true, and hides it otherwise. Does nothing when there is no
    // such badge.
    template <class Find>
    void Look(std::string_view tag, const Find& find);

    bool isInit_ = false;
    Varnis::HashMap<std::int32_t, Varnis::Ref<RedPointObject>> redPoints_;
    Varnis::HashMap<std::int32_t, bool> conditionRedPointExistMap_;
    ObjectsByTag redPointObjectMap_;
};

}  // namespace Kavra::Client::Modules
