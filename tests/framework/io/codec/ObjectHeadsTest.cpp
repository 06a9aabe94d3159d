/*
 * Checks the heads that precede object bodies and decide what a reader creates. A head is -1 for
 * null, the number of a type, or 0 followed by the type's name; the body comes right after it.
 * BytesOf writes with the race codec and Input reads with it, so some tests compare a full round
 * trip, while others write heads by hand to confront the reader with chosen names and numbers.
 * Guest counts its objects, which lets a test prove that refused data created none.
 */
#include <gtest/gtest.h>

#include "tests/framework/io/codec/Race.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

// Counts its objects, and writes something before and after its body.
struct Guest : Object, IExternalizable, IBeforeExternalizable, IAfterExternalizable {
    Guest() { ++Made; }
    const TypeInfo& GetType() const override;

    // The three writers leave 1, 2, 3 in this order, and the hooks for reading check the 1 and the
    // 3. A hook that is skipped or called at the wrong time therefore shows up.
    void BeforeWrite(IOutputStream& output) override { output.PutU8(1); }
    void WriteExternal(IOutputStream& output) override { output.PutU8(Age); }
    void AfterWrite(IOutputStream& output) override { output.PutU8(3); }
    void BeforeRead(IInputStream& input) override { EXPECT_EQ(input.GetU8(), 1); }
    void ReadExternal(IInputStream& input) override { Age = input.GetU8(); }
    void AfterRead(IInputStream& input) override { EXPECT_EQ(input.GetU8(), 3); }

    std::uint8_t Age = 2;
    // Strangers count as well, through the base constructor. A test that relies on the number has
    // to set it to 0 first, because other tests create guests too.
    inline static int Made = 0;
};
// The same class, but its description does not let data create it.
struct Stranger : Guest {
    const TypeInfo& GetType() const override;
};

}  // namespace

DESCRIBE_TYPE(Guest);
DESCRIBE_TYPE(Stranger);

const TypeInfo& TypeEntry<Guest>::Get() {
    static const auto& type =
        *new TypeInfo({.FullName = "Guest",
                       .Interfaces = Types<IExternalizable, IBeforeExternalizable, IAfterExternalizable>,
                       .Create = [] { return Value::OfNew(new Guest()); },
                       .IsData = true});
    return type;
}
const TypeInfo& TypeEntry<Stranger>::Get() {
    // IsData is not inherited: Guest sets it, but Stranger is refused when data asks for it by
    // name.
    static const auto& type = *new TypeInfo({.FullName = "Stranger", .Base = &TypeOf<Guest>, .Create = [] {
                                                 return Value::OfNew(new Stranger());
                                             }});
    return type;
}
const TypeInfo& Guest::GetType() const {
    return TypeOf<Guest>();
}
const TypeInfo& Stranger::GetType() const {
    return TypeOf<Stranger>();
}

TEST(ObjectHeads, NameTheTypeByIdOrByName) {
    const std::pair<Ref<Object>, std::vector<std::uint8_t>> cases[] = {
        {nullptr, BytesOf([](auto& o) { o.PutS32(-1); })},
        {MakeRef<LeaveAnswer>(), BytesOf([](auto& o) {
             o.PutS32(0x1235);
             o.PutS32(200);
             o.PutS32(-1);
         })},
        {MakeRef<Note>(), BytesOf([](auto& o) {
             o.PutS32(0);
             o.PutUTF("Samples.Race.Note");
             o.PutUTF(nullptr);
             o.PutS32(-1);
         })},
        // The base class writes its serial number before the body, and a flag for missing extras after it.
        {MakeRef<Wheel>(), BytesOf([](auto& o) {
             o.PutS32(0x50);
             o.PutU32(0);
             o.PutF32(0);
             o.PutBool(false);
         })},
        {MakeRef<Guest>(), BytesOf([](auto& o) {
             o.PutS32(0);
             o.PutUTF("Guest");
             for (const std::uint8_t part : {1, 2, 3}) o.PutU8(part);
         })},
    };
    for (const auto& [object, bytes] : cases) {
        EXPECT_EQ(BytesOf([&](auto& o) { o.PutObj(object); }), bytes);
        // The codec has no entry for Guest, so the reader can find the name only through a
        // registered assembly. The static makes every pass register the same Assembly object,
        // which also outlives the test.
        static const auto& house = *new Assembly("house", {Types<Guest, Stranger>});
        ReflectionUtil::RegistAssembly(house);
        Input input(bytes);
        const Ref<Object> back = input.GetObjAny();
        EXPECT_EQ(back == nullptr, object == nullptr);
        if (back != nullptr) EXPECT_EQ(back->GetType(), object->GetType());
        // A body has no length in front of it, so reading one byte too few or too many would shift
        // everything that follows.
        EXPECT_TRUE(input.IsAtEnd());
    }
}

