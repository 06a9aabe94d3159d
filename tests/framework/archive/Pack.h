#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Varnis::MPQ {

struct File {
    std::string Key;
    std::string Content;
    std::int64_t Date = 1;
};

template <class T>
std::string Bytes(T number) {
    return {reinterpret_cast<const char*>(&number), sizeof(number)};
}
inline std::string Bytes(const std::string& text) {
    return Bytes(static_cast<std::uint16_t>(text.size())) + text;
}

// An archive with these files.
inline std::string Pack(const std::vector<File>& files) {
    std::string table = "QXFS" + Bytes(0x01000002) + Bytes(std::int64_t{7}) + "QXET" +
                        Bytes(static_cast<std::int32_t>(files.size()));
    std::string data;
    for (const File& file : files) {
        table += Bytes(std::int64_t{1}) + Bytes(2) + Bytes(file.Key) + Bytes(3) + Bytes(std::string("more")) +
                 Bytes(static_cast<std::int64_t>(data.size())) +
                 Bytes(static_cast<std::int32_t>(file.Content.size())) + Bytes(file.Date) +
                 Bytes(std::string());
        data += file.Content;
    }
    return table + "QXTK" + data;
}

}  // namespace Varnis::MPQ
