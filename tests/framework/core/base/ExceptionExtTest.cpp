/*
 * Checks how errors are turned into text, with their inner errors and stack, and how the folder of
 * a piece of code is found. The errors of the framework carry a stack and may hold an inner error,
 * while standard exceptions give only their message. Expected texts are therefore built from
 * StackTrim where a stack is present and written out where there is none.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <stdexcept>

#include "framework/core/base/AssemblyExt.h"
#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/types/Value.h"

using namespace Varnis;

TEST(ExceptionExt, FullMessageFollowsTheChain) {
    const Exception middle("middle", std::make_exception_ptr(std::runtime_error("innermost")));
    const Exception outer("outer", std::make_exception_ptr(middle));
    EXPECT_EQ(ExceptionExt::ToFullMessage(outer),
              "outer" + ExceptionExt::StackTrim(outer) + "\nInnerException : middle" +
                  ExceptionExt::StackTrim(middle) + "\nInnerException : innermost\n");
    EXPECT_EQ(ExceptionExt::ToFullMessage(std::runtime_error("plain")), "plain\n");
}

TEST(ExceptionExt, StackTrimIsALineBreakAndTheStack) {
    const IOException withStack("x");
    const std::string stack = ExceptionExt::StackTrim(withStack);
    EXPECT_EQ(stack, "\n" + withStack.StackTrace());
    // The first line names the class that the TEST macro makes from suite and test name, so
    // renaming this test changes the expected text.
    EXPECT_TRUE(stack.starts_with("\n   at ExceptionExt_StackTrimIsALineBreakAndTheStack_Test::TestBody()\n"))
        << stack;
    EXPECT_NE(stack.back(), '\n');
    EXPECT_EQ(ExceptionExt::StackTrim(std::runtime_error("x")), "");
}

TEST(ExceptionExt, ErrorOfShowsWhateverWasThrown) {
    EXPECT_STREQ(ExceptionExt::ErrorOf(std::make_exception_ptr(std::runtime_error("x"))).what(), "x");
    // A thrown value that is no exception gets a fixed message, while a null pointer holds no
    // error at all and is refused.
    EXPECT_STREQ(ExceptionExt::ErrorOf(std::make_exception_ptr(5)).what(), "Unknown error.");
    EXPECT_THROW(ExceptionExt::ErrorOf(nullptr), NullReferenceException);
}

TEST(AssemblyExt, FindsTheFolderOfCode) {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // Static, so that its address lies in the program's own image; an ordinary local would be on
    // the stack, which belongs to no file.
    static const int ofThisProgram = 0;
    EXPECT_EQ(AssemblyExt::LocationDirectory(&ofThisProgram), program);
    EXPECT_TRUE(std::filesystem::is_directory(AssemblyExt::AssemblyDirectory<std::int32_t>()));
    // std::terminate comes from the C++ runtime, so the different folder is found only if that is
    // linked as a shared library.
    const auto library = AssemblyExt::LocationDirectory(reinterpret_cast<const void*>(&std::terminate));
    EXPECT_TRUE(library.is_absolute());
    EXPECT_NE(library, program);
}

// Without a writer the text goes to the standard output behind "Exception - "; with one, only the
// caller's own prefix is added.
TEST(ExceptionExt, PrintStackTraceReports) {
    testing::internal::CaptureStdout();
    ExceptionExt::PrintStackTrace(std::runtime_error("broken"), "While loading: ");
    ExceptionExt::PrintStackTrace(std::make_exception_ptr(std::runtime_error("broken")));
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Exception - While loading: broken\nException - broken\n");

    IO::StringWriter output;
    ExceptionExt::PrintStackTrace(std::runtime_error("broken"), "! ", output);
    ExceptionExt::PrintStackTrace(std::runtime_error("broken"), output);
    EXPECT_EQ(output.ToString(), "! broken\nbroken\n");
}
