#pragma once

#include <cstdint>

#include "framework/core/types/Value.h"

// Stands for the types of a frame that its records use. References and handles are plain numbers here.
namespace Samples::Battle {

struct EntityRef {
    std::int32_t Index = 0;
    std::int32_t Version = 0;

    template <class Archive>
    void io(Archive& archive) {
        archive.S32(Index);
        archive.S32(Version);
    }
};

template <class T>
struct FrameList {
    std::int32_t Handle = 0;

    template <class Archive>
    void io(Archive& archive) {
        archive.S32(Handle);
    }
};

}  // namespace Samples::Battle

DESCRIBE_TYPE(Samples::Battle::EntityRef);

template <class T>
struct Varnis::TypeEntry<Samples::Battle::FrameList<T>> {
    static const TypeInfo& Get() {
        static const auto& type = *new TypeInfo(
            {.Kind = TypeKind::Struct, .Arguments = Types<T>, .Definition = "Samples.Battle.FrameList`1"});
        return type;
    }
};
