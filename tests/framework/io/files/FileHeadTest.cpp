/*
 * Tests the short marks that tell file types apart, and the base class that writes such a mark and
 * a version in front of a file's content. Marks are written to memory or given as bytes, then read
 * with or without moving the position. The small type below adds one name as content, which makes
 * the saved bytes short enough to compare in full.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Hex.h"
#include "framework/io/files/FileHead.h"
#include "framework/io/files/FileHeadStruct.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

// The base class handles head and version, so these overrides deal with the name alone. Reading
// must take the same fields in the same order as writing.
struct NameFile : FileHeadStruct {
    explicit NameFile(Text name = nullptr) : Name(std::move(name)) {}

    Ref<const IExternalizableFactory> Codec() const override { return nullptr; }
    std::string Head() const override { return "NAME"; }
    void ReadContent(IInputStream& input) override { Name = input.GetUTF(); }
    void WriteContent(IOutputStream& output) const override { output.PutUTF(Name); }

    Text Name;
};

}  // namespace

TEST(FileHead, StandsInOneOrTwoBytesForEachCharacter) {
    MemoryOutputStream output;
    IOUtil::SaveFileHeadASCII(output, "SCVX");
    IOUtil::SaveFileHead(output, "ab");
    IOUtil::SaveFileHead(output, Bytes{0xFF});
    // "SCVX" takes one byte per character, "ab" takes two with the low byte first, and the last
    // head is a raw byte.
    EXPECT_EQ(CUtils::BinToHex(output.Buffer()->Data()), "5343565861006200ff");

    output.SetPosition(0);
    MemoryInputStream input(output.Buffer());
    EXPECT_TRUE(IOUtil::TryLoadFileHeadASCII(input, "SCVX"));
    // The position moves on even if the head is another one.
    EXPECT_FALSE(IOUtil::TryLoadFileHead(input, "xb"));
    // The failed comparison used up the four bytes of "ab", so 0xFF is next. It becomes the
    // character with the same number.
    EXPECT_EQ(IOUtil::GetFileHeadASCII(input, 1), "ÿ");
}

TEST(FileHead, PickingLeavesThePosition) {
    Bytes bytes{'-', 'S', 'C', 'V', 'X'};
    MemoryInputStream input(MakeRef<MemoryStream>(bytes));
    input.SetPosition(1);
    EXPECT_TRUE(IOUtil::TryPickFileHeadASCII(input, "SCVX"));
    EXPECT_FALSE(IOUtil::TryPickFileHeadASCII(input, "SCVY"));
    // Four bytes are left behind position 1, and this head needs five. The position must be
    // restored after the exception too.
    EXPECT_THROW(IOUtil::TryPickFileHeadASCII(input, "SCVX2"), EOFException);
    EXPECT_EQ(input.Position(), 1);
}

TEST(FileHeadStruct, FileHoldsHeadVersionAndContent) {
    const TempFolder folder;
    NameFile file("A");
    file.Version = 258;
    const Bytes bytes = FileHeadStruct::Save(file);
    // After "NAME" comes 258 = 0x0102 as 02 01 00 00, then the length 1 in two bytes and "A" in
    // two.
    EXPECT_EQ(CUtils::BinToHex(bytes), "4e414d450201000001004100");

    folder.Write("a.name", "an older, longer file");
    FileHeadStruct::Save(file, folder / "a.name");
    // Saving goes over the first 12 of the 21 bytes and leaves the rest. Loading stops after the
    // name, so the old tail does no harm.
    EXPECT_EQ(folder.Read("a.name").size(), 21u);
    for (const NameFile& loaded :
         {FileHeadStruct::Load<NameFile>(folder / "a.name"), FileHeadStruct::Load<NameFile>(bytes)}) {
        EXPECT_EQ(loaded.Name, "A");
        EXPECT_EQ(loaded.Version, 258);
    }
}

TEST(FileHeadStruct, RefusesAnotherHead) {
    try {
        // The first four bytes are taken as the head, and the message shows them one character per
        // byte, 0xE9 as é.
        FileHeadStruct::Load<NameFile>(Bytes{'N', 'A', 'M', 0xE9, 0, 0});
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Read NAME HEAD Error : NAMé");
    }
    // A full disk is noticed when the file is closed.
    EXPECT_THROW(FileHeadStruct::Save(NameFile("A"), "/dev/full"), IOException);
}
