/*
 * Checks what the persistence attributes on a class lead to. SQLTableInfo turns the marked fields
 * of Account into ordered columns that can be found by index or name, and picks the primary key.
 * PersistFieldAttribute answers questions about single fields directly. ChatNotify serves as the
 * class without such attributes.
 */
#include <gtest/gtest.h>

#include "framework/io/messages/PersistAttributes.h"
#include "framework/io/messages/SQLFactory.h"
#include "framework/reflect/PropertyUtil.h"
#include "tests/framework/io/messages/Room.h"

using namespace Varnis;
using namespace Varnis::ORM;
using namespace Varnis::SQL;
using Samples::Account;

TEST(Persistence, TablesKnowTheirColumns) {
    const SQLTableInfoOf<Account, std::int64_t> table("accounts");
    EXPECT_NE(table.TableAttr(), nullptr);
    std::string names;
    for (const auto& column : table) names += column->ToString() + " ";
    // The field "cache" is missing, because it has no attribute.
    EXPECT_EQ(names, "name id friends ");
    EXPECT_EQ(table[0], table["name"]);
    EXPECT_EQ(table[0]->FieldAttr->Length, 128);
    EXPECT_EQ(table["friends"]->FieldValueType(), SQLValueType::JsonObject);
    // Two fields are marked as the key. The last one counts.
    EXPECT_EQ(table.PrimaryKey(), table.GetField(1));
    EXPECT_EQ(table.PrimaryKey()->FieldType(), table.PrimaryKeyType());

    const std::vector<std::string> backwards{"friends", "name"};
    // GetFields keeps the order of the names it is given, so index 1 is "name", the first column
    // of the table.
    EXPECT_EQ(table.GetFields(backwards)[1], table[0]);
    // GetField reports an unknown name with null, while the index operator throws. Valid indexes
    // here are 0 to 2.
    EXPECT_EQ(table.GetField("cache"), nullptr);
    EXPECT_THROW(table["cache"], KeyNotFoundException);
    EXPECT_THROW(table[3], IndexOutOfRangeException);
    try {
        // One unknown name fails the whole request, and the message tells the field and the table.
        table.GetFields(std::vector<std::string>{"name", "cache"});
        ADD_FAILURE();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Can not find field `cache` in `accounts`!");
    }

    // A class without the attributes still gives a usable table object, with no key and no
    // columns.
    const SQLTableInfo none(TypeOf<Samples::ChatNotify>(), "chat");
    EXPECT_EQ(none.TableAttr(), nullptr);
    EXPECT_EQ(none.PrimaryKey(), nullptr);
    EXPECT_EQ(none.FieldCount(), 0);
}

TEST(Persistence, FieldsTellTheirStrategy) {
    const TypeInfo& type = TypeOf<Account>();
    EXPECT_TRUE(PersistFieldAttribute::IsPrimary(*type.Field("name")));
    EXPECT_FALSE(PersistFieldAttribute::IsCacheInMemory(*type.Field("name")));
    EXPECT_TRUE(PersistFieldAttribute::IsCacheInMemory(*type.Field("id")));
    // This field has no attribute. That is not the same as the strategy with the number 0.
    EXPECT_FALSE(PersistFieldAttribute::IsCacheInMemory(*type.Field("cache")));
    EXPECT_EQ(PropertyUtil::GetAttribute<PersistFieldAttribute>(*type.Field("name"), true)->Flag, "key");
    // A flag that was not given is null, not an empty text.
    EXPECT_TRUE(PropertyUtil::GetAttribute<PersistTypeAttribute>(type, true)->Flag.IsNull());
}
