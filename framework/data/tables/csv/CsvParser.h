#pragma once

#include <functional>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"

// Makes objects from a CSV text (see CsvTable). The row `row_index` names the field for each column,
// beginning with the column `column_index`; both count from 0. Each row below it that is not empty becomes an
// object. An error in a cell is logged, and the field keeps its default.
//
// In a cell for a list, `f_split` separates plain values, and `o_split` separates objects. The fields of such
// an object stand between commas, in the order of their declaration.
namespace Varnis::CsvParser {

// `key` is null when `keyName` is empty, and for a row without a key.
using OnObject = std::function<void(const Value& key, const Value& object)>;
void LoadCSVObjects(std::string_view csv_text, const TypeInfo& type, std::string_view keyName, int row_index,
                    int column_index, char f_split, char o_split, const OnObject& onObject);

template <class T>
ArrayList<Ref<T>> LoadCSVObjectList(std::string_view csv_text, int row_index, int column_index, char f_split,
                                    char o_split) {
    ArrayList<Ref<T>> list;
    LoadCSVObjects(csv_text, TypeOf<T>(), {}, row_index, column_index, f_split, o_split,
                   [&](const Value&, const Value& object) { list.Add(object.As<Ref<T>>()); });
    return list;
}

// Objects by the value of the field `keyName`, which the class must have. Rows without a key are left out. A
// key that comes twice raises an ArgumentException.
template <class K, class T>
HashMap<K, Ref<T>> LoadCSVObjectMap(std::string_view csv_text, std::string_view keyName, int row_index,
                                    int column_index, char f_split, char o_split) {
    HashMap<K, Ref<T>> map;
    LoadCSVObjects(csv_text, TypeOf<T>(), keyName, row_index, column_index, f_split, o_split,
                   [&](const Value& key, const Value& object) {
                       if (!key.IsNull()) map.Add(key.As<K>(), object.As<Ref<T>>());
                   });
    return map;
}

// Converts one cell for a field of that type. Null for maps, and for a text that does not convert.
Value TextStreamToAny(std::string_view text, const TypeInfo& type, char f_split, char o_split);

}  // namespace Varnis::CsvParser
