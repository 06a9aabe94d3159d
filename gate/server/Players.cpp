#include "gate/server/Players.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>
#include <iterator>
#include <openssl/rand.h>
#include <openssl/sha.h>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

// Bots have the ids from 100001 on.
constexpr std::int32_t kLastDigitIDBeforeBots = 100'000;
constexpr std::int32_t kLastDigitIDOfBots = 1'000'000;

std::string Digest(const Text& salt, const Text& token) {
    const std::string salted = std::string(salt) + std::string(token);
    std::array<std::uint8_t, SHA256_DIGEST_LENGTH> digest;
    SHA256(BytesOf(salted).data(), salted.size(), digest.data());
    return CUtils::BinToHex(digest);
}

std::filesystem::path FreeNameBeside(const std::filesystem::path& file) {
    for (int number = 1;; ++number) {
        std::filesystem::path name = file;
        name += ".broken" + std::to_string(number);
        if (!std::filesystem::exists(name)) return name;
    }
}

}  // namespace

bool Account::Knows(const Text& token) {
    if (TokenDigest.IsNullOrEmpty()) {
        Salt = Players::NewToken();
        TokenDigest = Digest(Salt, token);
    }
    return TokenDigest == Digest(Salt, token);
}

Players::Players(Ref<KeptPlayers> kept)
    : log_(Log::LoggerFactory::GetLogger("Players")), kept_(std::move(kept)) {}

Players::Players(std::filesystem::path file)
    : file_(std::move(file)), log_(Log::LoggerFactory::GetLogger("Players")), kept_(MakeRef<KeptPlayers>()) {
    if (!std::filesystem::exists(file_)) return;
    try {
        std::ifstream input(file_, std::ios::binary);
        input.exceptions(std::ios::badbit);
        saved_.assign(std::istreambuf_iterator<char>(input), {});
        kept_ = JsonUtil::FromOwnJson(JsonUtil::FromPlainJson(saved_), TypeOf<KeptPlayers>())
                    .As<Ref<KeptPlayers>>();
        for (const auto& [name, account] : *kept_->Accounts)
            for (const Ref<KeptRole>& role : *account->Roles) Add(role);
    } catch (const std::exception& error) {
        const std::filesystem::path aside = FreeNameBeside(file_);
        std::filesystem::rename(file_, aside);
        log_->Error("The players cannot be read; their file is now " + aside.string(), error);
        kept_ = MakeRef<KeptPlayers>();
        saved_.clear();
        byId_.clear();
        players_.clear();
    }
}

void Players::Save() {
    if (file_.empty()) return;
    try {
        std::string text = JsonUtil::ToOwnJson(kept_);
        if (text == saved_) return;
        IO::ReplaceFile(file_, BytesOf(text));
        saved_ = std::move(text);
    } catch (const std::exception& error) {
        log_->Error("The players could not be saved", error);
    }
}

Lobby& Players::Lobby() const {
    if (lobby_ == nullptr) throw InvalidOperationException("No server runs with these players.");
    return *lobby_;
}

Account& Players::GetOrAdd(const Text& name) {
    Ref<Account> account;
    kept_->Accounts->TryGetOrCreate(name, account, [](const Text& name) {
        auto account = MakeRef<Account>();
        account->Name = name;
        account->Uuid = CUtils::NewGuid();
        return account;
    });
    return *account;
}

Account* Players::FindByUuid(const Text& uuid) {
    for (const auto& [name, account] : *kept_->Accounts)
        if (account->Uuid == uuid) return account.Get();
    return nullptr;
}

Player* Players::Find(const Text& roleId) const {
    const auto found = byId_.find(roleId);
    return found == byId_.end() ? nullptr : found->second;
}

bool Players::IsName(const Text& roleName) {
    return roleName.View().find_first_not_of(" \t\r\n") != std::string_view::npos &&
           LengthUtf16(roleName) <= Kavra::Data::Info::RoleName::MAX_LENGTH;
}

bool Players::IsNameTaken(const Text& roleName) const {
    return std::ranges::any_of(players_, [&](const auto& player) { return player->Role->name == roleName; });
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
    if (kept_->LastDigitID == kLastDigitIDBeforeBots) kept_->LastDigitID = kLastDigitIDOfBots;
    auto kept = MakeRef<KeptRole>();
    auto role = kept->Info = MakeRef<QuenRoleInfo>();
    role->uuid = CUtils::NewGuid();
    role->digitID = std::to_string(++kept_->LastDigitID);
    role->name = name;
    role->account_uuid = account.Uuid;
    role->role_template_id = templateID;
    role->Level = 1;
    role->isNew = true;
    account.Roles->Add(kept);
    Add(kept);
    return *players_.back();
}

void Players::DeleteRole(Account& account, const Text& roleId) {
    for (const Ref<KeptRole>& role : account.Roles->ToArray())
        if (role->Info->uuid == roleId) account.Roles->Remove(role);
    byId_.erase(roleId);
    std::erase_if(players_, [&](const auto& player) { return player->Id() == roleId; });
}

std::string Players::NewToken() {
    std::array<std::uint8_t, 16> bytes;
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1)
        throw InvalidOperationException("The machine gives no random numbers.");
    return CUtils::BinToHex(bytes);
}

}  // namespace Gate::Server
