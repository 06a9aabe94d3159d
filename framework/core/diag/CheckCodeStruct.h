#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/core/types/TypeInfo.h"

namespace Varnis::CheckCode {

// Finds out where a family of classes uses certain types: every public field or property, own or inherited,
// of every registered class that is `baseType` or derives from it, if a declared type is the member's type or
// one of its bases or interfaces.
class CheckCodeStruct {
public:
    struct CodeStructNode {
        const TypeInfo* OwnerType;  // the class that was looked at, not the base that declares the member
        const MemberInfo* Member;

        const TypeInfo& MemberType() const { return Member->Type(); }
    };

    CheckCodeStruct(const TypeInfo& baseType, std::vector<const TypeInfo*> declears);

    const TypeInfo& BaseType() const noexcept { return *baseType_; }
    void SetBaseType(const TypeInfo& type) noexcept { baseType_ = &type; }
    const std::vector<const TypeInfo*>& DeclaredTypes() const noexcept { return declaredTypes_; }
    void SetDeclaredTypes(std::vector<const TypeInfo*> types) { declaredTypes_ = std::move(types); }

    bool IsDeclaredType(const TypeInfo& type) const;

    // What the constructor found: class after class in the order of the registry, the fields of each first.
    const std::vector<CodeStructNode>& StructNodes() const noexcept { return structNodes_; }

    // Two lines for each: the class, then the member and its type.
    std::string GenInfo() const;

private:
    const TypeInfo* baseType_;
    std::vector<const TypeInfo*> declaredTypes_;
    std::vector<CodeStructNode> structNodes_;
};

}  // namespace Varnis::CheckCode
