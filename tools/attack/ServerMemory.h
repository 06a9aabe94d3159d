#pragma once

#include <cstdint>

// How many bytes of memory the process has that listens at a port of this machine. 0 when nobody does, or
// when he belongs to somebody else.
std::int64_t MemoryOfServer(std::uint16_t port);
