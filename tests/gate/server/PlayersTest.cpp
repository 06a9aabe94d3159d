#include <cstring>
#include <functional>
#include <gtest/gtest.h>

#include "framework/core/CoreAssembly.h"
#include "framework/core/base/DepthLimit.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/io/IOAssembly.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/PaidOrders.schema.h"
#include "gate/server/Players.h"
#include "protocol/messages/MessagesAssembly.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/core/threading/StepUntil.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::ConsumeRecord;
using Kavra::Data::Proto::OrderDetail;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server {
namespace {

class PlayersTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        for (const Assembly* assembly : {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
    }

    const TempFolder folder_;
    const std::filesystem::path file_ = folder_ / "players.json";
};

TEST_F(PlayersTest, StayBetweenRuns) {
    Text id;
    {
        Players players(file_);
        Account& account = players.GetOrAdd("ann");
        EXPECT_TRUE(account.KnowsOrLearns("open sesame"));
        account.GateToken = account.SessionToken = "good for one run";
        Player& player = players.AddRole(account, "Ann \"一\"", 1);
        id = player.Id();
        player.Role->exp = 1LL << 60;
        auto stack = MakeRef<ItemSnap>();
        stack->num = 7;
        stack->created_time = DateTime::UtcNow();
        player.Get<Bag>().Map->Get(Bag::Bag_Key_Main)->Put("hat", stack);
        auto mail = MakeRef<Gate::Data::MailData>();
        mail->content = MailAnnexData::Create(nullptr);
        player.Get<MailBox>().Mails->Put("a", mail);
        players.Get<QuenRankInfo>().Like = 3;
        players.Save();
    }
    const std::string text = folder_.Read("players.json");
    for (const char* secret : {"open sesame", "good for one run"}) EXPECT_EQ(text.find(secret), text.npos);

    Players players(file_);
    Account& account = players.GetOrAdd("ann");
    EXPECT_FALSE(account.KnowsOrLearns("another"));
    EXPECT_TRUE(account.KnowsOrLearns("open sesame"));
    ASSERT_NE(players.Find(id), nullptr);
    const Player& player = *players.Find(id);
    EXPECT_EQ(player.Role->name, "Ann \"一\"");
    EXPECT_EQ(player.Role->exp, 1LL << 60);
    EXPECT_EQ(player.Look<Bag>().Map->Get(Bag::Bag_Key_Main)->Get("hat")->num, 7);
    EXPECT_NE(player.Look<MailBox>().Mails->Get("a")->content.As<MailAnnexData>(), nullptr);
    EXPECT_EQ(players.Get<QuenRankInfo>().Like, 3);
    EXPECT_NE(players.AddRole(account, "Bea", 1).Role->digitID, player.Role->digitID);
    EXPECT_EQ(folder_.Names(), "/players.json");
}

TEST_F(PlayersTest, ABrokenFileIsSetAside) {
    const std::string half = "{\"Accounts\":{";
    for (const std::string& broken : {half, std::string()}) {
        folder_.Write("players.json", broken);
        RecordedLog::Take();
        Players players(file_);
        EXPECT_TRUE(players.All().empty());
        EXPECT_EQ(RecordedLog::Take().size(), 1u);
        EXPECT_TRUE(players.SaveFor(std::chrono::seconds(1)));
        players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
        players.Save();
        EXPECT_EQ(Players(file_).All().size(), 1u);
    }
    EXPECT_EQ(folder_.Names(), "/players.json/players.json.broken1/players.json.broken2");
    EXPECT_EQ(folder_.Read("players.json.broken1"), half);
}

// Older servers wrote files in this form. What does not fit costs nobody else anything.
TEST_F(PlayersTest, AFileOfTheOldFormIsReadOnce) {
    folder_.Write("players.json",
                  R"({"Accounts":{"ann":{"Name":"ann","Uuid":"a","Roles":[{"Info":{"uuid":"b","name":"Ann",)"
                  R"("digitID":"10007","account_uuid":"a"},"Records":{}}]},"stray":{"Name":"stray",)"
                  R"("Uuid":"c","Roles":[]},"cid":{"Name":"cid","Uuid":"d","Roles":[{"Info":7}]},)"
                  R"("dan":{"Name":"dan","Uuid":"e","Roles":[{"Info":{}}]}},"LastDigitID":10009,)"
                  R"("Records":{"Kavra.Data.Info.QuenRankInfo":{"Like":3}}})");
    // Opening the file is enough to convert it.
    { const Players old(file_); }
    EXPECT_NE(folder_.Read("players.json").front(), '{');
    Players players(file_);
    ASSERT_NE(players.Find("b"), nullptr);
    EXPECT_EQ(players.Find("b")->Role->name, "Ann");
    EXPECT_EQ(players.Get<QuenRankInfo>().Like, 3);
    EXPECT_EQ(players.FindByUuid("c"), nullptr);
    EXPECT_FALSE(players.GetOrAdd("ann").IsDamaged);
    for (const char* const damaged : {"cid", "dan"})
        EXPECT_TRUE(players.GetOrAdd(damaged).IsDamaged) << damaged;
    EXPECT_EQ(players.AddRole(players.GetOrAdd("bea"), "Bea", 1).Role->digitID, "10010");

    folder_.Write("empty.json", "{}");
    EXPECT_TRUE(Players(folder_ / "empty.json").All().empty());
}

TEST_F(PlayersTest, APowerCutAtAnyByteLosesOneSaveAtMost) {
    Players players(file_);
    Player& ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
    Player& bea = players.AddRole(players.GetOrAdd("bea"), "Bea", 1);
    players.Save();
    const std::string before = folder_.Read("players.json");
    ann.Role->exp = bea.Role->exp = 1;
    players.Save();
    const std::string after = folder_.Read("players.json");
    ASSERT_TRUE(after.starts_with(before));

    for (std::size_t end = before.size(); end <= after.size(); end += end + 12 < after.size() ? 97 : 1) {
        // After a power cut, space that was reserved but not written contains zeros.
        for (const std::string& rest : {std::string(), std::string(after.size() - end, '\0')}) {
            folder_.Write("players.json", after.substr(0, end) + rest);
            const Players kept(file_);
            ASSERT_NE(kept.Find(ann.Id()), nullptr) << end;
            EXPECT_EQ(kept.Find(ann.Id())->Role->exp, end == after.size() ? 1 : 0) << end;
            EXPECT_EQ(kept.Find(ann.Id())->Role->exp, kept.Find(bea.Id())->Role->exp) << end;
        }
    }
    // The next save continues after the last complete one.
    folder_.Write("players.json", after.substr(0, after.size() - 5));
    Players next(file_);
    next.Find(ann.Id())->Role->exp = 2;
    next.Save();
    EXPECT_EQ(Players(file_).Find(ann.Id())->Role->exp, 2);
}

TEST_F(PlayersTest, DamageCostsNobodyElse) {
    {
        Players players(file_);
        players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
        players.AddRole(players.GetOrAdd("bea"), "Bea", 1);
        players.AddRole(players.GetOrAdd("cid"), "Cid", 1);
        players.Save();
    }
    std::string text = folder_.Read("players.json");
    text[text.find("Bea")] ^= 1;
    text[text.find("\"Last\":")] ^= 1;
    folder_.Write("players.json", text);
    RecordedLog::Take();
    {
        Players players(file_);
        EXPECT_EQ(players.All().size(), 2u);
        EXPECT_EQ(RecordedLog::Take().size(), 1u);
        EXPECT_EQ(players.AddRole(players.GetOrAdd("dan"), "Dan", 1).Role->digitID, "10004");
        players.Save();
    }
    EXPECT_EQ(Players(file_).All().size(), 3u);
    EXPECT_EQ(RecordedLog::Take().size(), 0u);
    EXPECT_EQ(folder_.Read("players.json.broken1"), text);
}

// What does not fit its field: of the role, of what services keep, and of the account as a whole.
TEST_F(PlayersTest, OnlyTheAccountWithAMisfitIsSetAside) {
    const std::pair<const char*, const char*> misfits[] = {{R"("exp":0)", R"("exp":{})"},
                                                           {R"("Mails":{)", R"("Mails":{"a":7,)"},
                                                           {R"("TimeTrial":{)", R"("TimeTrial":7,"Old":{)"},
                                                           {R"("Roles":[)", R"("Roles":[7,)"}};
    for (const auto& [fits, misfit] : misfits) {
        SCOPED_TRACE(misfit);
        std::filesystem::remove(file_);
        Text ann, bea, account;
        {
            Players players(file_);
            Player& role = players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
            role.Get<MailBox>().Mails->Put("b", MakeRef<Gate::Data::MailData>());
            role.Get<QuenRaceInfo>();
            ann = role.Id();
            account = role.Role->account_uuid;
            bea = players.AddRole(players.GetOrAdd("bea"), "Bea", 1).Id();
            players.Save();
        }
        const std::string name = "account/" + account.Str();
        std::string damaged;
        {
            Journal journal(file_);
            damaged = journal.Read().at(name);
            ASSERT_NE(damaged.find(fits), damaged.npos) << damaged;
            damaged.replace(damaged.find(fits), std::strlen(fits), misfit);
            journal.Write({{name, damaged}});
        }
        for (int start = 0; start < 2; ++start) {
            RecordedLog::Take();
            Players players(file_);
            EXPECT_EQ(RecordedLog::Take().size(), 1u);
            EXPECT_FALSE(players.GetOrAdd("bea").IsDamaged);
            EXPECT_TRUE(players.GetOrAdd("ann").IsDamaged);
            EXPECT_TRUE(players.IsNameTaken("Ann"));
            ASSERT_NE(players.Find(ann), nullptr) << "friends and clubs look for her";
            EXPECT_NE(players.Find(ann)->Look<QuenRaceInfo>().TimeTrial, nullptr) << "so does each ranking";
            players.Find(ann)->Role->exp = players.Find(bea)->Role->exp = start + 1;
            players.Save();
            // Everything is written anew.
            std::filesystem::remove(file_);
            players.Save();
            EXPECT_EQ(Journal(file_).Read().at(name), damaged);
        }
        EXPECT_EQ(Players(file_).Find(bea)->Role->exp, 2);
    }
}

// A payment stays for ever. It must not take longer to save the next one, however many there are.
TEST_F(PlayersTest, EachPaymentIsWrittenAlone) {
    const auto order = [](const std::string& id) {
        auto paid = MakeRef<OrderDetail>();
        paid->ID = id;
        paid->ProductID = "diamonds_60";
        return paid;
    };
    // As former versions kept them.
    {
        Players players(file_);
        Player& ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
        auto& orders = ann.Get<ConsumeRecord>().List = MakeRef<HashMap<Text, Ref<OrderDetail>>>();
        for (int i = 0; i < 1000; ++i) {
            const std::string id = std::to_string(i);
            orders->Put(id, order(id));
            players.Get<PaidOrders>().ByPayment->Put("paid " + id, id);
        }
        orders->Put("open", order("open"));
        players.Get<PaidOrders>().ByPayment->Put("paid by who is gone", "lost");
        players.Save();
    }
    {
        Players players(file_);
        EXPECT_FALSE(players.Has<PaidOrders>());
        EXPECT_EQ(players.All()[0]->Get<ConsumeRecord>().List->Count(), 1);
        players.Save();
        const auto before = std::filesystem::file_size(file_);
        players.KeepPayment("\"新\" 1", order("open"));
        players.Save();
        EXPECT_LT(std::filesystem::file_size(file_), before + 1000);
        // Everything is written anew.
        std::filesystem::remove(file_);
        players.Save();
    }
    const Players players(file_);
    for (const auto& [payment, id] :
         {std::pair("paid 999", "999"), {"paid by who is gone", "lost"}, {"\"新\" 1", "open"}}) {
        const auto known = players.FindPayment(payment);
        ASSERT_NE(known, nullptr) << payment;
        EXPECT_EQ(known->ID, id);
        EXPECT_EQ(known->ProductID.IsNull(), known->ID == "lost");
    }
    EXPECT_EQ(players.FindPayment("paid 1000"), nullptr);
}

// Former versions kept all clubs in one record. One of these does not fit, and one has lost its data.
TEST_F(PlayersTest, ClubsOfFormerVersionsStay) {
    Journal(file_).Write(
        {{"record/Gate.Server.ClubBook",
          R"({"Clubs":{"t":{"Data":{"uuid":"t","DigitID":1002,"CaptainID":"a","Name":"Toads","Level":3,)"
          R"("TotalScore":5600,"WeekScore":30,"Notice":"Hop!","Member":["a","b"],"MemberData":{"a":{"uuid":"a",)"
          R"("Power":2,"WeekGamePoint":30},"b":{"uuid":"b"}}},"Applicants":["c"]},"lost":{"Applicants":[]},)"
          R"("f":{"Data":{"uuid":{},"DigitID":1001,"Name":"Frogs","Level":{},"Member":["d"],"MemberData":)"
          R"({"d":7}},"Applicants":[]}},"LastDigitID":1002,"Week":2887})"}});
    RecordedLog::Take();
    for (int start = 0; start < 2; ++start) {
        Players players(file_);
        EXPECT_EQ(RecordedLog::Take().size(), start == 0 ? 2u : 0u);
        ASSERT_EQ(players.Clubs.Count(), 2);
        EXPECT_EQ((*players.Clubs.Values().begin())->Data->Name, "Frogs") << "it was founded first";
        ASSERT_TRUE(players.Clubs.ContainsKey("f")) << "its own text is damaged";
        EXPECT_NE(players.Clubs.Get("f")->Data->MemberData->Get("d"), nullptr);
        const auto toads = players.Clubs.Get("t");
        EXPECT_EQ(toads->Data->CaptainID, "a");
        EXPECT_EQ(toads->Data->TotalScore, 5600u);
        EXPECT_EQ(toads->Data->Notice, "Hop!");
        EXPECT_EQ(toads->Data->Member->Count(), 2);
        EXPECT_EQ(toads->Data->MemberData->Get("a")->WeekGamePoint, 30u);
        EXPECT_TRUE(toads->Applicants->Contains("c"));
        EXPECT_EQ(players.Look<ClubBook>().LastDigitID, 1002);
        EXPECT_EQ(players.Look<ClubBook>().Week, 2887);
    }
}

TEST_F(PlayersTest, TheFileIsCopiedOnceForADamagedClub) {
    Journal(file_).Write({{"club/t", R"({"Data":7,"Applicants":[]})"}});
    for (int start = 0; start < 2; ++start) Players(file_).Save();
    EXPECT_EQ(folder_.Names(), "/players.json/players.json.broken1");
}

// The services look up each member, the data of each one, and the leader.
TEST_F(PlayersTest, TheFieldsOfAClubFitEachOther) {
    const std::string text =
        R"({"Data":{"uuid":"t","DigitID":1001,"CaptainID":"a","Name":"Toads","Member":["a","b","c"],)"
        R"("MemberData":{"a":{"uuid":"a","Power":2,"WeekScore":7},"b":{"uuid":"b"},"c":{"uuid":"c","Power":1}}}})";
    struct Damage {
        const char *Fits, *Misfit, *Leader;
        int Members = 3;
    };
    const Damage damages[] = {{R"("CaptainID":"a")", R"("CaptainID":"x")", "a"},
                              {R"("CaptainID":"a",)", "", "a"},
                              {R"(["a",)", "[", "c", 2},
                              {R"(["a","b")", R"(["a","a")", "a", 2},
                              {R"("b","c"])", R"("b",null,"c"])", "a"},
                              {R"({"uuid":"b"})", "null", "a"},
                              {R"({"uuid":"b"})", R"({"uuid":"x"})", "a"},
                              {R"("Power":1)", R"("Power":2)", "a"}};
    for (const auto& [fits, misfit, leader, members] : damages) {
        SCOPED_TRACE(std::string(fits) + " -> " + misfit);
        std::filesystem::remove(file_);
        std::string damaged = text;
        damaged.replace(damaged.find(fits), std::strlen(fits), misfit);
        Journal(file_).Write({{"club/t", damaged}});
        std::string mended;
        for (int start = 0; start < 2; ++start) {
            Players players(file_);
            const auto club = players.Clubs.Get("t");
            ASSERT_NE(club, nullptr);
            EXPECT_EQ(club->Data->CaptainID, leader);
            EXPECT_EQ(club->Data->Member->Count(), members);
            EXPECT_EQ(club->Data->MemberData->Count(), members);
            for (const Text& id : *club->Data->Member) {
                const auto member = club->Data->MemberData->Get(id);
                ASSERT_NE(member, nullptr) << id.Str();
                EXPECT_EQ(member->uuid, id);
                EXPECT_EQ(member->Power == ClubPositions::Leader, id == leader) << id.Str();
            }
            players.Save();
            if (start == 0) mended = folder_.Read("players.json");
        }
        EXPECT_EQ(folder_.Read("players.json"), mended);
    }
}

TEST_F(PlayersTest, ATextThatIsNoObjectCostsNobodyElse) {
    for (const char* const text : {"7", "null", "[]", "{"}) {
        SCOPED_TRACE(text);
        for (const char* const name : {"players.json", "players.json.broken1"})
            std::filesystem::remove(folder_ / name);
        Text ann;
        {
            Players players(file_);
            ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1).Id();
            players.Save();
        }
        {
            Journal journal(file_);
            journal.Read();
            journal.Write({{"club/f", R"({"Data":{"DigitID":1007,"Member":[],"MemberData":{}}})"},
                           {"club/t", text},
                           {"record/Gate.Server.ClubBook", text},
                           {"record/Gate.Server.RoleNumbers", text},
                           {"account/b", text}});
        }
        for (int start = 0; start < 2; ++start) {
            RecordedLog::Take();
            Players players(file_);
            EXPECT_EQ(RecordedLog::Take().size(), start == 0 ? 5u : 1u) << "the account stays as it is";
            EXPECT_NE(players.Find(ann), nullptr);
            EXPECT_EQ(players.Clubs.Count(), 1);
            EXPECT_EQ(players.Look<ClubBook>().LastDigitID, 1007);
            EXPECT_EQ(players.Look<RoleNumbers>().Last, 10001);
            players.Save();
        }
        EXPECT_EQ(folder_.Names(), "/players.json/players.json.broken1");
    }
}

// There may be hundreds of clubs, and one of them changes all the time.
TEST_F(PlayersTest, EachClubIsWrittenAlone) {
    Players players(file_);
    for (const char* const uuid : {"t", "f"}) {
        const auto club = MakeRef<KeptClub>();
        club->Data = MakeRef<ClubData>();
        club->Data->uuid = uuid;
        club->Data->Member = MakeRef<ArrayList<Text>>();
        club->Data->MemberData = MakeRef<HashMap<Text, Ref<ClubMemberData>>>();
        players.Clubs.Put(uuid, club);
    }
    players.Clubs.Get("t")->Data->Notice = std::string(10'000, 'a');
    players.Save();
    const auto before = std::filesystem::file_size(file_);
    players.Clubs.Get("f")->Data->WeekScore = 1;
    players.Save();
    EXPECT_LT(std::filesystem::file_size(file_), before + 1000);
    players.Clubs.Remove("t");
    players.TouchClub("t");
    EXPECT_TRUE(players.SaveFor(std::chrono::seconds(1)));
    players.Save();
    const Players kept(file_);
    EXPECT_EQ(kept.Clubs.Count(), 1);
    EXPECT_EQ(kept.Clubs.Get("f")->Data->WeekScore, 1u);
}

// Who has paid must not hear that this is on the disk.
TEST_F(PlayersTest, WhatCannotBeSavedCostsNobodyElse) {
    Players players(file_);
    Account& ann = players.GetOrAdd("ann");
    players.AddRole(ann, "Ann", 1);
    Player& bea = players.AddRole(players.GetOrAdd("bea"), "Bea", 1);
    players.Save();
    Value deep;
    for (int i = 0; i <= DepthLimit; ++i) {
        const auto outer = MakeRef<HashMap<Text, Value>>();
        outer->Put("inside", deep);
        deep = outer;
    }
    (*ann.Roles)[0]->Records->Put("deep", deep);
    bea.Role->exp = 1;
    players.Touch(ann.Uuid);
    bea.Touch();
    std::string told;
    players.WhenSaved([&] { told += "lost"; });
    RecordedLog::Take();
    EXPECT_TRUE(players.SaveFor(std::chrono::seconds(1)));
    const auto log = RecordedLog::Take();
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].find("account/" + ann.Uuid.Str()), std::string::npos);
    players.WhenSaved([&] { told += "kept"; });
    EXPECT_TRUE(players.SaveFor(std::chrono::seconds(1)));
    players.Save();
    EXPECT_EQ(told, "kept");
    const Players kept(file_);
    EXPECT_EQ(kept.All().size(), 2u);
    EXPECT_EQ(kept.Find(bea.Id())->Role->exp, 1);
}

