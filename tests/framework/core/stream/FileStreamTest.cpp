/*
 * Exercises FileStream on real files, each in a temporary folder of its own test. Streams write
 * through a buffer, so the tests flush or dispose before they compare the file on disk with what
 * was written. Besides the content, they check who may open a file at the same time, also across
 * processes, and which exception reports a failure.
 */
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

Bytes AsBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

}  // namespace

TEST(FileStream, ModesKeepOrReplaceOldContent) {
    const TempFolder folder;
    const auto path = folder / "a.bin";
    // Reading never creates a missing file.
    EXPECT_THROW(FileStream(path, FileMode::Read), IOException);
    folder.Write("a.bin", "0123456789");

    // Write mode starts at position 0 and keeps what it does not overwrite: two new bytes leave
    // the length at 10.
    FileStream over(path, FileMode::Write);
    over.Write(AsBytes("ab"));
    EXPECT_EQ(over.Length(), 10);
    over.Dispose();
    EXPECT_EQ(folder.Read("a.bin"), "ab23456789");

    FileStream anew(path, FileMode::Create);
    anew.Write(AsBytes("xyz"));
    anew.Dispose();
    // A second Dispose does nothing, but further work on the stream throws.
    anew.Dispose();
    EXPECT_EQ(folder.Read("a.bin"), "xyz");
    EXPECT_THROW(anew.WriteByte(1), ObjectDisposedException);
}

TEST(FileStream, ReadsAndWritesMixAtTheRightPlaces) {
    const TempFolder folder;
    FileStream stream(folder / "a.bin", FileMode::Create);
    stream.Write(AsBytes("abcdef"));
    // Reading c moves to position 3, so X replaces d and the next read gives e.
    stream.SetPosition(2);
    EXPECT_EQ(stream.ReadByte(), 'c');
    stream.Write(AsBytes("X"));
    EXPECT_EQ(stream.ReadByte(), 'e');
    stream.SetPosition(0);
    stream.WriteByte('Y');
    EXPECT_EQ(stream.Position(), 1);
    // One past the end of six bytes is position 7. Writing there fills byte 6 with zero, which is
    // why the expected string needs its explicit length of 8.
    stream.Seek(1, SeekOrigin::End);
    stream.WriteByte('Z');
    stream.Flush();
    EXPECT_EQ(folder.Read("a.bin"), std::string("YbcXef\0Z", 8));
    // Shortening pulls the position back from 8 to the new end, so the next byte is appended
    // there.
    stream.SetLength(3);
    EXPECT_EQ(stream.Position(), 3);
    EXPECT_EQ(stream.ReadByte(), -1);
    stream.WriteByte('!');
    stream.Dispose();
    EXPECT_EQ(folder.Read("a.bin"), "Ybc!");
}

TEST(FileStream, WritersHaveTheFileAlone) {
    const TempFolder folder;
    folder.Write("a.bin", "old");
    const auto path = folder / "a.bin";
    {
        // Readers share the file but keep writers out. The block ends this reader before the
        // writer opens.
        FileStream reader(path, FileMode::Read);
        EXPECT_EQ(FileStream(path, FileMode::Read).ReadByte(), 'o');
        EXPECT_THROW(FileStream(path, FileMode::Write), FileInUseException);
        EXPECT_THROW(reader.WriteByte(1), NotSupportedException);
    }
    FileStream writer(path, FileMode::Write);
    EXPECT_THROW(FileStream(path, FileMode::Read), FileInUseException);
    // The refused call must not have emptied the file.
    EXPECT_THROW(FileStream(path, FileMode::Create), FileInUseException);
    EXPECT_EQ(folder.Read("a.bin"), "old");

    // The lock has to hold between processes too. The child leaves through _exit, which skips
    // destructors, so it does not remove the folder that the parent still uses.
    const pid_t child = fork();
    if (child == 0) {
        try {
            FileStream other(path, FileMode::Write);
            _exit(1);
        } catch (const FileInUseException&) {
            _exit(0);
        }
    }
    // Starts as a failure, so the check also fails if waitpid does not deliver a status.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0) << "another process opened the file";

    writer.Dispose();
    EXPECT_NO_THROW(FileStream(path, FileMode::Write));
}

TEST(FileStream, ErrorsNameThePath) {
    const TempFolder folder;
    try {
        FileStream stream(folder / "none" / "a.bin", FileMode::Write);
        FAIL();
    } catch (const FileInUseException&) {
        FAIL() << "nobody has it";
    } catch (const IOException& error) {
        EXPECT_NE(error.Message().find((folder / "none" / "a.bin").string()), std::string::npos);
    }
    // Every write to this device fails, but only when the buffer is flushed.
    FileStream full("/dev/full", FileMode::Write);
    // The single byte stays in the buffer, so the error has to come out of Dispose.
    full.WriteByte(1);
    EXPECT_THROW(full.Dispose(), DiskFullException);
}
