/*
 * Turns the rows of a CSV text into objects by means of type descriptions. LoadCSVObjects splits
 * the text with a CsvTable, looks up the field for each column by its header, and has
 * TextStreamToAny convert the cell. Lists and arrays go on to TextStreamToList, which in turn uses
 * TextStreamToObject for each element. Errors thrown on this path end in the handler around a
 * single cell, so one bad cell costs one field and not the row.
 */
#include "framework/data/tables/csv/CsvParser.h"

#include <vector>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/data/tables/csv/CsvTable.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis::CsvParser {

namespace {

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("CsvParser");
    return log;
}

std::vector<const FieldInfo*> FieldsOf(const TypeInfo& type) {
    return PropertyUtil::GetFields(type, PropertyUtil::BindingFlags::Public, false);
}

bool IsTypePrimitive(const TypeInfo& type) {
    const TypeKind kind = type.Kind();
    // The range test depends on the order of TypeKind: whatever is declared from Bool to Char
    // counts as primitive.
    return (kind >= TypeKind::Bool && kind <= TypeKind::Char) || kind == TypeKind::Enum ||
           kind == TypeKind::Text;
}

Value TextStreamToObject(std::string_view text, const TypeInfo& type, char f_split) {
    if (IsTypePrimitive(type)) return Parser::StringToObject(text, type);
    // Null tells TextStreamToList that it has to put in the zero of the element type.
    if (type.Kind() != TypeKind::Class) return {};
    const std::vector<std::string_view> parts = CUtils::Split(text, f_split);
    const std::vector<const FieldInfo*> fields = FieldsOf(type);
    // Parts are matched to fields by position. With two fields, "1,2,3" fills both and drops the
    // 3, while "1" throws before an object is made.
    if (parts.size() < fields.size())
        throw IndexOutOfRangeException(
            Format("{0} fields for the {1} of {2}", parts.size(), fields.size(), type.FullName()));
    const Value object = ReflectionUtil::CreateInstance(type);
    for (std::size_t i = 0; i < fields.size(); ++i)
        fields[i]->Set(object.Address(), Parser::StringToObject(parts[i], fields[i]->Type()));
    return object;
}

Value TextStreamToList(std::string_view text, const TypeInfo& type, char f_split, char o_split) {
    const TypeInfo& element = *type.Arguments()[0];
    // With '|' as f_split and ';' as o_split, a list of ints reads "1|2|3" and a list of objects
    // "1,2;3,4", which gives two objects of two fields.
    const std::vector<std::string_view> parts =
        CUtils::Split(text, IsTypePrimitive(element) ? f_split : o_split);
    const bool isArray = type.Kind() == TypeKind::Array;
    // An array needs its length when it is created and is then filled by index. A list starts
    // empty and grows.
    const Value list = ReflectionUtil::CreateInstance(
        type, isArray ? std::vector<Value>{static_cast<std::int32_t>(parts.size())} : std::vector<Value>());
    std::int32_t index = 0;
    for (const std::string_view part : parts) {
        Value value = TextStreamToObject(part, element, ',');
        if (value.IsNull()) value = element.Zero();
        if (isArray)
            type.Container()->SetAt(list.Address(), index++, value);
        else
            type.Container()->Add(list.Address(), value);
    }
    return list;
}

}  // namespace

Value TextStreamToAny(std::string_view text, const TypeInfo& type, char f_split, char o_split) {
    switch (type.Kind()) {
        case TypeKind::Array:
        case TypeKind::List:
            return TextStreamToList(text, type, f_split, o_split);
        case TypeKind::Map:
            return {};
        default:
            // Only arrays and lists are split. The text for any other field goes to the parser
            // whole.
            return Parser::StringToObject(text, type);
    }
}

void LoadCSVObjects(std::string_view csv_text, const TypeInfo& type, std::string_view keyName, int row_index,
                    int column_index, char f_split, char o_split, const OnObject& onObject) {
    const CsvTable table(csv_text);
    HashMap<Text, const FieldInfo*> fields;
    // If two fields share a name, the first one stays.
    for (const FieldInfo* field : FieldsOf(type)) fields.TryAdd(field->Name, field);
    // A wrong key name is an error of the call, not of a cell, so it is raised before the first
    // object is made.
    if (!keyName.empty() && fields.Find(keyName) == nullptr)
        throw Exception(Format("keyName[{0}] not found !", keyName));

    for (int row = row_index + 1; row < table.MaxRow(); ++row) {
        if (table.IsEmptyRow(row)) continue;
        const Value object = ReflectionUtil::CreateInstance(type);
        Value key;
        for (int column = column_index; column < table.GetColumnCount(row); ++column) {
            try {
                const Text cell = table.GetCell(column, row);
                if (cell.IsNull()) continue;
                const Text header = table.GetCell(column, row_index);
                if (header.IsNull())
                    throw Exception(Format("No header for the cell {0} in row {1}", column, row));
                const FieldInfo* const* const field = fields.Find(header);
                // A column whose header matches no field is skipped, so a table may have columns
                // that the class does not know.
                if (field == nullptr) continue;
                const bool isKey = !keyName.empty() && header == keyName;
                // The key is set again only once the field has taken the value. If a second column
                // bears the key's header and its cell does not convert, the row ends without a
                // key, not with the earlier one.
                if (isKey) key = nullptr;
                const Value value = TextStreamToAny(cell, (*field)->Type(), f_split, o_split);
                if (value.IsNull()) continue;
                (*field)->Set(object.Address(), value);
                if (isKey) key = value;
            } catch (const std::exception& error) {
                Log().Error(error.what(), error);
            }
        }
        // The object is handed over even if some of its cells failed.
        onObject(key, object);
    }
}

}  // namespace Varnis::CsvParser
