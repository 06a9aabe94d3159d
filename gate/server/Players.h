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
#include "gate/server/Journal.h"
#include "gate/server/Player.h"

namespace Gate::Server {

// Everything that outlives a connection, and a restart of the server that is given the same object or the
// same file. Only the server's thread touches it. As Records, it has what a service keeps for all players
// together.
class Players : public Records {
public:
    Players();
    // With those of the file, and from now on kept there. Once the types of the protocol are registered. One
    // that cannot be read is set aside under another name, which the log tells.
    explicit Players(std::filesystem::path file);
    ~Players() override;

    // An account comes into being with its first login, and is kept as soon as it has a role. Of those
    // without one, the newest are remembered, so that any number of logins takes no more memory.
    Account& GetOrAdd(const Text& name);
    Account* FindByUuid(const Text& uuid);

    // By the uuid of the role; null when there is none.
    Player* Find(const Text& roleId) const;
    // No longer than RoleName says, and one that others can see.
    static bool IsName(const Text& roleName);
    bool IsNameTaken(const Text& roleName) const;
    // In the order in which they began.
    std::vector<Player*> All() const;
    // For a role that begins now.
    Player& AddRole(Account& account, const Text& name, std::int32_t templateID);
    void DeleteRole(Account& account, const Text& roleId);

    // The account may have changed, or about to.
    void Touch(const Text& uuid) const;
    // So may all that belongs to nobody.
    void Touch() const override;
    // Looks for what has changed in those who were touched, for so long at most, and is to be called again
    // until it is true. What goes together is saved together.
    bool SaveFor(std::chrono::milliseconds most);
    // `done` is called, on any thread, once all that was touched until now is on the disk. When a Save comes
    // first, it is called by then, or never.
    void WhenSaved(std::function<void()> done);
    // All at once, and waits until it is in the file. What fails there is logged, and tried again.
    void Save();

    // Who is being answered, or null. What others hear meanwhile is his doing.
    PlayerSession* Asking = nullptr;

    // While a server runs; InvalidOperationException otherwise.
    Server::Lobby& Lobby() const;

    // Roles that may not play for now, by their uuid.
    std::map<Text, Varnis::DateTime> SuspendedUntil;

    // Nobody can guess it.
    static std::string NewToken();

private:
    friend class Lobby;

    void Read();
    void ReadOld();
    void Add(const Ref<Account>& account);
    void Add(const Ref<KeptRole>& role);
    void ForgetOldNewcomers();
    std::string TextOf(const std::string& name) const;
    void Mark(std::string name) const;
    void TouchAll() const;
    void LookAt(const std::string& name);

    const Ref<Varnis::Log::Logger> log_;
    std::map<Text, Ref<Account>> accounts_;
    std::map<Text, Ref<Account>> byUuid_;
    std::deque<Text> newcomers_;  // accounts that may have no role, by their uuid
    std::vector<std::unique_ptr<Player>> players_;
    std::map<Text, Player*> byId_;
    Server::Lobby* lobby_ = nullptr;

    // ---- The file, which there may be none of; by the names of the journal

    std::filesystem::path file_;
    std::unique_ptr<Journal> journal_;
    std::unordered_map<std::string, std::size_t> saved_;  // hashes of the texts
    Journal::Texts changes_;
    std::optional<std::chrono::steady_clock::time_point> lookingSince_;
    std::size_t looks_ = 0;
    std::deque<std::pair<std::size_t, std::function<void()>>> waiting_;  // behind so many looks
    mutable std::deque<std::string> touched_;
    mutable std::set<std::string, std::less<>> isTouched_;
};

}  // namespace Gate::Server
