#include "framework/core/types/TypeRegistry.h"

#include <map>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/BoxedContainers.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"

namespace Varnis::TypeRegistry {

namespace {

// The parts of a name such as "int[,]" or "Varnis.HashMap`2[[string],[int]]".
struct ContainerName {
    TypeKind kind = TypeKind::Array;
    std::vector<std::string_view> arguments;
    std::int32_t rank = 0;
};

// No array of the house has more dimensions.
constexpr std::size_t HighestRank = 4;

// No arguments when it is the name of no container.
ContainerName Split(std::string_view name) {
    const std::size_t dimensions = name.find_last_not_of(',', name.size() - 2);
    if (dimensions != std::string_view::npos && name[dimensions] == '[') {
        const std::size_t rank = name.size() - 1 - dimensions;
        if (dimensions == 0 || rank > HighestRank) return {};
        return {TypeKind::Array, {name.substr(0, dimensions)}, static_cast<std::int32_t>(rank)};
    }
    for (const TypeKind kind : {TypeKind::List, TypeKind::Map}) {
        const std::string opening = std::string(ContainerTypes::DefinitionOf(kind)) + "[[";
        if (!name.starts_with(opening) || !name.ends_with("]]")) continue;
        name = name.substr(opening.size(), name.size() - opening.size() - 2);
        if (kind == TypeKind::List) return {kind, {name}};
        // No key type has brackets in its name.
        const std::size_t split = name.find("],[");
        if (split == std::string_view::npos) return {};
        return {kind, {name.substr(0, split), name.substr(split + 3)}};
    }
    return {};
}

bool CanBeKey(const TypeInfo& type) {
    return type.Kind() == TypeKind::Text || (type.Kind() >= TypeKind::U8 && type.Kind() <= TypeKind::S64);
}

class Registry {
public:
    static Registry& Shared() {
        static auto& registry = *new Registry();
        return registry;
    }

    void Add(const TypeInfo& type) {
        const std::unique_lock guard(lock_);
        if (AddName(type)) inOrder_.push_back(&type);
    }

    const TypeInfo* Find(std::string_view name) {
        if (const TypeInfo* known = FindNamed(name)) return known;
        return name.ends_with(']') ? FindContainer(name) : nullptr;
    }

    std::vector<const TypeInfo*> All() {
        const std::shared_lock guard(lock_);
        return inOrder_;
    }

private:
    using Names = std::map<std::string_view, const TypeInfo*>;

    Registry() {
        for (const TypeFunction builtIn :
             Types<Value, bool, std::uint8_t, std::int8_t, std::uint16_t, std::int16_t, std::uint32_t,
                   std::int32_t, std::uint64_t, std::int64_t, float, double, char16_t, Decimal, std::string,
                   DateTime, TimeSpan, BigInteger>)
            Add(builtIn());
    }

    // False when it is there already.
    bool AddName(const TypeInfo& type) {
        const auto [entry, isNew] = names_.emplace(type.FullName(), &type);
        if (entry->second != &type)
            throw DuplicateKeyException("Two types are named " + type.FullName() + ".");
        return isNew;
    }

    const TypeInfo* FindNamed(std::string_view name) {
        const std::shared_lock guard(lock_);
        const auto found = names_.find(name);
        return found != names_.end() ? found->second : nullptr;
    }

    const TypeInfo* FindContainer(std::string_view name) {
        {
            const std::unique_lock guard(lock_);
            for (const TypeFunction noted : ContainerTypes::TakeNoted()) AddName(noted());
        }
        if (const TypeInfo* known = FindNamed(name)) return known;

        // Its parts are types that the program knows, so names from outside cannot make this grow for ever.
        const ContainerName parts = Split(name);
        std::vector<const TypeInfo*> arguments;
        for (const std::string_view part : parts.arguments) {
            arguments.push_back(FindNamed(part));
            if (arguments.back() == nullptr) return nullptr;
        }
        if (arguments.empty() || (parts.kind == TypeKind::Map && !CanBeKey(*arguments[0]))) return nullptr;
        const std::unique_lock guard(lock_);
        const auto found = boxed_.find(name);
        if (found != boxed_.end()) return found->second;
        const TypeInfo& type = ContainerTypes::DescribeBoxed(parts.kind, std::move(arguments), parts.rank);
        boxed_.emplace(type.FullName(), &type);
        return &type;
    }

    std::shared_mutex lock_;
    std::vector<const TypeInfo*> inOrder_;
    Names names_;
    // Containers that no C++ code names.
    Names boxed_;
};

}  // namespace

void Add(const TypeInfo& type) {
    Registry::Shared().Add(type);
}

const TypeInfo* Find(std::string_view fullName) {
    return Registry::Shared().Find(fullName);
}

std::vector<const TypeInfo*> All() {
    return Registry::Shared().All();
}

std::vector<const TypeInfo*> SubTypes(const TypeInfo& base, bool abstractToo) {
    std::vector<const TypeInfo*> types = All();
    std::erase_if(types, [&](const TypeInfo* type) {
        return type->Kind() != TypeKind::Class || (type->IsAbstract() && !abstractToo) ||
               !base.IsAssignableFrom(*type);
    });
    return types;
}

}  // namespace Varnis::TypeRegistry
