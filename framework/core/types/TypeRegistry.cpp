/*
 * Keeps one process-wide table of the types that assemblies describe and turns type names into
 * them. A lookup tries the whole name first, then splits it and resolves elements and arguments
 * recursively until plain names are left. Arrays, lists and maps are sought by kind, rank and
 * arguments instead, and a boxed description is created when a permitted one is missing. Reads
 * share one lock, while registration and new containers take it exclusively.
 */
#include "framework/core/types/TypeRegistry.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <tuple>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Comparers.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/BoxedContainers.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeName.h"
#include "framework/core/util/TextOrder.h"

namespace Varnis::ReflectionUtil {

namespace {

// The most dimensions of an array, and how deep brackets may be nested in a type's name.
constexpr std::int32_t HighestRank = 4;
// At this depth only an exact name is still found, which bounds the recursion. `int[][]` uses two
// levels: `int[]` at depth 1 and `int` at depth 2.
constexpr int DeepestName = 32;

struct IgnoreCase : EqualityComparer<std::string_view> {
    bool Equals(std::string_view a, std::string_view b) const override {
        return a == b || EqualsIgnoreCase(a, b);
    }
    // Names that Equals accepts must hash alike, so letters are lowered first. Names that differ
    // only in skipped bytes collide, and Equals tells them apart.
    std::size_t Hash(std::string_view name) const override {
        std::size_t hash = 0;
        // Only ASCII letters are hashed, since others may change their length with their case.
        for (const char letter : name)
            if (letter >= 0) hash = hash * 31 + ToLower(static_cast<char32_t>(letter));
        return hash;
    }
};

bool CanBeKey(const TypeInfo& type) {
    return type.Kind() == TypeKind::Text || (type.Kind() >= TypeKind::U8 && type.Kind() <= TypeKind::S64);
}

class Registry {
public:
    static Registry& Shared() {
        // Never deleted, so lookups still work while other static objects are destroyed at exit.
        static auto& registry = *new Registry();
        return registry;
    }

    void Add(const Assembly& assembly) {
        const std::unique_lock guard(lock_);
        if (std::find(assemblies_.begin(), assemblies_.end(), &assembly) != assemblies_.end()) return;
        // A copy, so that a failure leaves everything as it is.
        auto names = names_;
        for (const TypeInfo* type : assembly.Types()) {
            // The same type may be listed twice, but another one of that name may not. Case does
            // not count: `Game.Item` clashes with `game.item`.
            if (!names.TryAdd(type->FullName(), type) && names.Get(type->FullName()) != type)
                throw DuplicateKeyException("Two types are named " + type->FullName() + ".");
        }
        // This step can throw, so it comes before the new table replaces the old one.
        assemblies_.push_back(&assembly);
        names_ = std::move(names);
    }

    std::vector<const Assembly*> Assemblies() {
        const std::shared_lock guard(lock_);
        return assemblies_;
    }

    // `int[,]` splits into the head `int` and rank 2, so `int` is resolved at depth 1 and goes to
    // FindArray. An unknown element or argument makes the whole result null.
    const TypeInfo* Find(std::string_view name, int depth = 0) {
        if (const TypeInfo* known = FindNamed(name)) return known;
        if (depth == DeepestName) return nullptr;
        const TypeName parts = TypeName::Of(name);
        if (parts.Rank > 0) return FindArray(Find(parts.Head, depth + 1), parts.Rank);
        // Drops the module: for `Game.Item, Game.Data` the head is `Game.Item`.
        if (parts.Arguments.empty()) return FindNamed(parts.Head);
        std::vector<const TypeInfo*> arguments;
        for (const std::string_view argument : parts.Arguments)
            arguments.push_back(Find(argument, depth + 1));
        return FindGeneric(parts.Head, arguments);
    }

    // The limit is checked before the cast, so a huge number of commas cannot wrap around. A null
    // element is turned down later by CanBeBoxed.
    const TypeInfo* FindArray(const TypeInfo* element, std::size_t rank) {
        return rank > HighestRank
                   ? nullptr
                   : FindContainer(TypeKind::Array, {element}, static_cast<std::int32_t>(rank));
    }

    const TypeInfo* FindGeneric(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
        for (const TypeKind kind : {TypeKind::List, TypeKind::Map}) {
            if (EqualsIgnoreCase(definition, ContainerTypes::DefinitionOf(kind)))
                return FindContainer(kind, arguments, 0);
        }
        // OfGeneric reads the name of each argument, so a null must be caught first.
        if (std::find(arguments.begin(), arguments.end(), nullptr) != arguments.end()) return nullptr;
        return FindNamed(TypeName::OfGeneric(definition, arguments));
    }

private:
    // Kind, rank and arguments of a list, an array or a map.
    using Container = std::tuple<TypeKind, std::int32_t, std::vector<const TypeInfo*>>;

    Registry() {
        static const auto& builtIn = *new Assembly(
            "framework/core", {Types<Value, bool, std::uint8_t, std::int8_t, std::uint16_t, std::int16_t,
                                     std::uint32_t, std::int32_t, std::uint64_t, std::int64_t, float, double,
                                     char16_t, Decimal, std::string, DateTime, TimeSpan, BigInteger>});
        // Works on the object under construction, because calling Shared here would enter its
        // static initialization again.
        Add(builtIn);
    }

    const TypeInfo* FindNamed(std::string_view name) {
        const std::shared_lock guard(lock_);
        return names_.Get(name);
    }

