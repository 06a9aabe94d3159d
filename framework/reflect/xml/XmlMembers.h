#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "framework/reflect/marks/DependOnPropertyAttribute.h"
#include "framework/reflect/xml/PlaceReaders.h"
#include "framework/reflect/xml/XmlSerializableAttribute.h"

namespace Varnis {

// A field or a property with its marks.
struct XmlMember {
    const MemberInfo* Member;
    const TypeInfo* Type;
    std::string Element;  // of a field its name, of a property "property." and its name

    Ref<const XmlSerializableAttribute> Mark;
    DependOnPropertyAttribute::List Conditions;
    bool IsNotNull;

    PlaceReader Reader;  // none for properties
};

// The fields of a class and its bases, sorted by name, then the properties. Made once for each type.
class XmlMembers {
public:
    static const XmlMembers& Of(const TypeInfo& type);

    const std::vector<XmlMember>& InOrder() const { return members_; }

    // The member for an element with this name, or null. `next` starts at 0, and the caller keeps it while
    // going through the elements of one object: they mostly come in order, so it tells where to look first.
    const XmlMember* Find(const char* element, std::size_t& next) const;

private:
    explicit XmlMembers(const TypeInfo& type);
    static const XmlMembers& Find(const TypeInfo& type);

    std::vector<XmlMember> members_;
};

}  // namespace Varnis
