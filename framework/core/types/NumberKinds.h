#pragma once

#include <cstdint>

#include "framework/core/types/Decimal.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Calls `visit` with a 0 of the number type that a kind stands for (eight integers, two floats and Decimal),
// so that one generic function serves them all. Returns false, without a call, for every other kind.
template <class Visit>
bool VisitNumberKind(TypeKind kind, Visit visit) {
    switch (kind) {
        case TypeKind::U8:
            visit(std::uint8_t{});
            return true;
        case TypeKind::S8:
            visit(std::int8_t{});
            return true;
        case TypeKind::U16:
            visit(std::uint16_t{});
            return true;
        case TypeKind::S16:
            visit(std::int16_t{});
            return true;
        case TypeKind::U32:
            visit(std::uint32_t{});
            return true;
        case TypeKind::S32:
            visit(std::int32_t{});
            return true;
        case TypeKind::U64:
            visit(std::uint64_t{});
            return true;
        case TypeKind::S64:
            visit(std::int64_t{});
            return true;
        case TypeKind::F32:
            visit(float{});
            return true;
        case TypeKind::F64:
            visit(double{});
            return true;
        case TypeKind::Decimal:
            visit(Decimal{});
            return true;
        default:
            return false;
    }
}

}  // namespace Varnis
