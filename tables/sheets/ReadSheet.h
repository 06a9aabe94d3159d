#pragma once

#include <string_view>

#include "framework/core/types/PropertyExt.h"
#include "framework/data/tables/TemplateLoader.h"
#include "framework/reflect/marks/EditorAttributes.h"
#include "tables/sheets/GameSheets.h"

namespace Kavra::Data {

// The field that holds the key of such rows.
template <class Row>
Varnis::Text KeyFieldOf() {
    using Varnis::TableClassAttribute;
    return Varnis::PropertyExt::GetAttribute<TableClassAttribute>(Varnis::TypeOf<Row>(), false)->PrimaryKey;
}

// Reads a sheet of GameSheets from its workbook. Errors: see TemplateLoader.
template <class Row, class Key>
void ReadSheet(const Varnis::TemplateLoader::XLSLoader& workbook, std::string_view sheet,
               Sheet<Row, Key>& rows) {
    rows = workbook.LoadTemplates<Key, Row>(KeyFieldOf<Row>(), sheet);
}
template <class Row>
void ReadSheet(const Varnis::TemplateLoader::XLSLoader& workbook, std::string_view sheet,
               SortedSheet<Row>& rows) {
    rows = workbook.LoadTemplatesAsList<std::int32_t, Row>(KeyFieldOf<Row>(), sheet);
}

}  // namespace Kavra::Data
