/*
 * Supplies the names and numbers of ShapeKind3D's members to code that handles enums by their
 * description.
 */
#include "simulation/model/records/LayerTypes.h"

#include "framework/core/types/Generated.h"

namespace Varnis {

const TypeInfo& TypeEntry<Lockstep::ShapeKind3D>::Get() {
    static constexpr EnumMember members[] = {{"None", 0}, {"Sphere", 1}, {"Box", 2}, {"Capsule", 3}};
    static constexpr TypeInfo::Description facts{
        .Kind = TypeKind::Enum,
        .FullName = "Lockstep.ShapeKind3D",
        .Members = members,
        .Underlying = &TypeOf<std::int32_t>,
        .Create = &NewEnum<Lockstep::ShapeKind3D>,
    };
    // Made on the first call and never deleted, so references to it stay valid until the process
    // ends.
    static const TypeInfo& type = *new TypeInfo(facts);
    return type;
}

}  // namespace Varnis
