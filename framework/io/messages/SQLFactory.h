#pragma once

#include <string>

#include "framework/io/messages/SQLTableInfo.h"

namespace Varnis::SQL {

// What a database calls the types of its columns.
class SQLFactory {
public:
    virtual ~SQLFactory() = default;

    // That of the program's database. Null as long as the program sets none.
    static const Ref<const SQLFactory>& Instance();
    static void SetInstance(Ref<const SQLFactory> factory);

    virtual std::string ToSQLFieldTypeName(const SQLFieldInfo& field) const = 0;
};

}  // namespace Varnis::SQL
