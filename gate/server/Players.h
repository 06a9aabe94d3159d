#pragma once

#include <chrono>
#include <cstddef>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/core/log/Logger.h"
#include "gate/server/ClubBook.schema.h"
#include "gate/server/Journal.h"
#include "gate/server/Player.h"
#include "protocol/messages/shop/Payments.schema.h"

namespace Gate::Server {

// All accounts and roles, with everything that services keep of them. A server that gets the same object or
// the same file as a former one goes on with them. Only the server's thread may use it. As Records, it has
// what a service keeps for all players together.
class Players : public Records {
public:
    Players();
    // Reads the players of a file, and saves them there from now on. The types of the protocol must be
    // registered before. A file that cannot be read is renamed, and the log tells its new name. Where a
    // single value of an account does not fit, others still see its roles, but without their records; see
    // Account.
    explicit Players(std::filesystem::path file);
    ~Players() override;

    // The new name of a file that could not be read; empty when it was read.
    const std::filesystem::path& BrokenFile() const { return broken_; }

    // Makes the account when it is new. It is saved as soon as it has a role. Of accounts without one, only
    // the newest are remembered, so that any number of logins takes no more memory.
    Account& GetOrAdd(const Text& name);
    Account* FindByUuid(const Text& uuid);

    // By the uuid of the role; null for an unknown one.
    Player* Find(const Text& roleId) const;
    // True for a name that can be seen, and is no longer than RoleName::MAX_LENGTH.
    static bool IsName(const Text& roleName);
    bool IsNameTaken(const Text& roleName) const;
    // In the order in which the roles were created.
    std::vector<Player*> All() const;
    // Creates a role.
    Player& AddRole(Account& account, const Text& name, std::int32_t templateID);
    void DeleteRole(Account& account, const Text& roleId);

    // Marks an account that may have changed, or is about to, so that it is saved.
    void Touch(const Text& uuid) const;
    // The same for a club, also for one that is new or closed.
    void TouchClub(const Text& uuid) const;
    // Called whenever something is marked, so that a running server saves it soon.
    std::function<void()> OnMarked;
    // Looks for changes in everything that was marked, for this long at most. False when something is left;
    // call it again until it is true. Changes are written together at the end, so that what belongs together
    // is saved together. When that takes longer than a second, those found so far are written.
    bool SaveFor(std::chrono::milliseconds most);
    // Calls `done`, on any thread, once everything that was marked until now is on the disk. When Save could
    // not write it, `done` is never called.
    void WhenSaved(std::function<void()> done);
    // Saves everything at once, and waits until it is in the file. Errors are logged, and writing is tried
    // again later.
    void Save();

    // The player whose request is being answered, or null. He pays for what others are sent meanwhile.
    PlayerSession* Asking = nullptr;

    // InvalidOperationException while no server runs.
    Server::Lobby& Lobby() const;

    // The order that a payment was for, by the publisher's number for the payment; null for a new one. This
    // way no payment counts twice. All are kept for ever, so each is written alone.
    Ref<Kavra::Data::Proto::OrderDetail> FindPayment(const Text& number) const;
    void KeepPayment(const Text& number, const Ref<Kavra::Data::Proto::OrderDetail>& order);

    // The clubs by their uuid. Each is written alone, so whoever changes one touches it.
    Varnis::HashMap<Text, Ref<KeptClub>> Clubs;

    // Roles that may not play for now, by their uuid.
    std::map<Text, Varnis::DateTime> SuspendedUntil;

    // A random text that nobody can guess.
    static std::string NewToken();

private:
    friend class Lobby;

    void Read();
    Journal::Texts ReadOld() const;
    Ref<Account> ReadAccount(const std::string& name, const std::string& text);
    Varnis::Value ReadRecord(const std::string& name, const std::string& type, const std::string& text);
    void Add(std::vector<Ref<KeptClub>> clubs);
    bool TakeOldPayments();
    void Add(const Ref<Account>& account);
    void Add(const Ref<KeptRole>& role);
    void ForgetOldNewcomers();
    std::string TextOf(const std::string& name) const;
    void MayChange(std::string_view type) override;
    void Mark(std::string name) const;
    void TouchAll() const;
    void LookAt(const std::string& name);

    const Ref<Varnis::Log::Logger> log_;
    std::map<Text, Ref<Account>> accounts_;
    std::map<Text, Ref<Account>> byUuid_;
    std::deque<Text> newcomers_;  // accounts that may have no role, by their uuid
    std::vector<std::unique_ptr<Player>> players_;
    std::map<Text, Player*> byId_;
    std::unordered_map<std::string, Ref<Kavra::Data::Proto::OrderDetail>>
        payments_;  // by name in the journal
    Server::Lobby* lobby_ = nullptr;

    // ---- The file, if there is one; its parts by their names in the journal

    std::filesystem::path file_;
    std::filesystem::path broken_;
    std::filesystem::path aside_;  // a copy of the file, with what did not fit
    std::unique_ptr<Journal> journal_;
    std::unordered_map<std::string, std::size_t> saved_;  // hashes of the texts
    std::map<std::string, std::string> damaged_;          // texts of accounts that stay as they are
    Journal::Texts changes_;
    std::optional<std::chrono::steady_clock::time_point> lookingSince_;
    std::size_t looks_ = 0;
    std::deque<std::pair<std::size_t, std::function<void()>>> waiting_;  // each is due after so many looks
    mutable std::deque<std::string> touched_;
    mutable std::set<std::string, std::less<>> isTouched_;
};

}  // namespace Gate::Server
