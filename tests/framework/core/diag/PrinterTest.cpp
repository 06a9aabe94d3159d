/*
 * Checks the text helpers that the reports are built from: lines aligned at a column, the chain of
 * nested exceptions, and short names of types. Each test compares the complete text, so spaces and
 * line ends count.
 */
#include <gtest/gtest.h>
#include <stdexcept>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/diag/Printer.h"
#include "framework/core/stream/StringWriter.h"

using namespace Varnis;

TEST(Printer, LinesShareAColumn) {
    IO::StringWriter output;
    // The indent of 2 and the width of 8 end a name at column 10, so "Count" gets five spaces
    // before it. The title is placed so that its colon stands above the equals signs.
    Printer::PrintTitle(output, "Pool", 12, "  ", 8);
    Printer::PrintLine(output, "Count", 2.5, "  ", 8, " ms");
    // A name longer than the width is not cut, and a null value prints as empty text.
    Printer::PrintLine(output, "A long name", Value(), "", 8, "");
    Printer::PrintLineSeparator(output, 4);
    Printer::PrintLineSeparator(output, 0);
    EXPECT_EQ(output.ToString(),
              "     [Pool : 12]\n"
              "     Count = 2.5 ms\n"
              "A long name = \n"
              "----\n"
              "\n");
}

TEST(Printer, FullStackTraceShowsTheChain) {
    EXPECT_EQ(Printer::FullStackTrace(std::runtime_error("x")), "Exception : std.runtime_error : x\n");

    const IOException inner("inner");
    const Exception outer("outer", std::make_exception_ptr(inner));
    EXPECT_EQ(Printer::FullStackTrace(outer),
              "Exception : Varnis.Exception : outer" + ExceptionExt::StackTrim(outer) +
                  "\nInnerException : Varnis.IOException : inner" + ExceptionExt::StackTrim(inner) + "\n");
    // A given handler replaces the whole layout: it is called for the outer exception, then for
    // the inner one, and nothing is added between them.
    EXPECT_EQ(Printer::FullStackTrace(outer,
                                      [](const std::exception& error, IO::TextWriter& output) {
                                          output.Write(std::string(error.what()) + ";");
                                      }),
              "outer;inner;");
}

TEST(Printer, VisibleNameHasOneLevelOfNesting) {
    EXPECT_EQ(Printer::ToVisibleName(TypeOf<std::int32_t>()), "int");
    EXPECT_EQ(Printer::ToVisibleName(TypeInfo({.FullName = "Varnis.Log.Logger"})), "Logger");
    // The namespace goes and "+" becomes a dot, but only the last two levels stay, so "Far" is
    // dropped.
    EXPECT_EQ(Printer::ToVisibleName(TypeInfo({.FullName = "Varnis.Far+Outer+Inner"})), "Outer.Inner");
}
