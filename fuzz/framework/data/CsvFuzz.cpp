/*
 * Reads the input as a CSV table and gives CheckRewriting the text made from its cells. The same
 * input then goes to the readers for object maps and XML workbooks, which may refuse it only with
 * an Exception.
 */
#include "framework/core/collections/ArrayND.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/util/TextJoin.h"
#include "framework/data/tables/csv/CsvParser.h"
#include "framework/data/tables/csv/CsvTable.h"
#include "framework/data/tables/csv/WorkBook.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view text) {
        const auto quote = [](const std::string& cell) { return '"' + cell + '"'; };
        // Each cell is put in quotes, so a row of the cells a and b becomes "a","b".
        const auto rowToText = [&](const std::vector<std::string>& row) {
            return CUtils::ListToString(row, quote, ",");
        };
        return CUtils::ListToString(CsvTable(text).Cells(), rowToText, "\n");
    });
    try {
        CsvParser::LoadCSVObjectMap<int, Samples::Ship::Ship>(input, "number", 0, 0, ';', '|');
        WorkBook::LoadFromXML(XmlUtil::FromString(input));
    } catch (const Exception&) {
        // The input is no CSV file.
    }
}
