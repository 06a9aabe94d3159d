/*
 * Walks through a row down to its plain values and lets the attributes of each field decide which
 * names the text holds. AddFields and Add call each other for nested objects, so that the column
 * grows into a path, and AddNames appends what it finds to Found.
 */
#include "tables/sheets/References.h"

#include "framework/core/collections/Untyped.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/reflect/marks/EditorAttributes.h"

using namespace Varnis;

namespace Kavra::Data {

namespace {

class Collector {
public:
    void AddFields(const Value& object, const std::string& prefix) {
        for (const FieldInfo* const field : object.Type().Fields())
            if (!field->Has(FieldFlags::Local))
                Add(field->Get(object.Address()), *field, prefix + std::string(field->Name));
    }

    std::vector<Reference> Found;

private:
    void Add(const Value& value, const FieldInfo& field, const std::string& column) {
        if (value.IsNull()) return;
        const TypeKind kind = value.Type().Kind();
        if (kind == TypeKind::Array || kind == TypeKind::List) {
            // Elements have no field of their own, so they share the attributes and the column of
            // the list.
            ForEachElement(value, [&](const Value& element) {
                Add(element, field, column);
                return false;
            });
        } else if (kind == TypeKind::Class) {
            AddFields(value, column + ".");
        } else if (field.Attributes != nullptr) {
            const std::string text = value.ToString();
            for (const Ref<const Attribute>& mark : field.Attributes()) AddNames(text, column, mark);
        }
    }

    void AddNames(const std::string& text, const std::string& column, const Ref<const Attribute>& mark) {
        const auto add = [&](std::string_view name) {
            if (!name.empty() && name != "0" && name != "-1")
                Found.push_back({column, mark, std::string(name)});
        };
        if (const auto item = mark.As<const PackageItemAttribute>()) {
            // Checked before formatting, since a form with fixed parts would make a name even out
            // of an empty text.
            if (!text.empty())
                for (const Text& form : item->Forms) add(Format(form, text));
        } else if (mark.As<const RowKeyAttribute>() != nullptr ||
                   mark.As<const MemberOfAttribute>() != nullptr) {
            // "12|3;15|1" gives the names "12" and "15". Without a "|", find returns npos, and
            // substr keeps the whole part.
            for (const std::string_view part : CUtils::Split(text, ';')) add(part.substr(0, part.find('|')));
        } else if (mark.As<const LocalizationTextAttribute>() != nullptr) {
            add(text);
        }
    }
};

}  // namespace

std::vector<Reference> ReferencesOf(const Value& row) {
    Collector collector;
    collector.AddFields(row, "");
    // A member is not moved by itself on return; without this, the whole list would be copied.
    return std::move(collector.Found);
}

}  // namespace Kavra::Data
