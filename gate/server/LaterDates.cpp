#include "gate/server/LaterDates.h"

#include <algorithm>
#include <exception>

#include "gate/server/ClubBook.schema.h"
#include "gate/server/Lobby.h"
#include "gate/server/LogFailure.h"
#include "gate/server/MailBox.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/shop/Payments.schema.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "protocol/messages/task/Tasks.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

void DateToNow(Player& player, const ServerClock& clock) {
    const auto put = [&](DateTime& date) { date = std::min(date, clock.Now()); };
    const auto putSeconds = [&](std::int64_t& date) { date = std::min(date, clock.Seconds()); };
    player.Touch();
    put(player.Role->create_time);
    for (const auto& flags : player.Get<FlagData>().DayTimeMap->Values()) put(flags->TimeStampUTC);
    for (const auto& mail : player.Get<MailBox>().Mails->Values()) put(mail->utcTime);
    auto& quests = player.Get<QuestData>();
    putSeconds(quests.DayTime);
    putSeconds(quests.WeekTime);
    for (const auto& machine : *player.Get<QuenGachaInfo>().GachaInfoList) putSeconds(machine->GachaTime);
    putSeconds(player.Get<FriendApplyDay>().Time);
    if (const auto& orders = player.Get<Kavra::Data::Proto::ConsumeRecord>().List)
        for (const auto& order : orders->Values()) putSeconds(order->CreateTime);
    auto& likes = player.Get<QuenRankInfo>();
    putSeconds(likes.LikeTime);
    putSeconds(likes.LikeWeekTime);
    for (const auto& race : *player.Get<Kavra::Data::Proto::QuenRaceInfo>().RaceList) putSeconds(race->time);
}

}  // namespace

void DateToNow(const Lobby& lobby) {
    std::int64_t& week = lobby.Players.Get<ClubBook>().Week;
    week = std::min(week, lobby.Clock.Week());
    DateEach(lobby, [&](Player& player) { DateToNow(player, lobby.Clock); });
}

void DateEach(const Lobby& lobby, const std::function<void(Player&)>& date) {
    for (Player* const player : lobby.Players.All()) {
        try {
            date(*player);
        } catch (const std::exception&) {
            LogFailure(std::current_exception());
        }
    }
}

}  // namespace Gate::Server