TEST_F(PlayersTest, AFailedSaveIsTriedAgain) {
    const std::filesystem::path later = folder_ / "later";
    folder_.Write("later", "in its way");
    Players players(later / "players.json");
    players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
    RecordedLog::Take();
    players.Save();
    EXPECT_EQ(RecordedLog::Take().size(), 1u);
    std::filesystem::remove(later);
    StepUntil([&] { return std::filesystem::exists(later / "players.json"); }, [] {});
    EXPECT_EQ(Players(later / "players.json").All().size(), 1u);
}

// Somebody may delete the file, or put back an old copy.
TEST_F(PlayersTest, WhateverHappensToTheFileAllAreWrittenAnew) {
    Players players(file_);
    const Text ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1).Id();
    players.Save();
    const std::string old = folder_.Read("players.json");
    const Text bea = players.AddRole(players.GetOrAdd("bea"), "Bea", 1).Id();
    players.Save();
    const std::string longer = folder_.Read("players.json") + old;
    // At once: the journal may just look at the file.
    const auto putBack = [&](const std::string& text) {
        folder_.Write("copy", text);
        std::filesystem::rename(folder_ / "copy", file_);
    };
    const std::function<void()> accidents[] = {
        [&] { std::filesystem::remove(file_); }, [&] { std::filesystem::remove_all(folder_.Path()); },
        [&] { putBack(""); }, [&] { putBack(old); }, [&] { putBack(old + longer); }};
    for (const auto& happen : accidents) {
        RecordedLog::Take();
        happen();
        // A server calls SaveFor all the time, even if nobody plays.
        const auto isThere = [&] {
            EXPECT_TRUE(players.SaveFor(std::chrono::seconds(1)));
            if (!std::filesystem::exists(file_)) return false;
            const std::string text = folder_.Read("players.json");
            return text.find("\"Ann\"") != text.npos && text.find("\"Bea\"") != text.npos &&
                   text != old + longer;
        };
        StepUntil(isThere, [] {});
        EXPECT_EQ(RecordedLog::Take().size(), 1u);
        const Players kept(file_);
        EXPECT_NE(kept.Find(ann), nullptr);
        EXPECT_NE(kept.Find(bea), nullptr);
    }
    EXPECT_EQ(folder_.Read("players.json.broken1"), old);
    EXPECT_EQ(folder_.Read("players.json.broken2"), old + longer);
}

