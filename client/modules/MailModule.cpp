#include "client/modules/MailModule.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

namespace {

// Larger than the first page: players who scroll that far have many letters.
constexpr std::int32_t kNextPage = 50;
// Servers take no endless lists. Whoever has more letters needs a second tap.
constexpr std::size_t kMostAtOnce = 1000;

}  // namespace

MailModule::MailModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<NewMailComingNotify>([this](const Ref<NewMailComingNotify>& push) {
        if (push->Mail == nullptr || !MessageDataEx::IsLetter(*push->Mail)) return;
        Keep(push->Mail);
        RefreshMailNotification();
    });
}

void MailModule::Disposing() {
    Drop(Mails);
    Drop(last_QueryTotalMailsRequest, last_QueryMailsRequest, last_DeleteMailRequest, last_ReadMailRequest,
         last_MailAnnexReceiveRequest);
    Drop(last_QueryTotalMailsResponse, last_QueryMailsResponse, last_DeleteMailResponse,
         last_ReadMailResponse, last_MailAnnexReceiveResponse);
}

// ---- What is here

Text MailModule::GetSortKey(const MailData& mail) {
    return (mail.readed ? "0" : "1") + std::to_string(mail.utcTime.Ticks()) + mail.uuid.Str();
}

std::map<Text, Text> MailModule::SortedMail() const {
    std::map<Text, Text> sorted;
    for (const auto& [key, uuid] : MailSortMap) sorted.emplace(key, uuid);
    return sorted;
}

// Returns whether the letter is new here.
bool MailModule::Keep(const Ref<MailData>& mail) {
    const auto known = Mails->Get(mail->uuid);
    // The letter may have been read meanwhile, and has another key then.
    if (known) MailSortMap.Remove(GetSortKey(*known));
    Mails->Put(mail->uuid, mail);
    MailSortMap.Put(GetSortKey(*mail), mail->uuid);
    return !known;
}

void MailModule::MarkRead(const Text& uuid) {
    const auto mail = Mails->Get(uuid);
    if (mail == nullptr || mail->readed) return;
    MailSortMap.Remove(GetSortKey(*mail));
    mail->readed = true;
    MailSortMap.Put(GetSortKey(*mail), mail->uuid);
    --UnReadCount;
    if (HasMore() && known_ > 0) --known_;
}

// ---- Requests

Task<> MailModule::QueryTotalMails() {
    const auto reply = co_await Ask(last_QueryTotalMailsRequest, last_QueryTotalMailsResponse);
    if (!reply.IsSuccess()) co_return;
    Count = reply->total;
    UnReadCount = reply->unread_total;
}

Task<bool> MailModule::Query(std::int64_t start, Int32 limit) {
    const auto client = Client.shared_from_this();
    co_await QueryTotalMails();
    last_QueryMailsRequest->limit = limit;
    last_QueryMailsRequest->offset = static_cast<Int32>(start);
    const auto reply = co_await Ask(last_QueryMailsRequest, last_QueryMailsResponse);
    if (!reply.IsSuccess() || reply->mails == nullptr) co_return false;
    bool endsWithNews = false;
    for (const Ref<MailData>& mail : *reply->mails) {
        if (!MessageDataEx::IsLetter(*mail)) continue;
        if (mail->from == Client.CharacterModule->GetUuid()) mail->from = "系统";
        endsWithNews = Keep(mail);
    }
    const std::int64_t count = reply->mails->Count();
    const std::int64_t end = count == 0 ? std::max(start, Count) : start + count;
    // After a lost connection, more letters may have come than stand on this page.
    if (start <= known_) known_ = endsWithNews ? end : std::max(known_, end);
    RefreshMailNotification();
    co_return true;
}

Task<> MailModule::QueryMails(std::uint32_t start) {
    co_await Query(start, QueryCount);
}
Task<bool> MailModule::QueryMore() {
    return Query(known_, kNextPage);
}
Task<> MailModule::QueryUnread() {
    const auto client = Client.shared_from_this();
    for (std::int64_t before = -1; known_ < UnReadCount && known_ > before;) {
        before = known_;
        co_await QueryMore();
    }
}

Task<> MailModule::ReadMail(Text uuid) {
    last_ReadMailRequest->uuid = uuid;
    const auto reply = co_await Ask(last_ReadMailRequest, last_ReadMailResponse);
    if (reply.IsSuccess() || reply.Code() == KavraResponse::CODE_ERROR_HaveClaim) MarkRead(uuid);
}

Task<bool> MailModule::ReadAllMail() {
    std::vector<Text> unread;
    for (const auto& [uuid, mail] : *Mails)
        if (!mail->readed && unread.size() < kMostAtOnce) unread.push_back(uuid);
    if (unread.empty()) co_return false;
    last_ReadAllMailRequest->uuid = ArrayOf(unread);
    const auto reply = co_await Ask(last_ReadAllMailRequest, last_ReadAllMailResponse);
    if (!reply.IsSuccess()) co_return false;
    for (const Text& uuid : unread) {
        MarkRead(uuid);
        if (const auto mail = Mails->Get(uuid)) mail->opened = true;
    }
    co_return true;
}

Task<> MailModule::OpenMail(Text uuid) {
    last_OpenMailContentRequest->uuid = std::move(uuid);
    const auto reply = co_await Ask(last_OpenMailContentRequest, last_OpenMailContentResponse);
    if (!reply.IsSuccess()) co_return;
    if (const auto mail = Mails->Get(reply->mail->uuid)) mail->opened = true;
}

Task<bool> MailModule::DeleteMails(Ref<Array<Text>> uuids) {
    const std::span<const Text> all = uuids ? uuids->AsSpan() : std::span<const Text>();
    if (all.size() > kMostAtOnce) uuids = ArrayOf(all.first(kMostAtOnce));
    last_DeleteMailRequest->uuid = uuids;
    const auto reply = co_await Ask(last_DeleteMailRequest, last_DeleteMailResponse);
    if (!reply.IsSuccess()) co_return false;
    for (const Text& uuid : *uuids) {
        const auto mail = Mails->RemoveByKey(uuid);
        if (mail == nullptr) continue;
        MailSortMap.Remove(GetSortKey(*mail));
        --Count;
        if (known_ > 0) --known_;
        if (!mail->readed) --UnReadCount;
    }
    co_return true;
}

Task<> MailModule::ReceivedMailAnnex(Ref<Array<Text>> uuid) {
    last_MailAnnexReceiveRequest->uuid = std::move(uuid);
    co_await Ask(last_MailAnnexReceiveRequest, last_MailAnnexReceiveResponse);
}

}  // namespace Kavra::Client::Modules
