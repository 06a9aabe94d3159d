#include "gate/server/Players.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>
#include <functional>
#include <iterator>
#include <openssl/rand.h>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/Utf16.h"
#include "gate/server/Clubs.h"
#include "gate/server/Lobby.h"
#include "gate/server/PaidOrders.schema.h"
#include "gate/server/ServerAssembly.h"
#include "gate/server/Words.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/gate/Passport.h"

using namespace Varnis;
using Kavra::Data::Info::ClubData;
using Kavra::Data::Info::ClubMemberData;
using Kavra::Data::Info::ClubPositions;
using Kavra::Data::Proto::ConsumeRecord;
using Kavra::Data::Proto::OrderDetail;

namespace Gate::Server {

namespace {

// Bots have the ids from 100001 to 1000000.
constexpr std::int32_t kLastDigitIDBeforeBots = 100'000;
constexpr std::int32_t kLastDigitIDOfBots = 1'000'000;

// Enough for everybody whose first role is just being made, however many others log in meanwhile.
constexpr std::size_t kMostNewcomers = 10'000;

// How names in the journal begin.
constexpr std::string_view kAccount = "account/";
constexpr std::string_view kRecord = "record/";
constexpr std::string_view kPayment = "payment/";
constexpr std::string_view kClub = "club/";
// Changes are written after this time, even when new ones keep coming.
constexpr std::chrono::seconds kLongestLook(1);

template <class T>
Ref<T> FromText(const std::string& text) {
    return JsonUtil::FromOwnJson(JsonUtil::FromPlainJson(text), TypeOf<T>()).template As<Ref<T>>();
}

// The publisher's number may have any characters.
std::string NameOfPayment(const Text& number) {
    return std::string(kPayment) + CUtils::BinToHex(BytesOf(number));
}

// An Exception for a role without a number.
std::int32_t NumberOf(const KeptRole& role) {
    std::int32_t number = 0;
    if (!TryParseNumber(role.Info->digitID, number))
        throw FormatException("\"" + role.Info->digitID.Str() + "\" is not the number of a role.");
    return number;
}

// A payment counts once, also when its record is damaged.
Ref<OrderDetail> ReadPayment(const std::string& text) {
    try {
        return FromText<OrderDetail>(text);
    } catch (const Exception&) {
        return MakeRef<OrderDetail>();
    }
}

// The name in the file counts, since the text behind it may be damaged.
void SetUuid(const Ref<KeptClub>& club, const Text& uuid) {
    if (club != nullptr && club->Data != nullptr) club->Data->uuid = uuid;
}

// The services count on one leader, and on data of each member and of nobody else. What did not fit begins
// anew.
void MendMembers(ClubData& club) {
    if (club.MemberData == nullptr) club.MemberData = MakeRef<HashMap<Text, Ref<ClubMemberData>>>();
    const auto listed = std::exchange(club.Member, MakeRef<ArrayList<Text>>());
    for (const Text& id : *listed)
        if (!id.IsNull() && !club.Member->Contains(id)) club.Member->Add(id);
    const auto known = club.MemberData->Keys();
    for (const Text& id : std::vector<Text>(known.begin(), known.end()))
        if (!club.Member->Contains(id)) club.MemberData->Remove(id);
    for (const Text& id : *club.Member) {
        if (club.MemberData->Get(id) == nullptr) club.MemberData->Put(id, MakeRef<ClubMemberData>());
        club.MemberData->Get(id)->uuid = id;
    }
    if (club.Member->Count() > 0 && !club.Member->Contains(club.CaptainID)) Clubs::ChooseLeader(club);
    for (const Ref<ClubMemberData>& member : club.MemberData->Values())
        member->Power = member->uuid == club.CaptainID
                            ? ClubPositions::Leader
                            : std::clamp(member->Power, ClubPositions::Member, ClubPositions::Manager);
}

// All that fits the fields of an account, without roles that nobody could find. Their records begin anew for
// others, since services count on each part of a record.
Ref<Account> WhatFits(const std::string& uuid, const std::string& text) {
    Ref<Account> account;
    try {
        const Value json = JsonUtil::FromPlainJson(text);
        account = JsonUtil::FromDamagedJson(json, TypeOf<Account>()).As<Ref<Account>>();
    } catch (const Exception&) {
    }
    // Nothing fits in the text of another account.
    if (account == nullptr || !(account->Uuid.IsNull() || account->Uuid == uuid))
        account = MakeRef<Account>();
    account->Uuid = uuid;
    account->IsDamaged = true;
    if (account->Roles == nullptr) account->Roles = MakeRef<ArrayList<Ref<KeptRole>>>();
    for (const Ref<KeptRole>& role : account->Roles->ToArray()) {
        try {
            role->Records = MakeRef<Records::Map>();
            if (!role->Info->uuid.IsNullOrEmpty() && NumberOf(*role) > 0) continue;
        } catch (const Exception&) {
        }
        account->Roles->Remove(role);
    }
    return account;
}

}  // namespace

bool Account::KnowsOrLearns(const Text& token) {
    if (TokenDigest.IsNullOrEmpty()) {
        Salt = Players::NewToken();
        TokenDigest = Data::Passport::FormerDigest(Salt, token);
    }
    return TokenDigest == Data::Passport::FormerDigest(Salt, token);
}

Players::Players() : Records(MakeRef<Records::Map>()), log_(Log::LoggerFactory::GetLogger("Players")) {}

Players::Players(std::filesystem::path file) : Players() {
    ReflectionUtil::RegistAssembly(ServerAssembly());
    file_ = std::move(file);
    journal_ = std::make_unique<Journal>(file_);
    if (!std::filesystem::exists(file_)) return;
    try {
        Read();
    } catch (const std::exception& error) {
        broken_ = Journal::FreeNameBeside(file_);
        std::filesystem::rename(file_, broken_);
        log_->Error("The players cannot be read; their file is now " + broken_.string(), error);
        ByType().Clear();
        touched_.clear();
        isTouched_.clear();
        changes_.clear();
        saved_.clear();
        damaged_.clear();
        payments_.clear();
        Clubs.Clear();
        byId_.clear();
        players_.clear();
        byUuid_.clear();
        accounts_.clear();
        journal_ = std::make_unique<Journal>(file_);
    }
}

Players::~Players() = default;

// ---- The file

void Players::Read() {
    const bool isOld = std::ifstream(file_).peek() == '{';
    std::vector<Ref<KeptClub>> clubs;
    for (const auto& [name, text] : isOld ? ReadOld() : journal_->Read()) {
        if (!isOld) saved_[name] = std::hash<std::string>()(text);
        if (name.starts_with(kAccount)) {
            Add(ReadAccount(name, text));
        } else if (name.starts_with(kPayment)) {
            payments_[name] = ReadPayment(text);
        } else if (name.starts_with(kClub)) {
            clubs.push_back(ObjectOf<KeptClub>(ReadRecord(name, "Gate.Server.KeptClub", text)));
            SetUuid(clubs.back(), name.substr(kClub.size()));
        } else {
            const std::string type = name.substr(kRecord.size());
            const Value record = ReadRecord(name, type, text);
            if (!record.IsNull()) ByType().Put(type, record);
        }
    }
    std::vector<std::pair<int, Ref<KeptRole>>> roles;
    for (const auto& [name, account] : accounts_)
        for (const Ref<KeptRole>& role : *account->Roles) roles.emplace_back(NumberOf(*role), role);
    std::ranges::sort(roles, {}, [](const auto& role) { return role.first; });
    for (const auto& [number, role] : roles) Add(role);
    // After damage to the file, the last number may be less than those in use. No number may be given out
    // twice.
    std::int32_t& lastNumber = Get<RoleNumbers>().Last;
    if (!roles.empty()) lastNumber = std::max(lastNumber, roles.back().first);
    // Former versions kept all clubs in one record, and wrote them all when one had changed.
    const auto formerClubs = std::exchange(Get<ClubBook>().Clubs, nullptr);
    if (formerClubs != nullptr)
        for (const auto& [uuid, club] : *formerClubs) {
            SetUuid(club, uuid);
            clubs.push_back(club);
        }
    Add(std::move(clubs));
    if (!TakeOldPayments() && formerClubs == nullptr && !isOld) return;
    // Writes everything at once, since it takes the place of what was there.
    TouchAll();
    for (const std::string& name : touched_) LookAt(name);
    journal_->Write(std::exchange(changes_, {}));
}

Ref<Account> Players::ReadAccount(const std::string& name, const std::string& text) {
    try {
        const auto account = FromText<Account>(text);
        for (const Ref<KeptRole>& role : *account->Roles) {
            NumberOf(*role);
            for (const auto& [type, record] : *role->Records) {
                const TypeInfo* const known = ReflectionUtil::GetDataType(type);
                if (known != nullptr && record.Type().Kind() != TypeKind::Map &&
                    !known->IsAssignableFrom(record.Type()))
                    throw FormatException("Something else stands in the place of " + type.Str());
            }
        }
        if (account->Uuid != name.substr(kAccount.size()))
            throw FormatException("This is the text of another account.");
        return account;
    } catch (const Exception& error) {
        const Ref<Account> account = WhatFits(name.substr(kAccount.size()), text);
        damaged_[name] = text;
        log_->Error("The account " + account->Name.Str() +
                        " is damaged, and nobody can log in to it; it stays in " + file_.string() +
                        " as it is",
                    error);
        return account;
    }
}

// What all players have in common goes on without the values that do not fit. Null when nothing fits.
Value Players::ReadRecord(const std::string& name, const std::string& type, const std::string& text) {
    const TypeInfo* const known = ReflectionUtil::GetDataType(type);
    Value json;
    try {
        json = JsonUtil::FromPlainJson(text);
        if (known == nullptr) return json;
        const Value record = JsonUtil::FromOwnJson(json, *known);
        if (record.IsNull()) throw FormatException("There is nothing in it.");
        return record;
    } catch (const Exception& error) {
        if (aside_.empty()) {
            const std::filesystem::path free = Journal::FreeNameBeside(file_);
            std::error_code isFull;  // the players still play then
            if (std::filesystem::copy_file(file_, free, isFull)) aside_ = free;
        }
        log_->Error("Some of " + type + " is damaged, and begins anew" +
                        (aside_.empty() ? "" : "; as it was, it stays in " + aside_.string()),
                    error);
        // Otherwise each start would find the same damage, and copy the file once more.
        if (!aside_.empty()) Mark(name);
    }
    try {
        return known != nullptr ? JsonUtil::FromDamagedJson(json, *known) : Value();
    } catch (const Exception&) {
        return {};
    }
}

// In the order in which they were founded.
void Players::Add(std::vector<Ref<KeptClub>> clubs) {
    std::erase_if(clubs, [&](const Ref<KeptClub>& club) {
        const bool isWhole = club != nullptr && club->Data != nullptr && club->Data->Member != nullptr;
        if (!isWhole) log_->Error("A club has lost its data, and is left out");
        return !isWhole;
    });
    std::ranges::stable_sort(clubs, {}, [](const auto& club) { return club->Data->DigitID; });
    // As for roles, no number may be given out twice.
    std::int32_t& lastNumber = Get<ClubBook>().LastDigitID;
    if (!clubs.empty()) lastNumber = std::max(lastNumber, clubs.back()->Data->DigitID);
    for (const Ref<KeptClub>& club : clubs) {
        MendMembers(*club->Data);
        if (club->Applicants == nullptr) club->Applicants = MakeRef<ArrayList<Text>>();
        Clubs.Put(club->Data->uuid, club);
    }
}

// Former versions kept all payments in one record, and all paid orders with their players. Each payment made
// them longer, and wrote them anew. False when there is no such record.
bool Players::TakeOldPayments() {
    if (!Has<PaidOrders>()) return false;
    std::map<Text, Ref<HashMap<Text, Ref<OrderDetail>>>> orders;
    for (const Player* const player : All()) {
        if (!player->Has<ConsumeRecord>()) continue;
        if (const auto& list = player->Look<ConsumeRecord>().List)
            for (const auto& [id, order] : *list) orders[id] = list;
    }
    for (const auto& [number, id] : *Look<PaidOrders>().ByPayment) {
        const auto list = orders.find(id);
        Ref<OrderDetail> order = list != orders.end() ? list->second->Get(id) : nullptr;
        if (order != nullptr)
            list->second->Remove(id);
        else
            (order = MakeRef<OrderDetail>())->ID = id;  // the player is gone
        KeepPayment(number, order);
    }
    const std::string type(TypeOf<PaidOrders>().FullName());
    ByType().Remove(type);
    Mark(std::string(kRecord) + type);
    return true;
}

// Older servers wrote one object in place of a journal. Returns what a journal would hold.
Journal::Texts Players::ReadOld() const {
    using Object = HashMap<Text, Value>;
    const auto members = [](const Value& json) {
        const auto object = JsonUtil::ContainerOfJson<Object>(json);
        return object != nullptr ? object : MakeRef<Object>();
    };
    Journal::Texts texts;
    const auto record = [&](std::string_view type, const std::string& text) {
        texts[std::string(kRecord).append(type)] = text;
    };
    const auto kept = members(JsonUtil::FromPlainJson(CUtils::ReadAllText(file_.string())));
    const auto accounts = members(kept->Get("Accounts"));
    for (const auto& [name, account] : *accounts) {
        const Value uuid = members(account)->Get("Uuid");
        texts[std::string(kAccount) + (uuid.Is<Text>() ? uuid.As<Text>() : name).Str()] =
            JsonUtil::TextOfJson(account);
    }
    const auto records = members(kept->Get("Records"));
    for (const auto& [type, value] : *records) record(type.View(), JsonUtil::TextOfJson(value));
    if (const Value* const last = kept->Find("LastDigitID"))
        record(TypeOf<RoleNumbers>().FullName(), R"({"Last":)" + JsonUtil::TextOfJson(*last) + "}");
    return texts;
}

std::string Players::TextOf(const std::string& name) const {
    if (const auto damaged = damaged_.find(name); damaged != damaged_.end()) return damaged->second;
    if (name.starts_with(kPayment)) return JsonUtil::ToOwnJson(Value(payments_.at(name)));
    if (name.starts_with(kRecord)) {
        const Value* const record = ByType().Find(name.substr(kRecord.size()));
        return record != nullptr ? JsonUtil::ToOwnJson(*record) : "";
    }
    if (name.starts_with(kClub)) {
        const auto* const club = Clubs.Find(name.substr(kClub.size()));
        return club != nullptr ? JsonUtil::ToOwnJson(*club) : "";
    }
    const auto account = byUuid_.find(name.substr(kAccount.size()));
    const bool isKept = account != byUuid_.end() && account->second->Roles->Count() > 0;
    return isKept ? JsonUtil::ToOwnJson(Value(account->second)) : "";
}

void Players::Mark(std::string name) const {
    if (journal_ == nullptr) return;
    const auto [place, isNew] = isTouched_.insert(std::move(name));
    if (isNew) touched_.push_back(*place);
    if (OnMarked) OnMarked();
}

void Players::Touch(const Text& uuid) const {
    Mark(std::string(kAccount) + uuid.Str());
}

void Players::TouchClub(const Text& uuid) const {
    Mark(std::string(kClub) + uuid.Str());
}

void Players::MayChange(std::string_view type) {
    Mark(std::string(kRecord).append(type));
}

void Players::TouchAll() const {
    for (const Text& type : ByType().Keys()) Mark(std::string(kRecord) + type.Str());
    for (const Text& uuid : Clubs.Keys()) TouchClub(uuid);
    for (const auto& [uuid, account] : byUuid_) Touch(uuid);
}

void Players::LookAt(const std::string& name) {
    std::string text;
    try {
        text = TextOf(name);
    } catch (const std::exception& error) {
        log_->Error("What has changed in " + name + " cannot be saved, and its former text stays", error);
        // Those who wait for this change must not hear that it is on the disk.
        std::erase_if(waiting_, [&](const auto& waiting) { return waiting.first > looks_; });
        return;
    }
    const auto saved = saved_.find(name);
    if (text.empty()) {
        if (saved == saved_.end()) return;
        saved_.erase(saved);
    } else {
        const std::size_t hash = std::hash<std::string>()(text);
        if (saved != saved_.end() && saved->second == hash) return;
        saved_[name] = hash;
    }
    changes_[name] = std::move(text);
}

bool Players::SaveFor(std::chrono::milliseconds most) {
    const auto begun = std::chrono::steady_clock::now();
    if (journal_ != nullptr && journal_->HasLostTexts()) {
        saved_.clear();
        TouchAll();
        for (const auto& [name, order] : payments_) Mark(name);
    }
    if (!lookingSince_) lookingSince_ = begun;
    while (!touched_.empty()) {
        const std::string name = std::move(touched_.front());
        touched_.pop_front();
        isTouched_.erase(name);
        LookAt(name);
        ++looks_;
        const auto now = std::chrono::steady_clock::now();
        if (now - *lookingSince_ > kLongestLook) break;
        if (now - begun > most && !touched_.empty()) return false;
    }
    lookingSince_.reset();
    std::vector<std::function<void()>> written;
    for (; !waiting_.empty() && waiting_.front().first <= looks_; waiting_.pop_front())
        written.push_back(std::move(waiting_.front().second));
    if (journal_ != nullptr) journal_->Write(std::exchange(changes_, {}), std::move(written));
    return touched_.empty();
}

void Players::WhenSaved(std::function<void()> done) {
    if (journal_ == nullptr) return done();
    waiting_.emplace_back(looks_ + touched_.size(), std::move(done));
}

void Players::Save() {
    if (journal_ == nullptr) return;
    // Checks that the file is still there.
    journal_->Flush();
    TouchAll();
    while (!SaveFor(kLongestLook)) {
    }
    journal_->Flush();
}

// ---- Accounts and roles

Lobby& Players::Lobby() const {
    if (lobby_ == nullptr) throw InvalidOperationException("No server runs with these players.");
    return *lobby_;
}

Account& Players::GetOrAdd(const Text& name) {
    const auto found = accounts_.find(name);
    if (found != accounts_.end()) return *found->second;
    const auto account = MakeRef<Account>();
    account->Name = name;
    account->Uuid = CUtils::NewGuid();
    Add(account);
    newcomers_.push_back(account->Uuid);
    ForgetOldNewcomers();
    return *account;
}

void Players::Add(const Ref<Account>& account) {
    accounts_.emplace(account->Name, account);
    byUuid_.emplace(account->Uuid, account);
}

// Looks at two accounts for each new one, since those in use go to the end of the queue.
void Players::ForgetOldNewcomers() {
    for (int looks = 2; looks > 0 && newcomers_.size() > kMostNewcomers; --looks) {
        const Text uuid = newcomers_.front();
        newcomers_.pop_front();
        const Account* const account = FindByUuid(uuid);
        if (account == nullptr || account->Roles->Count() > 0) continue;
        if (account->Sessions > 0) {
            newcomers_.push_back(uuid);
            continue;
        }
        accounts_.erase(account->Name);
        byUuid_.erase(uuid);
    }
}

Account* Players::FindByUuid(const Text& uuid) {
    const auto found = byUuid_.find(uuid);
    return found == byUuid_.end() ? nullptr : found->second.Get();
}

Player* Players::Find(const Text& roleId) const {
    const auto found = byId_.find(roleId);
    return found == byId_.end() ? nullptr : found->second;
}

bool Players::IsName(const Text& roleName) {
    return Words::IsName(roleName) && LengthUtf16(roleName) <= Kavra::Data::Info::RoleName::MAX_LENGTH;
}

bool Players::IsNameTaken(const Text& roleName) const {
    return std::ranges::any_of(
        players_, [&](const auto& player) { return Words::AreSameName(player->Role->name, roleName); });
}

std::vector<Player*> Players::All() const {
    std::vector<Player*> all;
    std::ranges::transform(players_, std::back_inserter(all),
                           [](const auto& player) { return player.get(); });
    return all;
}

void Players::Add(const Ref<KeptRole>& role) {
    players_.push_back(std::make_unique<Player>(*this, role));
    byId_.emplace(role->Info->uuid, players_.back().get());
}

Player& Players::AddRole(Account& account, const Text& name, std::int32_t templateID) {
    std::int32_t& lastNumber = Get<RoleNumbers>().Last;
    if (lastNumber == kLastDigitIDBeforeBots) lastNumber = kLastDigitIDOfBots;
    auto kept = MakeRef<KeptRole>();
    auto role = kept->Info = MakeRef<QuenRoleInfo>();
    role->uuid = CUtils::NewGuid();
    role->digitID = std::to_string(++lastNumber);
    role->name = name;
    role->account_uuid = account.Uuid;
    role->role_template_id = templateID;
    if (!account.Language.IsNull()) role->local_code = account.Language;
    role->Level = 1;
    role->isNew = true;
    if (lobby_ != nullptr) role->create_time = lobby_->Clock.Now();
    account.Roles->Add(kept);
    Add(kept);
    Touch(account.Uuid);
    return *players_.back();
}

void Players::DeleteRole(Account& account, const Text& roleId) {
    for (const Ref<KeptRole>& role : account.Roles->ToArray())
        if (role->Info->uuid == roleId) account.Roles->Remove(role);
    byId_.erase(roleId);
    std::erase_if(players_, [&](const auto& player) { return player->Id() == roleId; });
    if (account.Roles->Count() == 0) newcomers_.push_back(account.Uuid);
    ForgetOldNewcomers();
    Touch(account.Uuid);
}

Ref<OrderDetail> Players::FindPayment(const Text& number) const {
    const auto found = payments_.find(NameOfPayment(number));
    return found == payments_.end() ? nullptr : found->second;
}

void Players::KeepPayment(const Text& number, const Ref<OrderDetail>& order) {
    const std::string name = NameOfPayment(number);
    payments_[name] = order;
    Mark(name);
}

std::string Players::NewToken() {
    std::array<std::uint8_t, 16> bytes;
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1)
        throw InvalidOperationException("The machine gives no random numbers.");
    return CUtils::BinToHex(bytes);
}

}  // namespace Gate::Server
