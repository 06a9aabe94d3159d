#include "framework/reflect/xml/XmlMembers.h"

#include <cstring>
#include <memory>
#include <mutex>
#include <shared_mutex>

#include "framework/core/collections/HashMap.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/marks/EditorAttributes.h"

namespace Varnis {

namespace {

XmlMember Describe(const MemberInfo& member, std::string_view prefix, const PlaceReader& reader) {
    using namespace PropertyUtil;
    return {.Member = &member,
            .Type = &member.Type(),
            .Element = std::string(prefix) + std::string(member.Name),
            .Mark = GetAttribute<XmlSerializableAttribute>(member, true),
            .Conditions = PropertyExt::GetAttributes<DependOnPropertyAttribute>(member, true),
            .IsNotNull = GetAttribute<NotNullAttribute>(member, true) != nullptr,
            .Reader = reader};
}

}  // namespace

const XmlMembers& XmlMembers::Of(const TypeInfo& type) {
    // Objects of one type often follow each other, so each thread remembers the last type.
    thread_local const TypeInfo* lastType = nullptr;
    thread_local const XmlMembers* last = nullptr;
    if (lastType != &type) {
        last = &Find(type);
        lastType = &type;
    }
    return *last;
}

const XmlMembers& XmlMembers::Find(const TypeInfo& type) {
    static auto& lock = *new std::shared_mutex;
    static auto& known = *new HashMap<const TypeInfo*, const XmlMembers*>;
    {
        const std::shared_lock guard(lock);
        if (const auto* members = known.Find(&type)) return **members;
    }
    auto members = std::unique_ptr<const XmlMembers>(new XmlMembers(type));
    const std::unique_lock guard(lock);
    // If another thread was faster, its result stays.
    if (known.TryAdd(&type, members.get())) return *members.release();
    return *known.Get(&type);
}

XmlMembers::XmlMembers(const TypeInfo& type) {
    using namespace PropertyUtil;
    for (const FieldInfo* field : SortFields(GetFields(type, BindingFlags::All, true)))
        members_.push_back(Describe(*field, "", PlaceReader(*field->Access)));
    for (const PropertyInfo* property : SortProperties(GetProperties(type, BindingFlags::All, true)))
        members_.push_back(Describe(*property, "property.", {}));
}

const XmlMember* XmlMembers::Find(const char* element, std::size_t& next) const {
    for (std::size_t tried = 0; tried < members_.size(); ++tried, ++next) {
        if (next == members_.size()) next = 0;
        if (std::strcmp(members_[next].Element.c_str(), element) == 0) return &members_[next++];
    }
    return nullptr;
}

}  // namespace Varnis