    // Null when an argument is null, or when there is no such container.
    const TypeInfo* FindContainer(TypeKind kind, const std::vector<const TypeInfo*>& arguments,
                                  std::int32_t rank) {
        const Container container(kind, rank, arguments);
        {
            const std::shared_lock guard(lock_);
            if (const TypeInfo* known = FindKnown(container)) return known;
        }
        // A shared lock cannot be upgraded, so it was released above. Functions called from here
        // on must not look up types in the registry, or they would wait for this lock forever.
        const std::unique_lock guard(lock_);
        for (const TypeFunction noted : ContainerTypes::TakeNoted()) {
            const TypeInfo& type = noted();
            named_.emplace(DescriptionOf(type), &type);
        }
        // Looks again, because another thread or the loop above may have added the container
        // meanwhile. Otherwise it could get a second description.
        if (const TypeInfo* known = FindKnown(container)) return known;
        if (!CanBeBoxed(kind, arguments)) return nullptr;
        return boxed_.emplace(container, &ContainerTypes::DescribeBoxed(kind, arguments, rank)).first->second;
    }

    const TypeInfo* FindKnown(const Container& container) const {
        // Named containers go first: one that was boxed earlier and noted later is found as the
        // named type from then on.
        for (const auto* containers : {&named_, &boxed_}) {
            const auto found = containers->find(container);
            if (found != containers->end()) return found->second;
        }
        return nullptr;
    }

    // A boxed container may only hold types that the program itself names, never another boxed one. That
    // limits their number, whatever names come from outside.
    bool CanBeBoxed(TypeKind kind, const std::vector<const TypeInfo*>& arguments) const {
        const bool isNamed = std::all_of(arguments.begin(), arguments.end(), [&](const TypeInfo* type) {
            return type != nullptr && !boxed_.contains(DescriptionOf(*type));
        });
        // The number of arguments is checked before the key is read, so an empty list is refused
        // without touching its first element.
        return isNamed && arguments.size() == (kind == TypeKind::Map ? 2U : 1U) &&
               (kind != TypeKind::Map || CanBeKey(*arguments[0]));
    }

    // Must build the same tuple as FindContainer, or known types would be missed: `int[,]` gives
    // Array, 2 and `int`.
    static Container DescriptionOf(const TypeInfo& type) {
        return {type.Kind(), type.Rank(), {type.Arguments().begin(), type.Arguments().end()}};
    }

    // Guards all members below. It is not recursive, so a method that locks must not be called
    // while the lock is held.
    std::shared_mutex lock_;
    std::vector<const Assembly*> assemblies_;
    // The keys are views, so the text of a registered name must stay in place as long as the
    // table.
    HashMap<std::string_view, const TypeInfo*> names_{MakeRef<IgnoreCase>()};
    // Lists, arrays and maps that C++ code names, and those that only data names.
    std::map<Container, const TypeInfo*> named_;
    std::map<Container, const TypeInfo*> boxed_;
};

// The classes among the types that a place of type `base` can hold.
std::vector<const TypeInfo*> SubTypes(std::vector<const TypeInfo*> types, const TypeInfo& base,
                                      bool abstractToo, bool sort) {
    // Works on its own copy of the list, and the types that remain keep their order.
    std::erase_if(types, [&](const TypeInfo* type) {
        return type->Kind() != TypeKind::Class || (type->IsAbstract() && !abstractToo) ||
               !base.IsAssignableFrom(*type);
    });
    const TypeComparer byName;
    if (sort) std::sort(types.begin(), types.end(), Before(byName));
    return types;
}

}  // namespace

void RegistAssembly(const Assembly& assembly) {
    Registry::Shared().Add(assembly);
}

std::vector<const Assembly*> CurrentAssembies() {
    return Registry::Shared().Assemblies();
}

std::vector<const TypeInfo*> GetAllTypes() {
    std::vector<const TypeInfo*> types;
    // Iterates over a copy of the assembly list, so the lock is not held here. A type that two
    // assemblies list appears twice.
    for (const Assembly* assembly : CurrentAssembies())
        types.insert(types.end(), assembly->Types().begin(), assembly->Types().end());
    return types;
}

const TypeInfo* GetType(std::string_view name) {
    return Registry::Shared().Find(name);
}

const TypeInfo* GetDataType(std::string_view name) {
    const TypeInfo* const type = GetType(name);
    return type != nullptr && type->IsData() ? type : nullptr;
}

const TypeInfo* GetArrayType(const TypeInfo& element, std::int32_t rank) {
    // Zero has to be stopped here, since FindArray only checks the upper limit.
    return rank > 0 ? Registry::Shared().FindArray(&element, static_cast<std::size_t>(rank)) : nullptr;
}

const TypeInfo* GetGenericType(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
    return Registry::Shared().FindGeneric(definition, arguments);
}

std::vector<const TypeInfo*> GetSubTypes(const TypeInfo& base, bool sort) {
    return SubTypes(GetAllTypes(), base, true, sort);
}

std::vector<const TypeInfo*> GetNoneVirtualSubTypes(const TypeInfo& base, bool sort) {
    return SubTypes(GetAllTypes(), base, false, sort);
}

std::vector<const TypeInfo*> GetNoneVirtualSubTypes(const Assembly& assembly, const TypeInfo& base,
                                                    bool sort) {
    // Reads the assembly directly, so it need not be registered.
    return SubTypes(assembly.Types(), base, false, sort);
}

}  // namespace Varnis::ReflectionUtil
