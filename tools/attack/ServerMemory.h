#pragma once

#include <cstdint>

// The memory in bytes of the process that listens at a port of this machine. 0 if there is none, or if it
// belongs to another user.
std::int64_t MemoryOfServer(std::uint16_t port);
