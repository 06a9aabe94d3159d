#include <gtest/gtest.h>

#include "framework/core/collections/Clone.h"
#include "framework/io/codec/ObjectBytes.h"
#include "framework/io/files/ExternalizableFileHeadStruct.h"
#include "tests/framework/io/codec/Race.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

class NoteFile : public ExternalizableFileHeadStruct<Note> {
public:
    Ref<const IExternalizableFactory> Codec() const override { return Samples::Race::Codec(); }
    std::string Head() const override { return "NOTE"; }
};

Ref<Note> MakeNote(const char* text) {
    const auto note = MakeRef<Note>();
    note->text = text;
    return note;
}

}  // namespace

TEST(CloneUtils, CopiesHoldWhatTravels) {
    const Ref<Note> note = MakeRef<Sticker>();
    note->text = "a";
    note->next = MakeNote("b");
    SingleThreadCollectionPool pool;
    for (const Ref<Note>& copy :
         {CloneUtils::Clone(Codec(), note),
          CloneUtils::Clone(note, Ref<const IExternalizableFactory>(Codec())),
          CloneUtils::Clone(pool, Codec(), note), CloneUtils::Clone(pool, Codec(), note),
          IOUtil::BinToObject<Note>(Codec(), IOUtil::ObjectToBin(Codec(), note))}) {
        EXPECT_NE(copy, note);
        EXPECT_EQ(copy->GetType(), TypeOf<Sticker>());
        EXPECT_EQ(copy->next->text, "b");
        EXPECT_NE(copy->next, note->next);
    }
    EXPECT_EQ(CloneUtils::Clone(Codec(), Ref<Note>()), nullptr);
    EXPECT_EQ(IOUtil::BinToObjectAny(Codec(), {}), nullptr);
    EXPECT_EQ(MessageOf<IOException>([] { CloneUtils::Clone(Codec(), MakeRef<Person>()); }),
              "Can Not Encode Message : Samples.Race.Person");
}

TEST(CloneUtils, EveryKindHasItsRule) {
    const auto clone = [](const Value& value) { return CloneUtils::CloneAny(Codec(), value); };
    EXPECT_EQ(clone(nullptr), nullptr);
    EXPECT_EQ(clone("text"), Value("text"));

    // A plain record is copied alone. The copy refers to the same objects.
    const auto member = MakeRef<Member>();
    member->Age = 4;
    member->secret = 5;
    member->Note = MakeNote("n");
    const auto record = clone(member).As<Ref<Member>>();
    EXPECT_NE(record, member);
    EXPECT_EQ(record->Age, 4);
    EXPECT_EQ(record->secret, 0);
    EXPECT_EQ(record->Note, member->Note);

    const auto notes = MakeRef<ArrayList<Ref<Note>>>(std::vector<Ref<Note>>{member->Note, nullptr});
    const auto copied = CloneUtils::CloneList(Codec(), notes);
    EXPECT_NE((*copied)[0], member->Note);
    EXPECT_EQ((*copied)[0]->text, "n");
    EXPECT_EQ((*copied)[1], nullptr);

    const auto grid = MakeRef<Array2D<Value>>(2, 1);
    (*grid)(1, 0) = notes;
    const auto cells = clone(grid).As<Ref<Array2D<Value>>>();
    EXPECT_EQ(((*(*cells)(1, 0).As<Ref<ArrayList<Ref<Note>>>>())[0]->text), "n");
    EXPECT_NE((*cells)(1, 0), Value(notes));

    const auto numbers = MakeRef<HashMap<Text, int>>();
    numbers->Put("b", 1);
    numbers->Put("a", 2);
    EXPECT_EQ(CloneUtils::CloneMap(Codec(), numbers)->Get("a"), 2);
    const auto map = MakeRef<HashMap<Text, Value>>();
    map->Put("b", member->Note);
    EXPECT_NE(CloneUtils::CloneMap(Codec(), map)->Get("b"), Value(member->Note));

    // A collection that contains itself.
    const auto loop = MakeRef<ArrayList<Value>>();
    loop->Add(loop);
    EXPECT_THROW(clone(loop), Exception);
    loop->Clear();
}

TEST(ExternalizableFileHeadStruct, HoldsOneObject) {
    NoteFile file;
    file.Chunk = MakeRef<Sticker>();
    file.Chunk->text = "x";
    const std::vector<std::uint8_t> bytes = FileHeadStruct::Save(file);
    EXPECT_EQ(CUtils::BinToHex(std::span(bytes).first(12)),
              "4e4f5445"
              "00000000"
              "77000000");
    const auto back = FileHeadStruct::Load<NoteFile>(bytes);
    EXPECT_EQ(back.Chunk->text, "x");
    EXPECT_EQ(back.Chunk->GetType(), TypeOf<Sticker>());
}
