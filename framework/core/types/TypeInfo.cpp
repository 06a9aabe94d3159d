#include "framework/core/types/TypeInfo.h"

#include <algorithm>
#include <memory>

#include "framework/core/types/TypeName.h"
#include "framework/core/types/Value.h"
#include "framework/core/util/TextOrder.h"

namespace Varnis {

Value MemberInfo::Get(const void* owner) const {
    if (!CanRead()) throw NotSupportedException("Cannot read " + std::string(Name) + ".");
    if (owner == nullptr) throw NullReferenceException();
    return Access->Get(static_cast<const std::byte*>(owner) + Offset);
}

void MemberInfo::Set(void* owner, const Value& value) const {
    if (!CanWrite()) throw NotSupportedException("Cannot write " + std::string(Name) + ".");
    if (owner == nullptr) throw NullReferenceException();
    void* const place = static_cast<std::byte*>(owner) + Offset;
    if (value.IsNull()) return Access->Set(place, Type().Zero());
    Access->Set(place, value);
}

bool RoutineInfo::Takes(std::span<const Value> arguments) const {
    return std::equal(arguments.begin(), arguments.end(), Parameters.begin(), Parameters.end(),
                      [](const Value& argument, TypeFunction parameter) {
                          return argument.IsNull() ? parameter().HasNull()
                                                   : parameter().IsAssignableFrom(argument.Type());
                      });
}

struct TypeInfo::FieldOrders {
    std::vector<const FieldInfo*> ownFirst;
    std::vector<const FieldInfo*> rootFirst;
    std::vector<const FieldInfo*> byName;
    // In byte order of their names, for a binary search. Of fields with one name, that of the nearest class
    // is the first.
    std::vector<const FieldInfo*> toFind;
};

namespace {

// "Varnis.Outer+Inner" gives "Inner", "Varnis.ArrayList`1[[Varnis.Item]]" gives "ArrayList`1[[Varnis.Item]]".
std::string_view ShortName(std::string_view fullName) {
    const std::size_t end = std::min(fullName.find('['), fullName.size());
    const std::size_t split = fullName.substr(0, end).find_last_of(".+");
    return split == std::string_view::npos ? fullName : fullName.substr(split + 1);
}

std::vector<const TypeInfo*> TypesOf(std::span<const TypeFunction> functions) {
    std::vector<const TypeInfo*> types;
    for (const TypeFunction function : functions) types.push_back(&function());
    return types;
}

std::string NameOf(const TypeInfo::Description& facts, const std::vector<const TypeInfo*>& arguments) {
    if (facts.Kind == TypeKind::Array) {
        return arguments[0]->FullName() + '[' + std::string(static_cast<std::size_t>(facts.Rank - 1), ',') +
               ']';
    }
    return TypeName::OfGeneric(facts.Definition, arguments);
}

}  // namespace

TypeInfo::TypeInfo(const Description& description) : TypeInfo(description, TypesOf(description.Arguments)) {}

TypeInfo::TypeInfo(const Description& description, std::vector<const TypeInfo*> arguments)
    : facts_(description),
      arguments_(std::move(arguments)),
      fullName_(description.FullName.empty() ? NameOf(description, arguments_) : description.FullName),
      name_(ShortName(fullName_)) {}

const TypeInfo::FieldOrders& TypeInfo::Orders() const {
    const FieldOrders* known = orders_.load(std::memory_order_acquire);
    if (known != nullptr) return *known;

    auto orders = std::make_unique<FieldOrders>();
    for (const FieldInfo& field : facts_.Fields) orders->ownFirst.push_back(&field);
    if (const TypeInfo* base = Base()) {
        const FieldOrders& inherited = base->Orders();
        orders->rootFirst = inherited.rootFirst;
        orders->rootFirst.insert(orders->rootFirst.end(), orders->ownFirst.begin(), orders->ownFirst.end());
        orders->ownFirst.insert(orders->ownFirst.end(), inherited.ownFirst.begin(), inherited.ownFirst.end());
    } else {
        orders->rootFirst = orders->ownFirst;
    }
    orders->byName = orders->toFind = orders->ownFirst;
    std::stable_sort(
        orders->byName.begin(), orders->byName.end(),
        [](const FieldInfo* a, const FieldInfo* b) { return CompareText(a->Name, b->Name) < 0; });
    std::stable_sort(orders->toFind.begin(), orders->toFind.end(),
                     [](const FieldInfo* a, const FieldInfo* b) { return a->Name < b->Name; });

    // Another thread may have been quicker; its answer is the same.
    if (orders_.compare_exchange_strong(known, orders.get(), std::memory_order_acq_rel))
        return *orders.release();
    return *known;
}

const std::vector<const FieldInfo*>& TypeInfo::Fields() const {
    return Orders().ownFirst;
}
const std::vector<const FieldInfo*>& TypeInfo::FieldsRootFirst() const {
    return Orders().rootFirst;
}
const std::vector<const FieldInfo*>& TypeInfo::FieldsByName() const {
    return Orders().byName;
}

const FieldInfo* TypeInfo::Field(std::string_view name) const {
    const auto& fields = Orders().toFind;
    const auto found =
        std::lower_bound(fields.begin(), fields.end(), name,
                         [](const FieldInfo* field, std::string_view key) { return field->Name < key; });
    return found != fields.end() && (*found)->Name == name ? *found : nullptr;
}

const EnumMember* TypeInfo::MemberOf(std::int64_t number) const {
    const auto found = std::find_if(facts_.Members.begin(), facts_.Members.end(),
                                    [number](const EnumMember& member) { return member.Number == number; });
    return found != facts_.Members.end() ? &*found : nullptr;
}

const EnumMember* TypeInfo::MemberOf(std::string_view name, bool ignoreCase) const {
    const auto found =
        std::find_if(facts_.Members.begin(), facts_.Members.end(), [&](const EnumMember& member) {
            return member.Name == name || (ignoreCase && EqualsIgnoreCase(member.Name, name));
        });
    return found != facts_.Members.end() ? &*found : nullptr;
}

AttributeList TypeInfo::Attributes(bool inherit) const {
    AttributeList attributes;
    for (const TypeInfo* type = this; type != nullptr; type = inherit ? type->Base() : nullptr) {
        if (type->facts_.Attributes == nullptr) continue;
        const AttributeList& own = type->facts_.Attributes();
        attributes.insert(attributes.end(), own.begin(), own.end());
    }
    return attributes;
}

Value TypeInfo::Create() const {
    if (facts_.Container != nullptr && facts_.Container->New != nullptr)
        return facts_.Container->New(*this, {});
    if (facts_.Create == nullptr)
        throw NotSupportedException("Cannot create an instance of " + FullName() + ".");
    return facts_.Create();
}

Value TypeInfo::CreateToRead() const {
    return facts_.CreateToRead != nullptr ? facts_.CreateToRead() : Create();
}

Value TypeInfo::Zero() const {
    return HasNull() ? Value() : Create();
}

bool TypeInfo::HasNull() const {
    switch (Kind()) {
        case TypeKind::Any:
        case TypeKind::Text:
        case TypeKind::Class:
        case TypeKind::Interface:
        case TypeKind::Array:
        case TypeKind::List:
        case TypeKind::Map:
            return true;
        default:
            return false;
    }
}

bool TypeInfo::IsAssignableFrom(const TypeInfo& other) const {
    if (Kind() == TypeKind::Any) return true;
    for (const TypeInfo* type = &other; type != nullptr; type = type->Base()) {
        if (type == this) return true;
        for (const TypeFunction face : type->Interfaces()) {
            if (IsAssignableFrom(face())) return true;
        }
    }
    return false;
}

}  // namespace Varnis
