/*
 * Prepares records for analytics. A BIInfo gets its id and time when it is made and gives out the
 * time as text in several lengths, while a BICharacter is filled from a role and its client or
 * from another BICharacter. Ids, names and numbers of a character are kept as plain fields, so a
 * record needs neither the role nor the client afterwards.
 */
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/json/PlainJson.h"
#include "protocol/messages/analytics/Analytics.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"

using namespace Varnis;

namespace Kavra::Data::BI {

BIInfo::BIInfo()
    : Version("1.0.0"),
      SDKLanguage("C++"),
      SDKVersion("1.0.0"),
      Source("server"),
      MsgID(CUtils::NewGuid()),
      Time(DateTime::Now()) {}

std::string BIInfo::TimeStamp() const {
    // Converted at each call, so the text follows the time zone of the machine it runs on; DayTime
    // and MonthTime do the same.
    return Time.ToLocalTime().ToString("yyyy-MM-dd HH:mm:ss");
}

std::string BIInfo::DayTime() const {
    return Time.ToLocalTime().ToString("yyyy-MM-dd");
}

std::string BIInfo::MonthTime() const {
    return Time.ToLocalTime().ToString("yyyy-MM");
}

std::int64_t BIInfo::ConvertDateTimeLong(DateTime time) {
    // Whole milliseconds since the start of 1970 in UTC: one second after it gives 1000. The
    // conversion comes first, since the date subtracted is meant as UTC.
    return (time.ToUniversalTime() - DateTime(1970, 1, 1)).Ticks() / TimeSpan::TicksPerMillisecond;
}

std::string BIInfo::GetString(const Ref<HashMap<Text, Value>>& ext) {
    return JsonUtil::ToPlainJson(ext);
}

void BICharacter::Copy(const BICharacter& src) {
    AccountID = src.AccountID;
    UUID = src.UUID;
    Name = src.Name;
    Level = src.Level;
    ServerID = src.ServerID;
    ClubID = src.ClubID;
    Gender = src.Gender;
    Channel = src.Channel;
    DeviceID = src.DeviceID;
    TopUpAmount = src.TopUpAmount;
    IP = src.IP;
    Model = src.Model;
    ClientVersion = src.ClientVersion;
    OS = src.OS;
    Network = src.Network;
    ServerOpenTime = src.ServerOpenTime;
    CreateTime = src.CreateTime;
    CreateLocalTime = src.CreateLocalTime;
}

// TopUpAmount, IP and ServerOpenTime are not set here and keep the values of a new object.
Ref<BICharacter> BICharacter::FormRoleInfo(const Info::QuenRoleInfo& info,
                                           const Gate::Data::GateClientInfo& client) {
    // Month and day have no leading zero, unlike in TimeStamp: 2024-3-5 08:07:09.
    constexpr std::string_view form = "yyyy-M-d HH:mm:ss";
    auto character = MakeRef<BICharacter>();
    character->AccountID = info.account_uuid;
    character->UUID = info.uuid;
    character->Name = info.name;
    character->Level = ToText(info.Level);
    character->ServerID = info.server_id;
    character->ClubID = info.club_uuid;
    character->Gender = ToText(info.sex);
    character->CreateTime = info.create_time.ToString(form);
    character->CreateLocalTime = info.create_time.ToLocalTime().ToString(form);
    character->Channel = client.Channel;
    character->DeviceID = client.DeviceID;
    character->Model = client.DeviceModel;
    character->ClientVersion = client.ClientVersion;
    character->OS = client.OS;
    character->Network = client.Network;
    return character;
}

}  // namespace Kavra::Data::BI
