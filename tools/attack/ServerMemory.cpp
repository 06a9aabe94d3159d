/*
 * Finds how much memory the process behind a listening TCP port occupies, by reading Linux's
 * /proc. The port leads to the inode of its socket, the inode to a process that has the socket
 * open, and that process to its count of resident pages.
 */
#include "tools/attack/ServerMemory.h"

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// "socket:[1234]", the name that the open files of a process have for the socket. Empty if nobody listens.
std::string SocketOf(std::uint16_t port) {
    for (const char* const table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream lines(table);
        std::string line;
        while (std::getline(lines, line)) {
            std::istringstream words(line);
            std::string number, local, remote, state, skipped, socket;
            words >> number >> local >> remote >> state;
            // Five columns lie between the state and the inode: queues, timer, retransmits, user
            // and timeout.
            for (int i = 0; i < 5; ++i) words >> skipped;
            constexpr const char* listens = "0A";
            if (!(words >> socket) || state != listens) continue;
            // Address and port are hexadecimal, so "0100007F:1F90" is port 8080. The heading of
            // the table never gets here, as its state is not "0A".
            if (std::stoi(local.substr(local.find(':') + 1), nullptr, 16) == port)
                return "socket:[" + socket + "]";
        }
    }
    return "";
}

bool HasOpen(const fs::path& process, const std::string& socket) {
    std::error_code isForeign;
    // With an error code, a folder that cannot be read gives an empty loop instead of an
    // exception. Entries of /proc that are no processes drop out in the same way.
    for (const auto& file : fs::directory_iterator(process / "fd", isForeign)) {
        std::error_code isGone;
        if (fs::read_symlink(file, isGone) == socket) return true;
    }
    return false;
}

}  // namespace

std::int64_t MemoryOfServer(std::uint16_t port) {
    const std::string socket = SocketOf(port);
    if (socket.empty()) return 0;
    for (const auto& process : fs::directory_iterator("/proc")) {
        if (!HasOpen(process, socket)) continue;
        std::int64_t all = 0, resident = 0;
        std::ifstream(process.path() / "statm") >> all >> resident;
        return resident * sysconf(_SC_PAGESIZE);
    }
    return 0;
}
