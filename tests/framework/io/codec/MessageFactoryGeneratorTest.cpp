/*
 * Checks how a MessageFactoryGenerator takes in types and finds them again by number, type or
 * name, whether they come from single calls, code tables, modules or another registry. Some types
 * are the race samples, others are bare descriptions made here. The Registry fixture routes log
 * entries into one list, so a test can check both what a call throws and what it logs. Registries
 * are created inside the tests, after SetUp has installed the logger factory.
 */
#include <gtest/gtest.h>

#include "framework/core/log/ListLogger.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/io/codec/WarpExternalizableFactory.h"
#include "tests/framework/io/codec/Race.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples::Race;

namespace {

// Makes a type that has a description but no C++ class.
const TypeInfo& Described(const char* name, std::int32_t id = 0, TypeFunction base = nullptr) {
    static constexpr auto create = [] { return Value(); };
    // Stays allocated until the process ends, so references to it remain valid. Callers keep the
    // result in a static, because the tests compare addresses and a second call would make another
    // type with the same name.
    return *new TypeInfo({.FullName = name,
                          .Id = id,
                          .Base = base,
                          .Interfaces = Types<IExternalizable>,
                          .Create = create,
                          .IsData = true});
}
const TypeInfo& First() {
    static const TypeInfo& type = Described("T.First", 1);
    return type;
}
const TypeInfo& Second() {
    static const TypeInfo& type = Described("T.Second");
    return type;
}
const TypeInfo& Derived() {
    static const TypeInfo& type = Described("T.Derived", 0, &First);
    return type;
}
template <class T>
const TypeInfo& PairOf() {
    // Each T has its own static and so its own TypeInfo. Only the Definition is common to them,
    // and the registry joins them by it.
    static const auto& type =
        *new TypeInfo({.Arguments = Types<T>, .Definition = "T.Pair`1", .Create = [] { return Value(); }});
    return type;
}
const TypeInfo& NeedsArguments() {
    static constexpr RoutineInfo constructors[] = {{}};
    static const auto& type = *new TypeInfo({.FullName = "T.NeedsArguments", .Constructors = constructors});
    return type;
}

// Collects what the registries log.
class Registry : public ::testing::Test {
protected:
    void SetUp() override {
        Log::ListLogger::SetEnableConsole(false);
        Log::LoggerFactory::SetFactory(MakeRef<Factory>(log_));
    }
    void TearDown() override { Log::LoggerFactory::SetFactory(MakeRef<Log::LoggerFactory>()); }

    // Whether an entry since the last call contains the text.
    bool WasLogged(std::string_view text) {
        // Popping empties the list, so the log of one step can be searched for one text only, with
        // a single call.
        std::vector<std::string> entries;
        log_->PopLogs(entries);
        return std::any_of(entries.begin(), entries.end(),
                           [&](const std::string& entry) { return entry.find(text) != std::string::npos; });
    }

    struct Factory : Log::LoggerFactory {
        explicit Factory(Ref<Log::ListLogger> log) : Log(std::move(log)) {}
        Ref<Log::Logger> CreateLogger(const Value&) override { return Log; }
        Ref<Log::ListLogger> Log;
    };
    Ref<Log::ListLogger> log_ = MakeRef<Log::ListLogger>("log");
};

constexpr auto kNothing = [](auto&, auto&) {};

}  // namespace

TEST_F(Registry, KeepsTheFirstOfEachType) {
    MessageFactoryGenerator registry;
    EXPECT_TRUE(registry.RegistClass(5, Second(), kNothing, kNothing));
    // This call reports success too but changes nothing: 5 stays valid and 6 leads nowhere.
    EXPECT_TRUE(registry.RegistClass(6, Second(), kNothing, kNothing));
    EXPECT_EQ(registry.GetTypeID(Second()), 5);
    EXPECT_EQ(registry.GetType(6), nullptr);

    // An id that a class declares is preferred to the given one. Derived classes inherit it.
    registry.RegistExternalizable(First(), 9);
    EXPECT_EQ(registry.GetType(1), &First());
    // Derived declares no id, so it takes 1 from First, the given 9 is not used, and the two
    // collide. Its name stays registered all the same, but without a number.
    EXPECT_EQ(MessageOf<Exception>([&] { registry.RegistExternalizable(Derived(), 9); }),
              "Duplicate Type : id = 0x1 with \"T.Derived\" - \"T.First\"");
    EXPECT_TRUE(WasLogged("Add codec Error : T.Derived"));
    EXPECT_EQ(registry.GetTypeByName("T.Derived"), &Derived());
    EXPECT_EQ(registry.GetTypeID(Derived()), 0);

    // With the id 0, a type can only be found by its name.
    registry.SetVerbose(true);
    registry.RegistExternalizable(TypeOf<Note>(), 0);
    EXPECT_TRUE(WasLogged("RegistClass : Samples.Race.Note"));
    EXPECT_EQ(registry.GetCodec(TypeOf<Note>()), nullptr);
    EXPECT_NE(registry.GetCodecByName("Samples.Race.Note"), nullptr);

    // All types that are made from one template share their id.
    registry.RegistClass(7, PairOf<int>(), kNothing, kNothing);
    EXPECT_EQ(registry.GetTypeID(PairOf<Text>()), 7);
}

