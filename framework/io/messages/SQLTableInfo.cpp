#include "framework/io/messages/SQLTableInfo.h"

#include "framework/core/util/Format.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis::SQL {

SQLTableInfo::SQLTableInfo(const TypeInfo& type, std::string table_name)
    : type_(type),
      name_(std::move(table_name)),
      attribute_(PropertyUtil::GetAttribute<SQLTableAttribute>(type, true)) {
    for (const auto& [field, attribute] : PropertyUtil::GetFieldsWithAttribute<SQLFieldAttribute>(type)) {
        const Ref<const SQLFieldInfo> column = MakeRef<SQLFieldInfo>(SQLFieldInfo{*field, attribute});
        fieldsList_.Add(column);
        fieldsMap_.Add(column->FieldName(), column);
        if (attribute->PrimaryKey) primaryKey_ = column;
    }
}

std::vector<Ref<const SQLFieldInfo>> SQLTableInfo::GetFields(std::span<const std::string> fields) const {
    std::vector<Ref<const SQLFieldInfo>> found;
    for (const std::string& name : fields) {
        Ref<const SQLFieldInfo> column = GetField(name);
        if (column == nullptr) throw Exception(Format("Can not find field `{0}` in `{1}`!", name, name_));
        found.push_back(std::move(column));
    }
    return found;
}

}  // namespace Varnis::SQL