TEST(ObjectHeads, BodiesAreTheirFieldsInOrder) {
    const auto note = MakeRef<Sticker>();
    note->colour = 5;
    const auto answer = MakeRef<EnterAnswer>();
    answer->name = "Bo";
    answer->medals = MakeRef<HashMap<Text, Ref<ArrayList<Medal>>>>();
    answer->medals->Put("a", MakeRef<ArrayList<Medal>>(std::vector{Medal::Gold, Medal::None}));
    answer->lanes = MakeRef<Array<std::int32_t>>(0);
    answer->note = note;
    // In order: id 0x1234, code 200, the null inner, "Bo" with its length 2, one map entry with
    // the key "a", and its list of 2 with Gold as 7 and None as 0. Then come the empty lanes as
    // count 0 and the note: id 0x77, null text as ffff, null next, and colour 5. Fields of the
    // base class come before those of the derived one.
    EXPECT_EQ(CUtils::BinToHex(BytesOf([&](auto& o) { o.PutObj(answer); })),
              "34120000"
              "c8000000"
              "ffffffff"
              "0200"
              "42006f00"
              "01000000"
              "0100"
              "6100"
              "02000000"
              "07000000"
              "00000000"
              "00000000"
              "77000000"
              "ffff"
              "ffffffff"
              "05000000");
}

// Uses every operation that schemas know, in objects that contain others.
TEST(ObjectHeads, BodiesComeBack) {
    const auto driver = MakeRef<Member>();
    driver->Name = "Ann";
    const auto lap = MakeRef<Lap>();
    lap->spots = MakeRef<Array<Spot>>(2);
    (*lap->spots)[1].y = -3;
    lap->best.x = 9;
    lap->wheels = MakeRef<ArrayList<Ref<Wheel>>>(std::vector{MakeRef<Wheel>()});
    (*lap->wheels)[0]->radius = 2;
    (*lap->wheels)[0]->extras = MakeRef<Extras>();
    (*lap->wheels)[0]->extras->level = 5;
    lap->any = 7;
    // The sides differ and the cell lies off the diagonal, so swapped rows and columns would be
    // noticed.
    lap->grid = MakeRef<Array2D<std::int32_t>>(2, 3);
    (*lap->grid)(1, 0) = 8;
    lap->driver = driver;
    lap->medal = Medal::Gold;
    lap->weather = Weather::Rain;
    const auto answer = MakeRef<EnterAnswer>();
    answer->name = "Bo";
    answer->medals = MakeRef<HashMap<Text, Ref<ArrayList<Medal>>>>();
    // 77 is no named member. Bodies hold enums as numbers, so it survives, whereas raw data writes
    // names and cannot read it back.
    answer->medals->Put("may", MakeRef<ArrayList<Medal>>(std::vector{Medal::Gold, static_cast<Medal>(77)}));
    answer->medals->Put("june", nullptr);
    answer->lanes = MakeRef<Array<std::int32_t>>(0);
    answer->note = MakeRef<Sticker>();
    answer->note->next = MakeRef<Note>();
    answer->inner = MakeRef<LeaveAnswer>();
    lap->guest = answer;
    lap->note = answer->note;

    const std::vector<std::uint8_t> bytes = BytesOf([&](auto& o) { o.PutObj(lap); });
    Input input(bytes);
    const Ref<Lap> back = input.GetObj<Lap>();
    EXPECT_TRUE(input.IsAtEnd());
    // Writing the copy again covers every field that is written, including those without a check
    // of their own below.
    EXPECT_EQ(BytesOf([&](auto& o) { o.PutObj(back); }), bytes);

    EXPECT_EQ((*back->spots)[1].y, -3);
    EXPECT_EQ(back->best.x, 9);
    EXPECT_EQ((*back->wheels)[0]->extras->level, 5);
    EXPECT_EQ(back->any, Value(7));
    EXPECT_EQ((*back->grid)(1, 0), 8);
    EXPECT_EQ(back->driver->Name, "Ann");
    EXPECT_EQ(back->weather, Weather::Rain);
    const auto guest = back->guest.Cast<EnterAnswer>();
    EXPECT_EQ((*(*guest->medals)["may"])[1], static_cast<Medal>(77));
    EXPECT_EQ((*guest->medals)["june"], nullptr);
    EXPECT_EQ(guest->lanes->Count(), 0);
    EXPECT_EQ(guest->note.Cast<Sticker>()->next->text, nullptr);
    EXPECT_EQ(guest->inner->GetType(), TypeOf<LeaveAnswer>());
}

