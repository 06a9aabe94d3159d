/*
 * Makes the descriptions of containers and keeps the program's list of noted type functions. Note
 * appends to that list and TakeNoted empties it, both under one mutex, so a noted function is
 * handed out once.
 */
#include "framework/core/types/ContainerTypes.h"

#include <mutex>
#include <utility>

namespace Varnis::ContainerTypes {

namespace {

struct Notes {
    std::mutex lock;
    std::vector<TypeFunction> types;
};

// Made on first use, because Note is called while static variables are initialized, when an
// ordinary global of this file might not exist yet.
Notes& SharedNotes() {
    static auto& notes = *new Notes();
    return notes;
}

}  // namespace

// The description keeps the address of the table and is never freed, so the table must live as
// long as the program.
const TypeInfo& Describe(TypeKind kind, std::span<const TypeFunction> arguments, std::int32_t rank,
                         const ContainerAccess& access) {
    return *new TypeInfo({.Kind = kind,
                          .Arguments = arguments,
                          .Definition = DefinitionOf(kind),
                          .Rank = rank,
                          .Container = &access});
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
