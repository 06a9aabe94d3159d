/*
 * Tests how typed maps and lists are built from the rows that a loader reports. A small loader
 * with fixed rows stands in for real files and is installed as the global instance; a file handle
 * passes each request to that instance and receives the rows through a callback. The handle then
 * converts the keys, sorts lists where the key type allows it, and adds the type, file, sheet and
 * key to errors.
 */
#include <gtest/gtest.h>

#include "framework/data/tables/TemplateLoader.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/data/tables/Goods.schema.h"

namespace Varnis {
namespace {

using Samples::Tables::Goods;
using XLSLoader = TemplateLoader::XLSLoader;

// A loader whose only file has the sheets A and B.
class ShopLoader : public TemplateLoader {
public:
    using TemplateLoader::LoadTemplates;
    // Reports each matching row through the callback and returns how many there were. An empty
    // sheet name selects both sheets, and an unknown key field yields a null key instead of an
    // error.
    int LoadTemplates(std::string_view, std::string_view sheetName, const TypeInfo& dataType,
                      std::string_view keyField, const OnLoadTempaletData& onLoad) override {
        struct Row {
            std::string_view Sheet;
            int Id;
            Text Name;
            float Price;
        };
        // The ids are out of order, so sorting shows. Id 1 appears in both sheets to provoke a key
        // conflict, and one name is null to give a row without a key.
        const Row rows[] = {
            {"A", 3, "pear", 2}, {"A", 1, nullptr, 3}, {"A", 2, "Apple", 1}, {"B", 1, "fig", 4}};
        const FieldInfo* const key = dataType.Field(keyField);
        int count = 0;
        for (const Row& row : rows) {
            if (!sheetName.empty() && sheetName != row.Sheet) continue;
            const auto goods = MakeRef<Goods>();
            goods->Id = row.Id;
            goods->Name = row.Name;
            goods->Price = row.Price;
            onLoad(row.Sheet, key != nullptr ? key->Get(goods.Get()) : Value(), goods);
            ++count;
        }
        return count;
    }
};

// The instance is global, so the destructor clears it to keep this loader out of later tests.
class TemplateLoaderTest : public testing::Test {
protected:
    TemplateLoaderTest() { TemplateLoader::SetInstance(MakeRef<ShopLoader>()); }
    ~TemplateLoaderTest() override { TemplateLoader::SetInstance(nullptr); }

    template <class Range>
    static std::string IdsOf(const Range& templates) {
        std::string ids;
        for (const Ref<Goods>& goods : templates) ids += std::to_string(goods->Id) + ' ';
        return ids;
    }

    // Initialized before the constructor body installs the loader, which works because the
    // instance is looked up at each load.
    const XLSLoader file_{"Shop.xlsx"};
};

TEST_F(TemplateLoaderTest, MapsKeepTheOrderOfTheFile) {
    const auto byId = file_.LoadTemplates<int, Goods>("Id", "A");
    EXPECT_EQ(IdsOf(byId.Values()), "3 1 2 ");
    EXPECT_EQ(byId[2]->Name, "Apple");
}

TEST_F(TemplateLoaderTest, ListsAreSortedByIntsAndTexts) {
    // Unlike a map, a list accepts the id 1 from both sheets.
    EXPECT_EQ(IdsOf(file_.LoadTemplatesAsList<int, Goods>("Id")), "1 1 2 3 ");
    // Missing texts come last. Letters are compared before their case.
    EXPECT_EQ(IdsOf(file_.LoadTemplatesAsList<Text, Goods>("Name", "A")), "2 3 1 ");
    // Float keys are not sorted: by price the order would be 2 3 1, but the rows stay as in the
    // file. An unknown field leaves them in place too.
    EXPECT_EQ(IdsOf(file_.LoadTemplatesAsList<float, Goods>("Price", "A")), "3 1 2 ");
    EXPECT_EQ(IdsOf(file_.LoadTemplatesAsList<Text, Goods>("Colour", "A")), "3 1 2 ");
}

TEST_F(TemplateLoaderTest, ErrorsNameTheirRow) {
    // With no sheet named, A is read before B, so the second row with id 1 is the one reported.
    // KeyField shows the value of the key, not the name of its field.
    EXPECT_EQ(ErrorOf([&] { file_.LoadTemplates<int, Goods>("Id"); }),
              "OnLoad Error: Convert Error: Type=Samples.Tables.Goods Xls=Shop.xlsx Sheet=B KeyField=1 "
              "模板Key冲突 : Shop.xlsx : Sheet : B : Key Already Exist : 1");
    // An integer key does not convert to a larger type, and a row without a key cannot be put into a map.
    EXPECT_EQ(ErrorOf([&] { file_.LoadTemplates<std::uint32_t, Goods>("Id", "A"); }),
              "OnLoad Error: Convert Error: Type=Samples.Tables.Goods Xls=Shop.xlsx Sheet=A KeyField=3 " +
                  InvalidCastException().Message());
    // Pear goes in first; the row with the null name then fails, which is why nothing follows
    // KeyField=.
    EXPECT_EQ(ErrorOf([&] { file_.LoadTemplates<Text, Goods>("Name", "A"); }),
              "OnLoad Error: Convert Error: Type=Samples.Tables.Goods Xls=Shop.xlsx Sheet=A KeyField= " +
                  ArgumentNullException().Message());
}

TEST_F(TemplateLoaderTest, FilesNeedAnInstalledLoader) {
    // Disposing the loader does not uninstall it, so the next load still succeeds; only clearing
    // the instance makes loads throw.
    TemplateLoader::Instance()->Dispose();
    EXPECT_EQ((file_.LoadTemplates<int, Goods>("Id", "B").Count()), 1);

    TemplateLoader::SetInstance(nullptr);
    EXPECT_THROW((file_.LoadTemplates<int, Goods>("Id", "B")), InvalidOperationException);
}

}  // namespace
}  // namespace Varnis
