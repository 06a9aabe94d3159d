#include "client/modules/MailModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/net/BadWay.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Gate::Data::MailData;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::MailModule;

// Each new player has a letter with 500 coins.
class MailModuleThreads : public LobbyFixture {
protected:
    // Sends a letter from the row for apologies, whose text has no arguments.
    void Send(const KavraClient& to, Gate::Server::Goods attached = {}) {
        WithPlayer(to, [&](Player& player) { Gate::Server::Mails::Send(player, 7, attached); });
    }
    std::int64_t Coins(const KavraClient& client) {
        std::int64_t coins = 0;
        WithPlayer(client, [&](Player& player) { coins = Gate::Server::Bags::Count(player, 2); });
        return coins;
    }
    std::int32_t Badge(const KavraClient& client) {
        std::int32_t badge = 0;
        WithPlayer(client, [&](Player& player) {
            badge = Gate::Server::Flags::Get(player, Gate::Server::Mails::kBadge);
        });
        return badge;
    }
    static Ref<Array<Text>> Taken(const MailModule& mails) {
        std::vector<Text> taken;
        for (const auto& [uuid, mail] : *mails.Mails)
            if (mail->readed) taken.push_back(uuid);
        return ArrayOf(taken);
    }

    KavraClient& ann_ = Join("ann");
    MailModule& mails_ = *ann_.MailModule;
};

TEST_F(MailModuleThreads, ReadingTakesWhatIsAttachedOnce) {
    const std::int64_t before = Coins(ann_);
    Result(mails_.QueryMails(0));
    ASSERT_EQ(mails_.Mails->Count(), 1);
    const Text uuid = *mails_.Mails->Keys().begin();
    EXPECT_EQ(mails_.Count, 1);
    EXPECT_EQ(mails_.UnReadCount, 1);
    EXPECT_EQ(Badge(ann_), 1);
    Result(mails_.OpenMail(uuid));
    EXPECT_TRUE(mails_.Mails->Get(uuid)->opened);
    EXPECT_EQ(Badge(ann_), 2);
    EXPECT_EQ(Coins(ann_), before);

    KavraClient& bea = Join("bea");
    Result(bea.MailModule->ReadMail(uuid));
    Result(bea.MailModule->ReceivedMailAnnex(ArrayOf<Text>({uuid})));
    EXPECT_EQ(bea.MailModule->last_ReadMailResponse->s2c_code, 500) << "not hers";
    EXPECT_EQ(bea.MailModule->last_MailAnnexReceiveResponse->s2c_code, 500);
    Result(bea.MailModule->DeleteMails(ArrayOf<Text>({uuid})));

    EXPECT_FALSE(Result(mails_.DeleteMails(ArrayOf<Text>({uuid})))) << "there are coins in it";
    Result(mails_.ReadMail(uuid));
    EXPECT_EQ(Coins(ann_), before + 500);
    EXPECT_TRUE(mails_.Mails->Get(uuid)->readed);
    EXPECT_EQ(mails_.UnReadCount, 0);
    // Changes the letter as if the answer had been lost.
    mails_.Mails->Get(uuid)->readed = false;
    mails_.UnReadCount = 1;
    Result(mails_.ReadMail(uuid));
    EXPECT_TRUE(mails_.Mails->Get(uuid)->readed);
    Result(mails_.ReceivedMailAnnex(ArrayOf<Text>({uuid})));
    EXPECT_EQ(mails_.last_ReadMailResponse->s2c_code, KavraResponse::CODE_ERROR_HaveClaim);
    EXPECT_EQ(mails_.last_MailAnnexReceiveResponse->s2c_code, KavraResponse::CODE_ERROR_HaveClaim);
    EXPECT_EQ(Coins(ann_), before + 500);
    EXPECT_EQ(mails_.UnReadCount, 0);
}

