/*
 * Checks three steps from text to data: splitting CSV into cells, building objects from CSV rows,
 * and reading a workbook from XML. The object tests pass raw text with the position of the table
 * and the list separators, so splitting and conversion run together. Log entries gather in a
 * shared recorder, which is emptied before the load whose messages matter.
 */
#include "framework/core/collections/ArrayND.h"
#include "framework/data/tables/csv/CsvParser.h"
#include "framework/data/tables/csv/CsvTable.h"
#include "framework/data/tables/csv/WorkBook.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/data/tables/Rows.schema.h"

namespace Varnis {
namespace {

using Samples::Rows::Item;

// Quotes protect a comma but not a line break, so the quoted x and y end up in different rows. The
// line break at the end leaves a fourth row with one empty cell.
TEST(CsvTable, SplitsRowsAndCells) {
    const CsvTable table("a,\"b, \"\"c\"\"\" , d\r\n\"x\ny\",z\n");
    EXPECT_EQ(table.Cells(),
              (std::vector<std::vector<std::string>>{{"a", "b, c", "d"}, {"x"}, {"y", "z"}, {""}}));
    EXPECT_EQ(table.MaxColumn(), 3);
    EXPECT_TRUE(table.GetCell(1, 1).IsNull());
    EXPECT_TRUE(table.GetCell(-1, 0).IsNull());
    EXPECT_EQ(table.GetColumnCount(4), -1);
    // Row 3 holds one empty cell and row 4 does not exist; both count as empty.
    EXPECT_TRUE(table.IsEmptyRow(3) && table.IsEmptyRow(4) && !table.IsEmptyRow(1));
    EXPECT_EQ(CsvTable("").MaxRow(), 1);
}

TEST(CsvParser, MakesObjectsOfRows) {
    constexpr std::string_view text = R"(exported today
,Id,Name,Tags,Rewards,Prices,Time,Remark
,7,Hat,1;2;3,"5,6|7,8",a,soon,new
,,,
,8,,,,,,,more
,x,Lost
)";
    RecordedLog::Take();
    const auto map = CsvParser::LoadCSVObjectMap<int, Item>(text, "Id", 1, 1, ';', '|');
    EXPECT_EQ(map.Count(), 2) << "a row whose key does not convert is left out";
    const Ref<Item> hat = *map.Find(7);
    EXPECT_EQ(hat->Name, "Hat");
    EXPECT_EQ((*hat->Tags)[2], 3);
    // The quotes keep 5,6|7,8 in one cell. The bar splits it into two rewards and the comma splits
    // each into its members, so the second has num 8.
    EXPECT_EQ((*hat->Rewards)[1]->num, 8);
    EXPECT_EQ(hat->Prices, nullptr);
    EXPECT_EQ(hat->Time, 0);
    EXPECT_FALSE(RecordedLog::Take().empty()) << "a cell without a header";

    // A list needs no key, so the row with Id x counts beside 7 and 8, while the blank row is
    // still skipped.
    EXPECT_EQ((CsvParser::LoadCSVObjectList<Item>(text, 1, 1, ';', '|').Count()), 3);
    EXPECT_THROW((CsvParser::LoadCSVObjectMap<int, Item>(text, "Key", 1, 1, ';', '|')), Exception);
    EXPECT_THROW((CsvParser::LoadCSVObjectMap<int, Item>("Id\n1\n1", "Id", 0, 0, ';', '|')),
                 ArgumentException);
}

TEST(WorkBook, ReadsSheetsRowsAndCells) {
    const auto load = [](std::string_view xml) { return WorkBook::LoadFromXML(XmlUtil::FromString(xml)); };
    const auto book =
        load(R"(<b name="Map"><s name="Item"><r r="4"><c r="4" c="2">a<i>b</i></c></r></s><s/></b>)");
    EXPECT_EQ(book->Name, "Map");
    EXPECT_EQ(book->Sheets.size(), 2u);
    const WorkBook::Row& row = book->Sheets[0].Rows[0];
    EXPECT_EQ(row.Cells[0].OwnSheet, row.OwnSheet);
    EXPECT_EQ(row.OwnSheet->Name, "Item");
    EXPECT_EQ(row.OwnSheet->OwnWorkBook, book.get());
    EXPECT_EQ(row.RowIndex, 4);
    EXPECT_EQ(row.Cells[0].ColumnIndex, 2);
    EXPECT_EQ(row.Cells[0].Text, "ab");
    // In turn: a row without its r attribute, an r that is not wholly a number, and text where a
    // sheet belongs.
    for (const char* const broken : {"<b><s><r/></s></b>", "<b><s><r r=\"1x\"/></s></b>", "<b>text</b>"})
        EXPECT_THROW(load(broken), FormatException) << broken;
}

}  // namespace
}  // namespace Varnis
