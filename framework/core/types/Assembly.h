#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// One library of the program, with the types that it describes and the files that are built into it, both in
// a fixed order. Made once and never destroyed:
//
//     const Assembly& LobbyAssembly() {
//         static const auto& assembly =
//             *new Assembly("protocol/lobby", {RoomTypes(), ChatTypes(), Types<LobbyCodec>});
//         return assembly;
//     }
class Assembly {
public:
    struct File {
        std::string_view Name;
        std::span<const std::uint8_t> Content;
    };

    // The functions that schemas give, such as RoomTypes, list the types of one schema.
    Assembly(std::string fullName, std::initializer_list<std::span<const TypeFunction>> types,
             std::span<const File> files = {})
        : fullName_(std::move(fullName)), files_(files) {
        for (const std::span<const TypeFunction> part : types)
            for (const TypeFunction type : part) types_.push_back(&type());
    }
    Assembly(const Assembly&) = delete;
    Assembly& operator=(const Assembly&) = delete;

    const std::string& FullName() const noexcept { return fullName_; }
    const std::vector<const TypeInfo*>& Types() const noexcept { return types_; }
    std::span<const File> Files() const noexcept { return files_; }

private:
    std::string fullName_;
    std::vector<const TypeInfo*> types_;
    std::span<const File> files_;
};

}  // namespace Varnis