TEST_F(Registry, RefusesWhatCannotTravel) {
    MessageFactoryGenerator registry;
    // In written data -1 stands for null and 0 announces a type name, so RegistClass takes neither
    // as a number. RegistExternalizable does accept 0, as Note shows in the test above.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { registry.RegistClass(-1, First(), kNothing, kNothing); },
         "Type [T.First] MessageTypeID [-1] NULL_MESSAGE_CODE !!!"},
        {[&] { registry.RegistClass(0, First(), kNothing, kNothing); },
         "Type [T.First] MessageTypeID [0] INVALID_MESSAGE_CODE !!!"},
        {[&] { registry.RegistExternalizable(Second(), -1); },
         "Type [T.Second] MessageTypeID [-1] NULL_MESSAGE_CODE !!!"},
        {[&] { registry.RegistExternalizable(TypeOf<Wheel>(), 1); },
         "Type [Samples.Race.Wheel] Not a IExternalizable !!!"},
        {[&] { registry.RegistClass(3, TypeOf<Answer>(), kNothing, kNothing); },
         "Can Not Regist Abstract Class: Samples.Race.Answer "},
    };
    for (const auto& [action, message] : cases) EXPECT_EQ(MessageOf<Exception>(action), message);
    EXPECT_TRUE(registry.AllTypes().empty());

    // A missing default constructor is only logged, with the signature that would be needed. The
    // call itself does not throw.
    registry.RegistClass(4, NeedsArguments(), kNothing, kNothing);
    EXPECT_TRUE(WasLogged("No default null arguments constructor : T.NeedsArguments\n    NeedsArguments();"));
}

TEST_F(Registry, TakesTheTablesOfACodec) {
    EXPECT_EQ(Codec()->ListAll("> "),
              "> 0x00000050 - Samples.Race.Wheel\n"
              "> 0x00000051 - Samples.Race.Lap\n"
              "> 0x00000077 - Samples.Race.Sticker\n"
              "> 0x00001234 - Samples.Race.EnterAnswer\n"
              "> 0x00001235 - Samples.Race.LeaveAnswer\n");

    MessageFactoryGenerator registry;
    // The number in a table wins over the one a type declares: First ends up under -5, not under
    // 1.
    const GenCode codes[] = {{-5, &First, nullptr, nullptr}, {8, &Second, nullptr, nullptr}};
    // The table is passed twice, so its first row already repeats. The same registry still accepts
    // the table once afterwards.
    EXPECT_THROW(registry.RegistCodeGenFields({codes, codes}), DuplicateKeyException);
    EXPECT_TRUE(WasLogged("Regist codec Error : Codec=Varnis.IO.MessageFactoryGenerator Field=T.First"));
    registry.RegistCodeGenFields({codes});
    // The list is sorted by signed ids. Their difference may overflow.
    registry.RegistClass(2147483647, TypeOf<Wheel>(), kNothing, kNothing);
    // -5 prints as 0xFFFFFFFB yet comes first. In 32 bits, the difference 2147483647 - (-5) =
    // 2147483652 wraps to a negative number, which would reverse the order.
    EXPECT_EQ(registry.ListAll(""),
              "0xFFFFFFFB - T.First\n0x00000008 - T.Second\n0x7FFFFFFF - Samples.Race.Wheel\n");
    const GenCode taken[] = {{8, &Derived, nullptr, nullptr}};
    EXPECT_THROW(registry.RegistCodeGenFields({taken}), Exception);
    EXPECT_TRUE(WasLogged("MessageTypeID=8 MessageType=T.Derived"));
}

TEST_F(Registry, FindsTheClassesOfModules) {
    const Assembly module("module", {Types<Wheel, Note, Node, Number, Sticker>});
    MessageFactoryGenerator registry;
    // The filter keeps Number out. Wheel, which RegistExternalizable refuses with an exception, is
    // passed over silently here. Note has no number and is listed under 0.
    registry.RegistExternalizableAssembly({&module},
                                          [](const TypeInfo& type) { return type != TypeOf<Number>(); });
    EXPECT_EQ(registry.ListAll(""), "0x00000000 - Samples.Race.Note\n0x00000077 - Samples.Race.Sticker\n");

    // Both types resolve to id 1, so the second one fails, and the message ends with its name.
    const Assembly broken("broken", {std::array<TypeFunction, 2>{&First, &Derived}});
    const std::string message =
        MessageOf<Exception>([&] { registry.RegistExternalizableAssembly({&broken}); });
    EXPECT_TRUE(message.ends_with("@T.Derived")) << message;
    EXPECT_EQ(registry.GetType(1), &First());
}

TEST_F(Registry, PassesItsTypesOn) {
    auto source = MakeRef<MessageFactoryGenerator>();
    source->SetArrayLimit(3);
    source->RegistExternalizable(TypeOf<Note>(), 9);
    // The new registry shares the codecs of its source, but not its settings: the limit of 3 stays
    // behind.
    const auto registry = MakeRef<MessageFactoryGenerator>(source);
    EXPECT_EQ(registry->ArrayLimit(), 65535);
    EXPECT_EQ(registry->GetCodec(9), source->GetCodec(9));
    // The codecs stay valid without their source.
    source = nullptr;
    const auto note = MakeRef<Note>();
    note->text = "x";
    EXPECT_EQ(registry->DoCloneExternal(registry, note).Cast<Note>()->text, "x");
    MemoryOutputStream output(registry);
    output.EncodeSerializable(*registry->GetCodec(9), *note);
    // The body alone, without a head: 2 bytes of length and 2 for "x", then 4 for the null next.
    EXPECT_EQ(output.Length(), 8);

    const auto warp = MakeRef<WarpExternalizableFactory>(registry);
    warp->SetUseVLQ(true);
    output.Reset();
    output.SetFactory(warp);
    // The stream has taken the setting from the warp, so 1 needs one byte.
    output.PutVS32(1);
    EXPECT_EQ(output.Length(), 1);
    EXPECT_EQ(warp->GetTypeID(TypeOf<Note>()), 9);
    EXPECT_THROW(output.SetFactory(MakeRef<WarpExternalizableFactory>(nullptr)), NullReferenceException);
}
