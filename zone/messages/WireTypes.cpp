#include "zone/messages/WireTypes.h"

namespace Varnis {

using Orbel::Data::Message::OptionalVector3;

namespace {

// The place in an OptionalVector3.
constexpr PlaceAccess PlaceInside{
    &TypeOf<Geometry::Vector3>,
    [](const void* place) {
        const auto& optional = *static_cast<const OptionalVector3*>(place);
        return optional.has_value() ? Value(*optional) : Value();
    },
    [](void* place, const Value& value) {
        static_cast<OptionalVector3*>(place)->emplace(value.As<Geometry::Vector3>());
    },
};

}  // namespace

const TypeInfo& TypeEntry<OptionalVector3>::Get() {
    static constexpr FieldInfo fields[] = {{"Value", &PlaceInside}};
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Struct,
                                             .FullName = "Orbel.Data.Message.OptionalVector3",
                                             .Fields = fields,
                                             .Create = [] { return Value(OptionalVector3()); }});
    return type;
}

const TypeInfo& TypeEntry<BitSet8>::Get() {
    static constexpr FieldInfo fields[] = {{"Mask", &AccessTo<std::uint8_t>}};
    static const auto& type = *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = "Varnis.BitSet8", .Fields = fields, .Create = [] {
             return Value(BitSet8());
         }});
    return type;
}

}  // namespace Varnis