TEST_F(MailModuleThreads, AnnexesComeBeforeReadingOrWithAllOthers) {
    Result(mails_.QueryMails(0));
    int refreshed = 0;
    const Subscription subscription = mails_.RefreshMailNotification.Subscribe([&] { ++refreshed; });
    Send(ann_, {2, 40});
    Send(ann_, {2, 2});
    Until([&] { return refreshed == 2; });
    const std::int64_t before = Coins(ann_);
    const Text last = mails_.SortedMail().rbegin()->second;
    Result(mails_.ReceivedMailAnnex(ArrayOf<Text>({last, last})));
    const std::int64_t taken = Coins(ann_) - before;
    EXPECT_TRUE(taken == 500 || taken == 40 || taken == 2) << "once, though it was asked for twice";

    // Letters that were taken before, or are gone, hold up no other.
    const Text first = *mails_.Mails->Keys().begin();
    Result(mails_.ReadMail(first));
    mails_.Mails->Get(first)->readed = false;
    const auto stray = MakeRef<MailData>();
    stray->uuid = "gone";
    mails_.Mails->Put(stray->uuid, stray);
    EXPECT_TRUE(Result(mails_.ReadAllMail()));
    EXPECT_EQ(Coins(ann_), before + 542);
    EXPECT_FALSE(Result(mails_.ReadAllMail()));
    Result(mails_.QueryTotalMails());
    EXPECT_EQ(mails_.Count, 3);
    EXPECT_EQ(mails_.UnReadCount, 0);
    EXPECT_TRUE(Result(mails_.DeleteMails(Taken(mails_))));
    EXPECT_EQ(mails_.MailSortMap.Count(), 0);
    Result(mails_.QueryTotalMails());
    EXPECT_EQ(mails_.Count, 0);
}

// The first page has the unread letters, the newest first, whatever else has come since.
TEST_F(MailModuleThreads, PagesBeginWithWhatIsToRead) {
    // The module asks by itself, too, when the badge comes. From here on, the letter that everybody has is
    // there.
    Result(mails_.QueryMails(0));
    for (int i = 0; i < 12; ++i) {
        server_.Advance(TimeSpan::FromMinutes(1));
        Send(ann_);
    }
    Until([&] { return mails_.Mails->Count() == 13; });
    const Text newest = mails_.SortedMail().rbegin()->second;
    Result(mails_.ReadMail(newest));
    const auto page = [&](std::uint32_t start) {
        Result(mails_.QueryMails(start));
        return mails_.last_QueryMailsResponse->mails;
    };
    const auto first = page(0);
    ASSERT_EQ(first->Count(), 10);
    for (const auto& mail : *first) EXPECT_FALSE(mail->readed);
    EXPECT_GT((*first)[0]->utcTime, (*first)[9]->utcTime);
    const auto second = page(10);
    ASSERT_EQ(second->Count(), 3);
    EXPECT_EQ((*second)[2]->uuid, newest);
    EXPECT_EQ(page(20)->Count(), 0);
    EXPECT_EQ(page(~0u), nullptr);
    EXPECT_EQ(mails_.SortedMail().begin()->second, newest) << "in the module the read one comes first";
    EXPECT_EQ(mails_.MailSortMap.Count(), 13);
}

// A player who claims and deletes between two pages, or does not hear of some letters, still gets all.
TEST_F(MailModuleThreads, NoneIsLeftOutWhateverHappensBetweenTwoPages) {
    int number = 0;
    const auto fill = [&] {
        WithPlayer(ann_, [&](Player& player) {
            player.Get<Gate::Server::MailBox>().Mails->Clear();
            for (int i = 0; i < 120; ++i) {
                const auto mail = MakeRef<MailData>();
                const auto content = MakeRef<MessageDataEx>();
                content->mail_type = MessageDataEx_MessageType::Mail;
                mail->content = content;
                mail->uuid = "letter" + std::to_string(++number);
                mail->utcTime = player.Lobby().Clock.Now() + TimeSpan::FromSeconds(number * 7 % 120);
                mail->readed = i % 5 == 0;
                player.Get<Gate::Server::MailBox>().Mails->Put(mail->uuid, mail);
            }
        });
    };
    const auto first = [&](bool isRead) {
        std::vector<Text> found;
        for (const auto& [uuid, mail] : *mails_.Mails)
            if (mail->readed == isRead && found.size() < 30) found.push_back(uuid);
        return ArrayOf(found);
    };
    const struct {
        const char* Name;
        std::function<void()> Between;
    } cases[] = {{"nothing", [] {}},
                 {"all are read", [&] { Result(mails_.ReadAllMail()); }},
                 {"one is read", [&] { Result(mails_.ReadMail((*first(false))[0])); }},
                 {"some are deleted", [&] { Result(mails_.DeleteMails(first(true))); }}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Name);
        // The module asks by itself, too, when the badge changes. By now, that is answered.
        Result(mails_.QueryMails(0));
        fill();
        mails_.Mails->Clear();
        mails_.MailSortMap.Clear();
        Result(mails_.QueryMails(0));
        EXPECT_EQ(mails_.Mails->Count(), 10);
        for (int pages = 0; mails_.HasMore() && pages < 50; ++pages) {
            test.Between();
            Result(mails_.QueryMore());
        }
        EXPECT_FALSE(mails_.HasMore());
        EXPECT_EQ(mails_.Mails->Count(), mails_.Count);
    }
}

