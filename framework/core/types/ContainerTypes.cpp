#include "framework/core/types/ContainerTypes.h"

#include <mutex>
#include <utility>

namespace Varnis::ContainerTypes {

namespace {

struct Notes {
    std::mutex lock;
    std::vector<TypeFunction> types;
};

Notes& SharedNotes() {
    static auto& notes = *new Notes();
    return notes;
}

std::string_view DefinitionOf(TypeKind kind) {
    switch (kind) {
        case TypeKind::List:
            return "Varnis.ArrayList`1";
        case TypeKind::Map:
            return "Varnis.HashMap`2";
        default:
            return {};
    }
}

}  // namespace

std::string NameOf(TypeKind kind, std::span<const TypeInfo* const> arguments, std::int32_t rank) {
    if (kind == TypeKind::Array)
        return arguments[0]->FullName() + '[' + std::string(static_cast<std::size_t>(rank - 1), ',') + ']';
    std::string name(DefinitionOf(kind));
    for (char separator = '['; const TypeInfo* argument : arguments) {
        name += separator;
        name += '[' + argument->FullName() + ']';
        separator = ',';
    }
    return name + ']';
}

const TypeInfo& Describe(TypeKind kind, std::vector<const TypeInfo*> arguments, std::int32_t rank,
                         const ContainerAccess& access) {
    const std::string name = NameOf(kind, arguments, rank);
    return *new TypeInfo({.Kind = kind,
                          .FullName = name,
                          .Definition = DefinitionOf(kind),
                          .Rank = rank,
                          .Container = &access},
                         std::move(arguments));
}

const TypeInfo& Describe(TypeKind kind, std::span<const TypeFunction> arguments, std::int32_t rank,
                         const ContainerAccess& access) {
    std::vector<const TypeInfo*> types;
    for (const TypeFunction argument : arguments) types.push_back(&argument());
    return Describe(kind, std::move(types), rank, access);
}

bool Note(TypeFunction type) {
    const std::lock_guard guard(SharedNotes().lock);
    SharedNotes().types.push_back(type);
    return true;
}

std::vector<TypeFunction> TakeNoted() {
    const std::lock_guard guard(SharedNotes().lock);
    return std::exchange(SharedNotes().types, {});
}

}  // namespace Varnis::ContainerTypes
