#include "protocol/messages/MessagesAssembly.h"

#include "protocol/messages/KavraResponse.schema.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/analytics/Analytics.schema.h"
#include "protocol/messages/channel/Channels.schema.h"
#include "protocol/messages/club/ClubServices.schema.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"
#include "protocol/messages/gate/ZoneMessages.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/match/BattleReports.schema.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/match/Matches.schema.h"
#include "protocol/messages/race/GrandPrix.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/race/SimulationTraining.schema.h"
#include "protocol/messages/race/StoryMode.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/Progress.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "protocol/messages/shop/Payments.schema.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "protocol/messages/team/Teams.schema.h"

namespace Kavra {

const Varnis::Assembly& MessagesAssembly() {
    using namespace Varnis;
    static const auto& assembly =
        *new Assembly("protocol/messages",
                      {ActivitiesTypes(),         AnalyticsTypes(),    BattleReportsTypes(), ChannelsTypes(),
                       ClubServicesTypes(),       ClubsTypes(),        FriendsTypes(),       GameTeamsTypes(),
                       GateMessagesTypes(),       GateRecordsTypes(),  GrandPrixTypes(),     ItemsTypes(),
                       KavraResponseTypes(),      MailsTypes(),        MatchRoomsTypes(),    MatchesTypes(),
                       PaymentsTypes(),           PlayersTypes(),      ProgressTypes(),      PurchasesTypes(),
                       RankingsTypes(),           RoleMessagesTypes(), RolesTypes(),         SeasonsTypes(),
                       SimulationTrainingTypes(), StoryModeTypes(),    TasksTypes(),         TeamsTypes(),
                       ZoneMessagesTypes()});
    return assembly;
}

}  // namespace Kavra