TEST_F(MailModuleThreads, ALetterThatComesAgainIsListedOnce) {
    const auto push = [&](bool isRead, MessageDataEx_MessageType type) {
        const auto notify = MakeRef<NewMailComingNotify>();
        const auto mail = notify->Mail = MakeRef<MailData>();
        const auto content = MakeRef<MessageDataEx>();
        content->mail_type = type;
        mail->uuid = "letter";
        mail->readed = isRead;
        mail->content = content;
        WithPlayer(ann_, [&](Player& player) { player.Push(notify); });
    };
    // These letters come beside the one that everybody has.
    Result(mails_.QueryMails(0));
    push(false, MessageDataEx_MessageType::Mail);
    push(false, MessageDataEx_MessageType::ClubNotify);
    push(true, MessageDataEx_MessageType::Mail);
    Until([&] {
        const auto letter = mails_.Mails->Get("letter");
        return letter && letter->readed;
    });
    EXPECT_EQ(mails_.Mails->Count(), 2);
    ASSERT_EQ(mails_.MailSortMap.Count(), 2);
    EXPECT_EQ(mails_.MailSortMap.Get("00letter"), "letter");
}

// Letters are taken one by one and all together, with room in the bag and without.
TEST_F(MailModuleThreads, PresentsArriveOnceWhereverTheConnectionIsCut) {
    using Gate::Data::Protocol::ClientEnterGateResponse;
    constexpr std::int32_t kThing = 2014;
    clients_.push_back(manager_->CreateClient());
    KavraClient& bea = *clients_.back();
    MailModule& mails = *bea.MailModule;
    Ref<ClientEnterGateResponse> gate;
    const Subscription entered = bea.OnGateEntered.Subscribe([&](const auto& answer) { gate = answer; });
    Enter(bea, "bea");
    const Text role = bea.CharacterModule->GetRoleId();

    Net::BadWay way(server_.GamePort());
    gate->s2c_connectPort = way.Port();
    const auto enter = [&] {
        bea.Disconnect();
        // So many logins would be refused otherwise.
        server_.WithPlayers([](Gate::Server::Players& players) {
            Gate::Server::Account& account = players.GetOrAdd("bea");
            account.Work = account.Heard = Gate::Server::Budget(1000, 1000);
        });
        ASSERT_EQ(Result(bea.ConnectServerAsync())->s2c_code, 200);
        Result(bea.CharacterModule->C2S_CharacterEnterGameRequest(role, ""));
    };
    const auto send = [&] {
        const auto thing = MakeRef<ItemSnap>();
        thing->template_id = kThing;
        thing->num = 1;
        const auto things = MakeRef<ArrayList<Ref<ItemSnap>>>();
        things->Add(thing);
        const auto content = MakeRef<MessageDataEx>();
        content->annex = MailAnnexData::Create(things);
        const auto mail = MakeRef<MailData>();
        mail->content = content;
        WithPlayer(bea, [&](Player& player) { Gate::Server::Mails::Send(player, mail); });
        return mail->uuid;
    };
    const auto held = [&] {
        std::int64_t all = 0;
        WithPlayer(bea, [&](Player& player) {
            all = Gate::Server::Bags::Count(player, kThing);
            for (const auto& mail : player.Get<Gate::Server::MailBox>().Mails->Values()) {
                const auto content = mail->content.As<MessageDataEx>();
                const auto annex = content ? content->annex.As<MailAnnexData>() : nullptr;
                if (annex == nullptr || annex->Award) continue;
                for (const auto& stack : *annex->AnnexList)
                    if (stack->template_id == kThing) all += stack->num;
            }
        });
        return all;
    };

    enter();
    Result(mails.QueryMails(0));
    Result(mails.ReadAllMail());
    std::int64_t sent = 0;
    for (const bool isFull : {false, true}) {
        for (const bool isTogether : {false, true}) {
            for (const bool isOfClients : {false, true}) {
                // Each login takes its time. So the four ways share every eighth byte among them.
                std::int64_t bytes = 8 * (2 * isFull + isTogether);
                for (bool isCut = true; isCut; bytes += 32) {
                    SCOPED_TRACE(bytes);
                    ++sent;
                    const Text uuid = send();
                    Until([&] { return mails.Mails->ContainsKey(uuid); });
                    const std::int32_t capacity = std::exchange(Bag::MaxCapacity, isFull ? 0 : 1000);
                    way.Await({.After = bytes, .IsOfClients = isOfClients});
                    const auto take = [&]() -> Task<> {
                        if (isTogether)
                            co_await mails.ReadAllMail();
                        else
                            co_await mails.ReadMail(uuid);
                    };
                    const Task<> taken = take();
                    Until([&] { return taken.IsCompleted(); });
                    isCut = !mails.Mails->Get(uuid)->readed;
                    way.Await({});
                    enter();
                    ASSERT_EQ(held(), sent);
                    Result(take());
                    ASSERT_TRUE(mails.Mails->Get(uuid)->readed);
                    ASSERT_EQ(held(), sent);
                    Bag::MaxCapacity = capacity;
                    ASSERT_TRUE(Result(mails.DeleteMails(Taken(mails))));
                }
                EXPECT_GT(bytes, isOfClients ? 20 : 50);
            }
        }
    }
}