TEST(ObjectHeads, TypedPlacesDecideWhatIsMade) {
    // If the factory does not know the name, the type of the place is created, whatever the name says.
    const auto named = BytesOf([](auto& o) {
        o.PutS32(0);
        o.PutUTF("Stranger");
        for (const std::uint8_t part : {1, 9, 3}) o.PutU8(part);
    });
    EXPECT_EQ(Input(named).GetObj<Guest>()->GetType(), TypeOf<Guest>());

    // A given object is filled if it has the right type.
    const auto leave = BytesOf([](auto& o) { o.PutObj(MakeRef<LeaveAnswer>()); });
    const Ref<Answer> given = MakeRef<LeaveAnswer>();
    given->code = 5;
    // The same object is returned and its 5 is overwritten by the 200 in the data. An EnterAnswer
    // is an Answer too, but not the class in the data, so a new object takes its place.
    EXPECT_EQ(Input(leave).GetObj(given), given);
    EXPECT_EQ(given->code, 200);
    const Ref<Answer> other = MakeRef<EnterAnswer>();
    EXPECT_NE(Input(leave).GetObj(other), other);

    // Where any class may come, an object of a wrong class is read and dropped.
    Lap lap;
    // The old guest must not survive either: the field becomes null, and the Wheel is still
    // consumed to its end so that later fields line up. GetObj<Answer> throws for the same data.
    lap.guest = MakeRef<LeaveAnswer>();
    Input input(BytesOf([](auto& o) { o.PutObj(MakeRef<Wheel>()); }));
    InputArchive(input).ObjAny(lap.guest);
    EXPECT_EQ(lap.guest, nullptr);
    EXPECT_TRUE(input.IsAtEnd());
}

