/*
 * Sends documents and objects through files, memory streams, binary data and texts, and checks
 * that they come back. Besides the contents, the tests fix who closes a stream, what a missing
 * file or a null object gives, and which exception reports broken input. The memory streams are
 * written and read through one position, so it must be set back to 0 before reading. The last test
 * compares an object's XML before and after a trip through a binary codec.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/StringWriter.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/side/TextInputStream.h"
#include "framework/io/side/TextOutputStream.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "framework/io/xml/XmlBinCheck.h"
#include "framework/io/xml/XmlObjectStream.h"
#include "framework/io/xml/XmlUtil.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/io/MemorySources.h"
#include "tests/framework/io/xml/Notes.schema.h"

using namespace Varnis;
using namespace XmlUtil;

namespace {

using Numbers = Ref<ArrayList<std::int32_t>>;

Numbers MakeNumbers(std::initializer_list<std::int32_t> numbers) {
    return MakeRef<ArrayList<std::int32_t>>(numbers);
}

// Knows whether it was closed, and can fail when it is closed.
class WatchedStream : public IO::MemoryStream {
public:
    bool IsClosed = false;
    bool Fails = false;

protected:
    // Notes the call without passing it on to the base class. The flag is set before the
    // exception, so a failed close is noted, too.
    void Disposing() override {
        IsClosed = true;
        if (Fails) throw IOException("full");
    }
};

}  // namespace

TEST(XmlUtilTest, FilesComeBack) {
    const TempFolder folder;
    // Nothing here creates the folder sub, so saving has to do it.
    const std::string path = (folder / "sub/a.xml").string();
    SaveXMLObject(path, MakeNumbers({1, 2}));
    EXPECT_TRUE(folder.Read("sub/a.xml").starts_with(std::string(CUtils::UTF8_BOM) + "<?xml"));
    EXPECT_EQ(LoadXMLObject<Numbers>(path)->Count(), 2);
    EXPECT_STREQ(TaskExt::WaitForResult(LoadXMLAsync(path))->document_element().name(), "ArrayList");

    const std::string missing = path + "x";
    EXPECT_EQ(LoadXML(missing), nullptr);
    EXPECT_EQ(LoadXMLObject<Numbers>(missing), nullptr);
    EXPECT_EQ(TaskExt::WaitForResult(LoadXMLAsync(missing)), nullptr);

    folder.Write("bad.xml", "<a>\n<b></a>");
    const std::string bad = (folder / "bad.xml").string();
    for (const auto& load : std::initializer_list<std::function<void()>>{
             [&] { LoadXML(bad); }, [&] { LoadXML(bad, true); }, [&] { LoadXMLFile(bad); },
             [&] { TaskExt::WaitForResult(LoadXMLAsync(bad)); }}) {
        try {
            load();
            ADD_FAILURE();
        } catch (const XmlException& error) {
            EXPECT_EQ(error.Message(), "Start-end tags mismatch in line 2 : " + bad);
        }
    }
}

TEST(XmlUtilTest, StreamsAreClosedWhenAskedTo) {
    WatchedStream stream;
    SaveToXML(stream, MakeNumbers({1}));
    EXPECT_FALSE(stream.IsClosed);
    stream.SetPosition(0);
    EXPECT_EQ(XmlToObject<Numbers>(LoadXML(stream, true))->Count(), 1);
    EXPECT_TRUE(stream.IsClosed);

    stream.IsClosed = false;
    // The first load left the position at the end, so there is nothing to parse. The stream must
    // be closed even though loading fails.
    EXPECT_THROW(LoadXML(stream, true), XmlException);
    EXPECT_TRUE(stream.IsClosed);
    stream.Fails = true;
    // An error while closing must reach the caller, because the data may not have been stored.
    EXPECT_THROW(SaveXML(stream, FromString("<a/>"), true), IOException);
}

TEST(XmlUtilTest, DifferentObjectsAreWritten) {
    const TempFolder folder;
    XmlSerializer serializer;
    const auto compare = [&](const Value& a, const Value& b) {
        return EaualsAndDump(serializer, a, b, folder / "x/a.xml", folder / "y/b.xml");
    };
    EXPECT_TRUE(compare(MakeNumbers({1}), MakeNumbers({1})));
    // Equal objects leave no files behind. The two files are written only for the lists that
    // differ.
    EXPECT_EQ(folder.Names(), "");
    EXPECT_FALSE(compare(MakeNumbers({1}), MakeNumbers({2})));
    EXPECT_EQ(folder.Read("x/a.xml"), ObjectToXmlString(MakeNumbers({1})));
    EXPECT_EQ(folder.Read("y/b.xml"), ObjectToXmlString(MakeNumbers({2})));
}

TEST(XmlUtilTest, ObjectsStandInBinaryData) {
    const auto memory = MakeRef<IO::MemoryStream>();
    IO::MemoryOutputStream output(memory);
    // The objects below need far more than one byte, and they must be written in full in spite of
    // this limit.
    output.BYTES_LIMIT = 1;
    IO::PutXmlObject(output, nullptr);
    IO::PutXmlObject(output, MakeNumbers({1, 2}));
    // These two numbers stand where the size of an object is expected. The 0 is read as a null
    // object, and the second promises data that does not follow.
    output.PutS32(0);
    output.PutS32(2000000000);
    // The null object was put first, so this is the fourth byte of its size. FF shows that null is
    // not stored as size 0, although both are read as nullptr.
    EXPECT_EQ(memory->Data()[3], 0xFF);
    EXPECT_NE(AsText(memory->Data()).find("<root type=\"Varnis.ArrayList`1[[int]]\""), std::string::npos);

    memory->SetPosition(0);
    IO::MemoryInputStream input(memory);
    EXPECT_EQ(IO::GetXmlObject<Numbers>(input), nullptr);
    EXPECT_EQ(IO::GetXmlObject<Numbers>(input)->Count(), 2);
    EXPECT_EQ(IO::GetXmlObject<Numbers>(input), nullptr);
    // A large size without data must not allocate memory.
    EXPECT_THROW(IO::GetXmlObject<Numbers>(input), EOFException);
}

TEST(XmlUtilTest, LongObjectsStandInTexts) {
    const std::string text(100000, 'x');
    IO::TextOutputStream output(MakeRef<IO::StringWriter>());
    IO::PutXmlObject(output, text);
    IO::TextInputStream input(MakeRef<IO::TextReader>(output.ToString()));
    EXPECT_EQ(IO::GetXmlObject<Text>(input), text);
}

TEST(XmlUtilTest, TellsWhatABinaryTripLoses) {
    struct Codec : IO::MessageFactoryGenerator {
        Codec() { RegistCodeGenFields({NotesCodecs()}); }
    };
    // Built once and never destroyed, so it outlives every use of the registered types.
    static const auto& assembly = *new Assembly("test", {NotesTypes()});
    ReflectionUtil::RegistAssembly(assembly);
    const auto codec = MakeRef<Codec>();
    const auto check = [&]<class T>(const Ref<T>& data) {
        std::string xml;
        std::string retxml;
        data->text = "a";
        EXPECT_TRUE(ValidateBin(data, codec, xml, retxml)) << xml << retxml;
        // The XML contains cache but the codec does not carry it. The result turns false as soon
        // as it has a value, and only xml shows the b.
        data->cache = "b";
        EXPECT_FALSE(ValidateBin(data, codec, xml, retxml));
        EXPECT_NE(xml.find("<cache>b</cache>"), std::string::npos);
        EXPECT_EQ(retxml.find("<cache>"), std::string::npos);
    };
    check(MakeRef<Samples::Notes::Note>());
    check(MakeRef<Samples::Notes::Memo>());

    std::string xml;
    std::string retxml;
    EXPECT_FALSE(ValidateBin(MakeRef<Samples::Notes::Note>(), nullptr, xml, retxml));
    // The result is false although both texts are equal, so comparing the texts cannot replace
    // checking the result. A Memo without a codec even throws.
    EXPECT_EQ(xml, retxml);
    EXPECT_FALSE(ValidateBin(MakeRef<Samples::Notes::Riddle>(), codec, xml, retxml));
    EXPECT_THROW(ValidateBin(MakeRef<Samples::Notes::Memo>(), nullptr, xml, retxml), Exception);
}