TEST_F(PlayersTest, NobodyElseReadsTheFile) {
    const auto modeOf = [&] { return std::filesystem::status(file_).permissions(); };
    constexpr auto kMine = static_cast<std::filesystem::perms>(0600);
    {
        Players players(file_);
        players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
        players.Save();
    }
    EXPECT_EQ(modeOf(), kMine);
    std::filesystem::permissions(file_, static_cast<std::filesystem::perms>(0644));
    const Players players(file_);
    EXPECT_EQ(modeOf(), kMine);
}

// However long a server runs, the size of its file depends only on its players.
TEST_F(PlayersTest, OldTextsGoByThemselves) {
    Players players(file_);
    Player& ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
    const Text bea = players.AddRole(players.GetOrAdd("bea"), "Bea", 1).Id();
    players.Save();
    const std::string megabytes(2 << 20, 'a');
    for (int i = 0; i < 5; ++i) {
        ann.Role->role_sign = megabytes + std::to_string(i);
        players.Save();
        EXPECT_LT(std::filesystem::file_size(file_), 9u << 20);
    }
    const Players kept(file_);
    EXPECT_EQ(kept.Find(ann.Id())->Role->role_sign, ann.Role->role_sign);
    EXPECT_NE(kept.Find(bea), nullptr);
}