TEST(ObjectHeads, DataMakesNoOtherObjects) {
    const auto headOf = [](const char* name) {
        return BytesOf([name](auto& o) {
            o.PutS32(0);
            o.PutUTF(name);
            for (const std::uint8_t part : {1, 2, 3}) o.PutU8(part);
        });
    };
    Guest::Made = 0;
    // Stranger has a description without IsData, Nobody has none, and Answer is abstract. The
    // reader gives the same message for all three.
    for (const char* name : {"Stranger", "Nobody", "Samples.Race.Answer"}) {
        EXPECT_EQ(MessageOf<IOException>([&] { Input(headOf(name)).GetObjAny(); }),
                  std::string("Can Not Resolve Type Name : ") + name);
    }
    const auto list = BytesOf([&](auto& o) {
        o.PutVS32(1);
        o.PutRawBytes(headOf("Guest"));
    });
    // Guest may be created by data, but it is no Note. The count below stays 0, so the type is
    // checked before the constructor runs, not after.
    EXPECT_THROW(Input(list).GetListAny<Note>(), InvalidCastException);
    EXPECT_THROW((Input(list).GetGenericListAny<ArrayList<Ref<Note>>, Note>()), InvalidCastException);
    EXPECT_EQ(Guest::Made, 0);

    EXPECT_THROW(Input(BytesOf([](auto& o) { o.PutObj(MakeRef<Wheel>()); })).GetObj<Answer>(),
                 InvalidCastException);
    EXPECT_THROW(Input(BytesOf([](auto& o) { o.PutObj(MakeRef<Wheel>()); })).GetExtAny(),
                 InvalidCastException);
    EXPECT_THROW(Input(BytesOf([](auto& o) {
                     o.PutS32(0);
                     o.PutUTF(nullptr);
                 })).GetObj<Guest>(),
                 ArgumentNullException);
}

TEST(ObjectHeads, UnknownTypesAreNamed) {
    EXPECT_EQ(MessageOf<IOException>([] { BytesOf([](auto& o) { o.PutObj(MakeRef<Person>()); }); }),
              "Can Not Encode Message : Samples.Race.Person");
    EXPECT_THROW(BytesOf([](auto& o) { o.PutExt(MakeRef<Wheel>()); }), InvalidCastException);

    Input input(BytesOf([](auto& o) {
        o.PutObj(MakeRef<LeaveAnswer>());
        // Neither number is registered, and -2 shows that only -1 means null. Each failing read
        // uses up just its own four bytes, so the second call sees the next number. The message
        // keeps naming the last type that was resolved, which tells where the data was still
        // readable.
        o.PutS32(0xABC);
        o.PutS32(-2);
    }));
    input.GetObjAny();
    for (const char* id : {"ABC", "FFFFFFFE"}) {
        EXPECT_EQ(
            MessageOf<IOException>([&] { input.GetObjAny(); }),
            std::string("Can Not Resolve Message : 0x") + id + " : Last Resolved = Samples.Race.LeaveAnswer");
    }
    MemoryOutputStream withoutFactory;
    // Null is written as a constant, so it needs no factory. Any other object needs one to find
    // its head.
    withoutFactory.PutObj(nullptr);
    EXPECT_THROW(withoutFactory.PutObj(MakeRef<Wheel>()), NullReferenceException);
}

TEST(ObjectHeads, ObjectsLieInsideEachOtherUpToTheLimit) {
    const auto chain = [](int length) {
        Ref<Note> note;
        // Builds from the innermost note outwards. A length of 0 gives null.
        for (; length > 0; --length) {
            const auto outer = MakeRef<Note>();
            outer->next = note;
            note = outer;
        }
        return note;
    };
    const auto bytes = BytesOf([&](auto& o) { o.PutObj(chain(256)); });
    EXPECT_NE(Input(bytes).GetObj<Note>(), nullptr);
    EXPECT_THROW(BytesOf([&](auto& o) { o.PutObj(chain(257)); }), IOException);

    // One level more than a writer allows.
    const auto deeper = BytesOf([&](auto& o) {
        // Puts a handwritten note around the 256 valid ones, with them as its next. That makes 257
        // levels, which the reader has to refuse on its own.
        o.PutS32(0);
        o.PutUTF("Samples.Race.Note");
        o.PutUTF(nullptr);
        o.PutRawBytes(bytes);
    });
    EXPECT_THROW(Input(deeper).GetObj<Note>(), IOException);

    const auto loop = MakeRef<Note>();
    // A note that contains itself has no end, and objects already written are not recognised, so
    // only the depth limit stops the writer. The reference is cleared afterwards so that the note
    // no longer holds itself.
    loop->next = loop;
    EXPECT_THROW(BytesOf([&](auto& o) { o.PutObj(loop); }), IOException);
    loop->next = nullptr;
}
