#pragma once

#include <utility>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/io/messages/Persistence.schema.h"

// Marks for records that an object store keeps.
namespace Varnis::ORM {

// Marks the class of a record.
class PersistTypeAttribute : public AttributeOf<PersistTypeAttribute> {
public:
    explicit PersistTypeAttribute(Text flag = nullptr) : Flag(std::move(flag)) {}

    const Text Flag;
};

// Marks a field or property that is stored.
class PersistFieldAttribute : public AttributeOf<PersistFieldAttribute> {
public:
    explicit PersistFieldAttribute(PersistStrategy strategy = PersistStrategy::CacheInMemory,
                                   Text flag = nullptr)
        : Strategy(strategy), Flag(std::move(flag)) {}

    // True if the member is stored in exactly this way.
    static bool IsPersistenceStrategy(const MemberInfo& member, PersistStrategy strategy);
    static bool IsCacheInMemory(const MemberInfo& member) {
        return IsPersistenceStrategy(member, PersistStrategy::CacheInMemory);
    }
    static bool IsLoadImmediately(const MemberInfo& member) {
        return IsPersistenceStrategy(member, PersistStrategy::LoadImmediately);
    }
    static bool IsSaveImmediately(const MemberInfo& member) {
        return IsPersistenceStrategy(member, PersistStrategy::SaveImmediately);
    }
    static bool IsSaveLoadImmediately(const MemberInfo& member) {
        return IsPersistenceStrategy(member, PersistStrategy::SaveLoadImmediately);
    }
    static bool IsPrimary(const MemberInfo& member) {
        return IsPersistenceStrategy(member, PersistStrategy::Primary);
    }

    const PersistStrategy Strategy;
    const Text Flag;
};

// Marks a class, field or property whose value must not be null.
class PersistNotNullAttribute : public AttributeOf<PersistNotNullAttribute> {};

}  // namespace Varnis::ORM