// The disk may have room for new texts, but not for a second file. A folder in its place has the same effect.
TEST_F(PlayersTest, WhatIsNewIsKeptAlsoWhenOldTextsCannotGo) {
    Players players(file_);
    Player& ann = players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
    players.Save();
    std::filesystem::create_directory(folder_ / "players.json.unfinished");
    const std::string megabytes(2 << 20, 'a');
    for (int i = 0; i < 6; ++i) {
        ann.Role->role_sign = megabytes + std::to_string(i);
        players.Save();
    }
    EXPECT_TRUE(Players(file_).Find(ann.Id())->Role->role_sign == ann.Role->role_sign);
}

TEST_F(PlayersTest, OnlyTheNewestAccountsWithoutARoleAreRemembered) {
    Players players(file_);
    Account& busy = players.GetOrAdd("busy");
    busy.Sessions = 1;
    players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
    const Text first = players.GetOrAdd("0").Uuid;
    for (int i = 1; i < 21'000; ++i) players.GetOrAdd(std::to_string(i));
    EXPECT_EQ(players.FindByUuid(first), nullptr);
    EXPECT_EQ(players.FindByUuid(busy.Uuid), &busy);
    EXPECT_EQ(players.GetOrAdd("ann").Roles->Count(), 1);
    players.Save();
    const std::string text = folder_.Read("players.json");
    EXPECT_EQ(text.find("busy"), text.npos);
}

}  // namespace
}  // namespace Gate::Server
