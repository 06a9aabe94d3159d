#include "app/startup/PlayerFolder.h"

#include <cerrno>
#include <cstdlib>
#include <grp.h>
#include <optional>
#include <pwd.h>
#include <string>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/SecretsKey.h"
#include "platform/engine/WholeFile.h"

namespace Quen {

namespace fs = std::filesystem;

using Varnis::IO::FileInUseException;
using Varnis::IO::FileMode;
using Varnis::IO::FileStream;

namespace {

// In bytes. With less room, not even a new account can be stored.
constexpr std::size_t kLeastRoom = 64 << 10;

fs::path Variable(const char* name) {
    const char* const value = std::getenv(name);
    return value != nullptr ? value : "";
}

fs::path Home() {
    const fs::path home = Variable("HOME");
    if (home.is_absolute()) return home;
    const passwd* const user = getpwuid(geteuid());
    return user != nullptr ? user->pw_dir : "/";
}

// Empty when the variable is not set. A relative path is ignored.
std::optional<fs::path> DataHome() {
    const fs::path data = Variable("XDG_DATA_HOME");
    return data.is_absolute() ? std::optional(data) : std::nullopt;
}

void RequireRoom(const fs::path& folder) {
    const fs::path probe = folder / "probe";
    std::error_code ignored;
    try {
        Engine::WriteWholeFile(probe, std::string(kLeastRoom, ' '));
    } catch (const std::system_error&) {
        fs::remove(probe.string() + ".new", ignored);
        throw;
    }
    fs::remove(probe, ignored);
}

void RequireAccess(const fs::path& place) {
    if (access(place.c_str(), R_OK | W_OK) != 0) throw PlayerFolder::ClosedException(place, errno);
}

// Copies all files but the archives of the game, which the next update brings. The copy is put in place as a
// whole.
void Copy(const fs::path& from, const fs::path& to) {
    const fs::path arriving = to.string() + ".new";
    fs::remove_all(arriving);
    fs::create_directories(arriving);
    for (auto entry = fs::recursive_directory_iterator(from); entry != fs::recursive_directory_iterator();
         ++entry) {
        if (entry->path().filename() == "mpq") entry.disable_recursion_pending();
        if (!entry->is_regular_file()) continue;
        const auto content = Varnis::IO::ReadAllBytes(entry->path());
        Engine::WriteWholeFile(arriving / fs::relative(entry->path(), from), Varnis::AsText(content));
    }
    fs::remove_all(to);
    Engine::PutInPlace(arriving, to);
}

}  // namespace

PlayerFolder::ClosedException::ClosedException(const fs::path& place, int error)
    : std::runtime_error(place.string() + ": " + std::generic_category().message(error)),
      Place(place),
      IsDiskFull(error == ENOSPC || error == EDQUOT) {}

fs::path PlayerFolder::Find() {
    return DataHome().value_or(Home() / ".local/share") / "party";
}

void PlayerFolder::ActAsItsOwner() {
    if (geteuid() != 0) return;
    fs::path home = DataHome().value_or(Home());
    while (!fs::exists(home)) home = home.parent_path();
    struct stat facts {};
    if (stat(home.c_str(), &facts) != 0 || facts.st_uid == 0) return;
    const passwd* const owner = getpwuid(facts.st_uid);
    const bool isHe =
        (owner != nullptr ? initgroups(owner->pw_name, facts.st_gid) : setgroups(0, nullptr)) == 0 &&
        setgid(facts.st_gid) == 0 && setuid(facts.st_uid) == 0;
    if (!isHe)
        throw std::system_error(errno, std::generic_category(),
                                "root cannot play as who owns " + home.string());
}

PlayerFolder::PlayerFolder(fs::path folder) : folder_(std::move(folder)) {
    try {
        fs::create_directories(folder_);
        RequireRoom(folder_);
        fs::permissions(folder_, fs::perms::owner_all);
        for (const fs::path& part : {Phone(), Lobby()}) {
            if (!fs::exists(part)) continue;
            RequireAccess(part);
            for (const auto& entry : fs::recursive_directory_iterator(part)) RequireAccess(entry.path());
        }
    } catch (const std::system_error& error) {
        throw ClosedException(folder_, error.code().value());
    }
}

void PlayerFolder::TakeOver(const fs::path& former) const {
    const fs::path phone = former / "phone", lobby = former / "lobby";
    if (fs::exists(Phone()) || !Engine::IsKeyOf({phone / "secrets", folder_ / "secrets.key"})) return;
    std::optional<FileStream> log;
    try {
        log.emplace(former / "log.txt", FileMode::Write);
    } catch (const FileInUseException&) {  // a game is running there
        throw;
    } catch (const Varnis::IOException&) {  // another user's log, which stays where it is
    }
    try {
        // The account is copied last: if anything interrupts this before, the next start begins anew.
        if (fs::exists(lobby)) Copy(lobby, Lobby());
        Copy(phone, Phone());
    } catch (const std::system_error& error) {
        throw ClosedException(folder_, error.code().value());
    }
    std::error_code stays;
    fs::remove_all(former, stays);
}

}  // namespace Quen
