/*
 * Describes three small wire types for reflection, each as a struct with a single field. The
 * contents of RareText and OptionalVector3 may be absent, so their fields are reached through
 * functions that handle this case.
 */
#include "zone/messages/WireTypes.h"

namespace Orbel::Data::Message {

// A null text is stored as a null pointer, which Get turns back into a null text. The copy is made
// before the old text is released, so value may refer to the text held here.
RareText& RareText::operator=(const Varnis::Text& value) {
    text_ = value.IsNull() ? nullptr : std::make_unique<Varnis::Text>(value);
    return *this;
}

}  // namespace Orbel::Data::Message

namespace Varnis {

using Orbel::Data::Message::OptionalVector3;
using Orbel::Data::Message::RareText;

namespace {

// The place in an OptionalVector3.
constexpr PlaceAccess PlaceInside{
    &TypeOf<Geometry::Vector3>,
    [](const void* place) {
        const auto& optional = *static_cast<const OptionalVector3*>(place);
        // An empty optional shows as an empty Value, not as a position at zero.
        return optional.has_value() ? Value(*optional) : Value();
    },
    [](void* place, const Value& value) {
        // Works on an empty optional too, since emplace creates the position.
        static_cast<OptionalVector3*>(place)->emplace(value.As<Geometry::Vector3>());
    },
};

// The text in a RareText.
constexpr PlaceAccess TextInside{
    &TypeOf<Text>,
    [](const void* place) { return Value(static_cast<const RareText*>(place)->Get()); },
    [](void* place, const Value& value) { *static_cast<RareText*>(place) = value.As<Text>(); },
};

}  // namespace

const TypeInfo& TypeEntry<RareText>::Get() {
    static constexpr FieldInfo fields[] = {{"Value", &TextInside}};
    // Built at the first call and never deleted, so references to it stay valid even while other
    // static objects are destroyed.
    static const auto& type = *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = "Orbel.Data.Message.RareText", .Fields = fields, .Create = [] {
             return Value(RareText());
         }});
    return type;
}

const TypeInfo& TypeEntry<OptionalVector3>::Get() {
    static constexpr FieldInfo fields[] = {{"Value", &PlaceInside}};
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Struct,
                                             .FullName = "Orbel.Data.Message.OptionalVector3",
                                             .Fields = fields,
                                             .Create = [] { return Value(OptionalVector3()); }});
    return type;
}

const TypeInfo& TypeEntry<BitSet8>::Get() {
    // The mask is always there, so the general access for a byte is enough.
    static constexpr FieldInfo fields[] = {{"Mask", &AccessTo<std::uint8_t>}};
    static const auto& type = *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = "Varnis.BitSet8", .Fields = fields, .Create = [] {
             return Value(BitSet8());
         }});
    return type;
}

}  // namespace Varnis
