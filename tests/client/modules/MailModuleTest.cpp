#include "client/modules/MailModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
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

// A letter with 500 coins lies in the mailbox of everybody who is new.
class MailModuleThreads : public LobbyFixture {
protected:
    // From the row for apologies, whose text has no arguments.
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
    static Ref<Array<Text>> All(const MailModule& mails) {
        const auto keys = mails.Mails->Keys();
        return ArrayOf(std::vector<Text>(keys.begin(), keys.end()));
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
    EXPECT_FALSE(Result(bea.MailModule->DeleteMails(ArrayOf<Text>({uuid}))));

    Result(mails_.ReadMail(uuid));
    EXPECT_EQ(Coins(ann_), before + 500);
    EXPECT_TRUE(mails_.Mails->Get(uuid)->readed);
    EXPECT_EQ(mails_.UnReadCount, 0);
    Result(mails_.ReadMail(uuid));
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
    EXPECT_EQ(Result(mails_.DeleteMails(ArrayOf<Text>({last, last}))), false) << "the same one twice";
    Result(mails_.ReceivedMailAnnex(ArrayOf<Text>({last, last})));
    EXPECT_EQ(Coins(ann_), before);
    Result(mails_.ReceivedMailAnnex(ArrayOf<Text>({last})));
    EXPECT_GT(Coins(ann_), before);

    EXPECT_TRUE(Result(mails_.ReadAllMail()));
    EXPECT_EQ(Coins(ann_), before + 542);
    EXPECT_FALSE(Result(mails_.ReadAllMail()));
    EXPECT_EQ(mails_.MailSortMap.Count(), 3);
    Result(mails_.QueryTotalMails());
    EXPECT_EQ(mails_.Count, 3);
    EXPECT_EQ(mails_.UnReadCount, 0);
    EXPECT_TRUE(Result(mails_.DeleteMails(All(mails_))));
    EXPECT_EQ(mails_.Count, 0);
    EXPECT_EQ(mails_.MailSortMap.Count(), 0);
}

// The first page has those to read, the newest first, whatever else has come since.
TEST_F(MailModuleThreads, PagesBeginWithWhatIsToRead) {
    // The module asks by itself, too, when the badge comes: the letter that everybody has is here from now
    // on.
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
    // Beside the one that everybody has.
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
    server_.Advance(TimeSpan::FromDays(31));
    Result(mails_.QueryTotalMails());
    EXPECT_EQ(mails_.Count, 2) << "nothing vanishes under the player's eyes";
    KavraClient& again = Join("ann");
    Result(again.MailModule->QueryTotalMails());
    EXPECT_EQ(again.MailModule->Count, 1) << "the one without a row stays";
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