TEST_F(MailModuleThreads, LettersFromTheSystemSaySoAndGoWithTime) {
    WithPlayer(ann_, [](Player& player) {
        const auto mail = MakeRef<MailData>();
        mail->from = player.Id();
        mail->content = MakeRef<MessageDataEx>();
        Gate::Server::Mails::Send(player, mail);
    });
    Result(mails_.QueryMails(0));
    const auto letters = mails_.Mails->Values();
    EXPECT_EQ(
        std::count_if(letters.begin(), letters.end(), [](const auto& mail) { return mail->from == "系统"; }),
        1);
    // A letter with coins, and another one from the same row.
    Send(ann_, {2, 40});
    Send(ann_);
    server_.Advance(TimeSpan::FromDays(61));
    // Those with what she has earned and not taken, day by day, do not matter here.
    WithPlayer(ann_, [](Player& player) {
        auto& mails = *player.Get<Gate::Server::MailBox>().Mails;
        const std::vector<Text> all(mails.Keys().begin(), mails.Keys().end());
        for (const Text& uuid : all)
            if (mails.Get(uuid)->alias == "14") mails.Remove(uuid);
    });
    Result(mails_.QueryTotalMails());
    EXPECT_EQ(mails_.Count, 4) << "nothing vanishes under the player's eyes";
    KavraClient& again = Join("ann");
    Result(again.MailModule->QueryMails(0));
    EXPECT_EQ(again.MailModule->Count, 3) << "nor what has no row, or goods inside";
    const std::int64_t before = Coins(again);
    EXPECT_TRUE(Result(again.MailModule->ReadAllMail()));
    EXPECT_EQ(Coins(again), before + 540);
    KavraClient& last = Join("ann");
    Result(last.MailModule->QueryTotalMails());
    EXPECT_EQ(last.MailModule->Count, 1);
}

// This also holds for letters that come while the player is away.
TEST_F(MailModuleThreads, LettersSpeakTheLanguageInWhichOnePlays) {
    const auto newest = [](const KavraClient& client) {
        return client.MailModule->Mails->Get(client.MailModule->SortedMail().rbegin()->second)->title;
    };
    const auto join = [&](const char* language) -> KavraClient& {
        manager_->ClientInfo->region = language;
        KavraClient& client = Join("bea");
        Result(client.MailModule->QueryMails(0));
        return client;
    };
    KavraClient& first = join("zh_cn");
    EXPECT_EQ(newest(first), "欢迎来到小镇");
    first.Disconnect();
    server_.Advance(TimeSpan::FromMinutes(1));
    Send(first);
    EXPECT_EQ(newest(join("en")), "对不起，我们绊了一跤");
    server_.Advance(TimeSpan::FromMinutes(1));
    Send(first);
    EXPECT_EQ(newest(join("what the server does not speak")), "Sorry, we tripped");
    manager_->ClientInfo->region = "en";
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.MailModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(Mail, EveryCallThreads,
                         testing::Values(Calls{
                             {"QueryTotalMails", Ask<&MailModule::QueryTotalMails>()},
                             {"QueryMails", Ask<&MailModule::QueryMails>(0)},
                             {"ReadMail", Ask<&MailModule::ReadMail>("a")},
                             {"ReadAllMail",
                              [](KavraClient& client) {
                                  client.MailModule->Mails->Put("a", MakeRef<MailData>());
                                  return client.MailModule->ReadAllMail();
                              }},
                             {"OpenMail", Ask<&MailModule::OpenMail>("a")},
                             {"DeleteMails", Ask<&MailModule::DeleteMails>(nullptr)},
                             {"ReceivedMailAnnex", Ask<&MailModule::ReceivedMailAnnex>(nullptr)},
                         }));

}  // namespace
}  // namespace Kavra::Client
