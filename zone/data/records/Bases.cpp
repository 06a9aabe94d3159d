/*
 * Gives the records of a zone their texts, and abilities their order. Records without a name of
 * their own show the caption of their type, which is its description or else its full name.
 */
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "zone/data/ZoneBases.schema.h"
#include "zone/data/ZoneDataFactory.h"

namespace Orbel::Data {

namespace {

using Varnis::DescAttribute;

std::string CaptionOf(const TypeInfo& type) {
    Ref<const DescAttribute> desc;
    return Varnis::PropertyExt::TryGetAttribute(type, desc, true) ? desc->Desc.Str() : type.FullName();
}

}  // namespace

Ref<IPropertiesData> NewProperties::Make() const {
    return ZoneDataFactory::Factory().CreateProperties(owner_);
}

Text TemplateData::GetTemplateID() const {
    return Varnis::ToText(ID);
}

std::string TemplateData::ToString() const {
    // Template 12 with the name Wolf gives "12-Wolf".
    return Varnis::ToText(ID) + "-" + Name.Str();
}

std::string ISNData::ToString() const {
    return CaptionOf(GetType());
}

std::string IBaseFuncData::ToString() const {
    return CaptionOf(GetType());
}

std::string IDataAbility::ToString() const {
    return CaptionOf(GetType());
}

// Descriptions decide only if both types have one, and ids only if neither is 0. Otherwise the
// type names are compared.
int IDataAbility::CompareTo(const IDataAbility& other) const {
    const TypeInfo &type = GetType(), &otherType = other.GetType();
    Ref<const DescAttribute> desc, otherDesc;
    if (Varnis::PropertyExt::TryGetAttribute(type, desc, true) &&
        Varnis::PropertyExt::TryGetAttribute(otherType, otherDesc, true))
        return Varnis::CompareText(desc->Desc, otherDesc->Desc);
    // Only the sign matters to a sort: ids 7 and 12 give -5, so the smaller id comes first.
    if (type.Id() != 0 && otherType.Id() != 0) return type.Id() - otherType.Id();
    return Varnis::CompareText(type.Name(), otherType.Name());
}

}  // namespace Orbel::Data
