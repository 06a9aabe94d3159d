#pragma once

#include <cstdint>
#include <map>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/mail/Mails.schema.h"

namespace Kavra::Client::Modules {

// The player's letters: pages of them that were asked for, and new ones as they come. Other mails, such as
// those of clubs and applications of friends, are left out.
class MailModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using MailData = Gate::Data::MailData;

    explicit MailModule(KavraClient& client);

    // By their uuid.
    Ref<Varnis::HashMap<Text, Ref<MailData>>> Mails = Varnis::MakeRef<Varnis::HashMap<Text, Ref<MailData>>>();
    // The uuid of each letter, by its GetSortKey.
    Varnis::HashMap<Text, Text> MailSortMap;
    // How many mails the server has in all.
    std::int64_t Count = 0;
    std::int64_t UnReadCount = 0;
    // The size of a page.
    Int32 QueryCount = 10;

    // Raised when letters have come.
    Varnis::Event<> RefreshMailNotification;

    // Read letters come before the others, and older ones before newer ones.
    static Text GetSortKey(const MailData& mail);
    std::map<Text, Text> SortedMail() const;

    Task<> QueryTotalMails();
    // Asks for a page, and for the totals. Letters to read come first, and new ones before old ones.
    Task<> QueryMails(std::uint32_t start);
    // Whether the server may have letters that are not here.
    bool HasMore() const noexcept { return known_ < Count; }
    // Asks for the next of these letters, also when some were read or deleted since the last page came. False
    // when the server refuses.
    Task<bool> QueryMore();
    // Asks for all unread letters.
    Task<> QueryUnread();
    // Takes what is attached, and marks the letter as read. Does so, too, when the attachment was taken
    // before.
    Task<> ReadMail(Text uuid);
    // Reads all letters that are here. False when none is unread, or the server refuses.
    Task<bool> ReadAllMail();
    Task<> OpenMail(Text uuid);
    Task<bool> DeleteMails(Ref<Varnis::Array<Text>> uuids);
    // Takes what is attached and leaves the letters unread.
    Task<> ReceivedMailAnnex(Ref<Varnis::Array<Text>> uuid);

    Ref<Gate::Data::Protocol::QueryTotalMailsRequest> last_QueryTotalMailsRequest =
        Varnis::MakeRef<Gate::Data::Protocol::QueryTotalMailsRequest>();
    Ref<Gate::Data::Protocol::QueryTotalMailsResponse> last_QueryTotalMailsResponse;
    Ref<Gate::Data::Protocol::QueryMailsRequest> last_QueryMailsRequest =
        Varnis::MakeRef<Gate::Data::Protocol::QueryMailsRequest>();
    Ref<Gate::Data::Protocol::QueryMailsResponse> last_QueryMailsResponse;
    Ref<Gate::Data::Protocol::DeleteMailRequest> last_DeleteMailRequest =
        Varnis::MakeRef<Gate::Data::Protocol::DeleteMailRequest>();
    Ref<Gate::Data::Protocol::DeleteMailResponse> last_DeleteMailResponse;
    Ref<Gate::Data::Protocol::ReadMailRequest> last_ReadMailRequest =
        Varnis::MakeRef<Gate::Data::Protocol::ReadMailRequest>();
    Ref<Gate::Data::Protocol::ReadMailResponse> last_ReadMailResponse;
    Ref<Gate::Data::Protocol::OpenMailContentRequest> last_OpenMailContentRequest =
        Varnis::MakeRef<Gate::Data::Protocol::OpenMailContentRequest>();
    Ref<Gate::Data::Protocol::OpenMailContentResponse> last_OpenMailContentResponse;
    Ref<Data::Info::ReadAllMailRequest> last_ReadAllMailRequest =
        Varnis::MakeRef<Data::Info::ReadAllMailRequest>();
    Ref<Data::Info::ReadAllMailResponse> last_ReadAllMailResponse;
    Ref<Data::Info::MailAnnexReceiveRequest> last_MailAnnexReceiveRequest =
        Varnis::MakeRef<Data::Info::MailAnnexReceiveRequest>();
    Ref<Data::Info::MailAnnexReceiveResponse> last_MailAnnexReceiveResponse;

protected:
    void Disposing() override;

private:
    bool Keep(const Ref<MailData>& mail);
    void MarkRead(const Text& uuid);
    Task<bool> Query(std::int64_t start, Int32 limit);

    // How many letters from the beginning of the server's list are here at least. The list begins with unread
    // letters: when one is read or deleted, those behind it move up by one.
    std::int64_t known_ = 0;
};

}  // namespace Kavra::Client::Modules
