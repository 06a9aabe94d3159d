#pragma once

#include <string>

#include "framework/io/messages/SQLTableInfo.h"

namespace Varnis::SQL {

// Gives the names that a database has for the types of columns.
class SQLFactory {
public:
    virtual ~SQLFactory() = default;

    // The factory for the program's database. Null until the program sets it.
    static const Ref<const SQLFactory>& Instance();
    static void SetInstance(Ref<const SQLFactory> factory);

    virtual std::string ToSQLFieldTypeName(const SQLFieldInfo& field) const = 0;
};

}  // namespace Varnis::SQL
