#pragma once

#include <cstdint>

namespace Varnis::IO {

// The byte before a value of any type, which tells what follows.
enum class DataType : std::uint8_t {
    NA = 0,  // nothing
    U8 = 1,
    S8 = 2,
    U16 = 3,
    S16 = 4,
    U32 = 5,
    S32 = 6,
    U64 = 7,
    S64 = 8,
    F32 = 9,
    F64 = 10,
    UTF = 11,
    EXT = 12,  // an object that writes itself, with its head
    UC = 13,   // one UTF-16 unit
    ENUM = 14,
    BOOL = 15,
    BIN = 16,
    DATETIME = 17,
    TIMESPAN = 18,
    BIGINT = 19,
    OBJ = 100,  // a record by the names of its fields
    ARRAY = 101,
    LIST = 102,
    MAP = 103,
    SER = 104,  // an object that its codec writes, with its head
    DEC = 210,
};

}  // namespace Varnis::IO
