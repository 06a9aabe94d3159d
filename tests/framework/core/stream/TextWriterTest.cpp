/*
 * Checks text output and input through streams: a writer on a file, a writer into a string, a
 * reader over a string, and a helper that prepares the path of a new file. The file tests work in
 * a TempFolder and compare what is on disk with what was written so far.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/CreateFile.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/StreamWriter.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/stream/TextReader.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

TEST(StreamWriter, WritesTextAsItsBytesAndClosesTheStream) {
    const TempFolder folder;
    const auto file = MakeRef<FileStream>(folder / "a.txt", FileMode::Create);
    StreamWriter writer(file);
    writer.WriteLine("größe 😀");
    writer.WriteLine();
    // Without auto flush the writer holds its text back, so the file stays empty until Flush.
    EXPECT_EQ(folder.Read("a.txt"), "");
    writer.Flush();
    EXPECT_EQ(folder.Read("a.txt"), "größe 😀\n\n");
    writer.SetAutoFlush(true);
    writer.Write("end");
    EXPECT_EQ(folder.Read("a.txt"), "größe 😀\n\nend");
    writer.Dispose();
    // Disposing the writer also disposed the stream it was given, so even asking for the position
    // fails.
    EXPECT_THROW(file->Position(), ObjectDisposedException);
}

TEST(StringWriter, StaysOpenWhenDisposed) {
    StringWriter writer;
    writer.WriteLine("a");
    writer.Dispose();
    writer.Write("b");
    EXPECT_EQ(writer.ToString(), "a\nb");
}

TEST(TextReader, ReadsLines) {
    TextReader reader("a\r\n\nb\rc");
    // "\r\n" counts as one line end, so the empty line comes from the lone "\n" after it.
    for (const char* line : {"a", "", "b", "c"}) EXPECT_EQ(reader.ReadLine(), line);
    // The end is a null text, which keeps it apart from an empty line.
    EXPECT_TRUE(reader.ReadLine().IsNull());
}

TEST(CFiles, CreateFileMakesTheFoldersOnly) {
    const TempFolder folder;
    EXPECT_EQ(CFiles::CreateFile(folder / "a/b/c.txt"), folder / "a/b/c.txt");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "a/b"));
    EXPECT_FALSE(std::filesystem::exists(folder / "a/b/c.txt"));
    EXPECT_NO_THROW(CFiles::CreateFile("no folder above.txt"));

    // A plain file where a folder is needed cannot be turned into one, so the call fails.
    folder.Write("file", "");
    EXPECT_THROW(CFiles::CreateFile(folder / "file/b/c.txt"), IOException);
}
