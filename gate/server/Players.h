#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"
#include "gate/server/Player.h"

namespace Gate::Server {

// Everything that outlives a connection, and a restart of the server that is given the same object or the
// same file. Only the server's thread touches it.
class Players {
public:
    Players() : Players(Varnis::MakeRef<KeptPlayers>()) {}
    // With those of the file, and from now on kept there. Once the types of the protocol are registered. One
    // that cannot be read is set aside under another name, which the log tells.
    explicit Players(std::filesystem::path file);
    Players(const Players&) = delete;
    Players& operator=(const Players&) = delete;

    // An account comes into being with its first login.
    Account& GetOrAdd(const Text& name);
    Account* FindByUuid(const Text& uuid);

    // By the uuid of the role; null when there is none.
    Player* Find(const Text& roleId) const;
    // No longer than RoleName says, and not only blanks.
    static bool IsName(const Text& roleName);
    bool IsNameTaken(const Text& roleName) const;
    // In the order in which they began.
    std::vector<Player*> All() const;
    // For a role that begins now.
    Player& AddRole(Account& account, const Text& name, std::int32_t templateID);
    void DeleteRole(Account& account, const Text& roleId);

    // What a service keeps for all of them together, see Records.
    template <class T>
    T& Get() const {
        return Records(kept_->Records).Get<T>();
    }

    // Replaces the file when something has changed. What fails there is logged.
    void Save();

    // While a server runs; InvalidOperationException otherwise.
    Server::Lobby& Lobby() const;

    // Roles that may not play for now, by their uuid.
    std::map<Text, Varnis::DateTime> SuspendedUntil;

    // Nobody can guess it.
    static std::string NewToken();

private:
    friend class Lobby;

    explicit Players(Ref<KeptPlayers> kept);
    void Add(const Ref<KeptRole>& role);

    const std::filesystem::path file_;
    const Ref<Varnis::Log::Logger> log_;
    Ref<KeptPlayers> kept_;
    std::string saved_;  // as it stands in the file
    std::vector<std::unique_ptr<Player>> players_;
    std::map<Text, Player*> byId_;
    Server::Lobby* lobby_ = nullptr;
};

}  // namespace Gate::Server
