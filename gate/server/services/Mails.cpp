#include "gate/server/Mails.h"

#include <algorithm>
#include <tuple>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;
using namespace Kavra::Data::Info;
using Gate::Data::MailData;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

constexpr std::int32_t kLongestPage = 100;

using Letters = std::vector<Ref<MailData>>;

Letters LettersOf(const Player& player) {
    Letters letters;
    for (const Ref<MailData>& mail : player.Look<MailBox>().Mails->Values())
        if (MessageDataEx::IsLetter(*mail)) letters.push_back(mail);
    return letters;
}

// Null when the player has no such letter.
Ref<MailData> Find(const Player& player, const Text& uuid) {
    const auto mail = player.Look<MailBox>().Mails->Get(uuid);
    return mail != nullptr && MessageDataEx::IsLetter(*mail) ? mail : nullptr;
}

// Each letter once. Letters that are gone are left out: when an answer was lost, the client asks again for
// them, and for all others with them.
Letters Find(const Player& player, const Ref<Array<Text>>& uuids) {
    Letters letters;
    for (const Text& uuid : *uuids) {
        const auto mail = Find(player, uuid);
        if (mail != nullptr && std::ranges::count(letters, mail) == 0) letters.push_back(mail);
    }
    return letters;
}

// A letter with goods stays until the player has taken them.
bool HasGoods(const Ref<MailData>& mail) {
    return !mail->readed && !Mails::AttachedTo(*mail).IsEmpty();
}

void TakeAttached(Player& player, const Letters& letters) {
    Goods attached;
    for (const Ref<MailData>& mail : letters) attached.Add(Mails::AttachedTo(*mail));
    if (attached.IsEmpty()) return;
    Bags::Give(player, attached, ItemSourceEnum::EMAIL);
    for (const Ref<MailData>& mail : letters)
        if (const auto annex = Mails::AnnexOf(*mail)) annex->Award = true;
}

std::int32_t BadgeOf(const Player& player) {
    const auto letters = LettersOf(player);
    return std::ranges::all_of(letters, &MailData::opened, &Ref<MailData>::operator*)
               ? Kavra::Data::Badges::kSeen
               : Kavra::Data::Badges::kNew;
}

void UpdateBadge(Player& player) {
    const std::int32_t badge = BadgeOf(player);
    if (Flags::Get(player, Mails::kBadge) != badge) Flags::Set(player, Mails::kBadge, badge);
}

std::int32_t CountLetters(Player& player, const QueryTotalMailsRequest&, QueryTotalMailsResponse& answer) {
    const auto letters = LettersOf(player);
    answer.total = std::ssize(letters);
    answer.unread_total = std::ranges::count_if(letters, [](const auto& mail) { return !mail->readed; });
    return OK;
}

// Letters come in the order in which the mailbox shows them, since most players never see a second page:
// first those to read, and the newest first.
std::int32_t GetPage(Player& player, const QueryMailsRequest& request, QueryMailsResponse& answer) {
    if (request.limit < 1 || request.limit > kLongestPage || request.offset < 0) return answer.CODE_ERROR;
    auto letters = LettersOf(player);
    const auto key = [](const Ref<MailData>& mail) {
        return std::tuple(!mail->readed, mail->utcTime, mail->uuid);
    };
    std::ranges::sort(letters, std::greater(), key);
    const auto begin = std::min<std::size_t>(request.offset, letters.size());
    const auto count = std::min<std::size_t>(request.limit, letters.size() - begin);
    answer.mails = ArrayOf(std::span(letters).subspan(begin, count));
    return OK;
}

std::int32_t Read(Player& player, const ReadMailRequest& request, ReadMailResponse& answer) {
    const auto mail = Find(player, request.uuid);
    if (mail == nullptr) return answer.CODE_ERROR;
    if (mail->readed) return KavraResponse::CODE_ERROR_HaveClaim;
    TakeAttached(player, {mail});
    mail->readed = true;
    answer.mail = mail;
    return OK;
}

std::int32_t ReadAll(Player& player, const ReadAllMailRequest& request, ReadAllMailResponse&) {
    auto letters = Find(player, request.uuid);
    std::erase_if(letters, &MailData::readed);
    TakeAttached(player, letters);
    for (const Ref<MailData>& mail : letters) mail->readed = mail->opened = true;
    UpdateBadge(player);
    return OK;
}

std::int32_t TakeAnnexes(Player& player, const MailAnnexReceiveRequest& request,
                         MailAnnexReceiveResponse& answer) {
    const auto letters = Find(player, request.uuid);
    if (letters.empty()) return answer.CODE_ERROR;
    for (const Ref<MailData>& mail : letters)
        if (Mails::AnnexOf(*mail) == nullptr) return answer.CODE_ERROR_HaveClaim;
    TakeAttached(player, letters);
    return OK;
}

std::int32_t Open(Player& player, const OpenMailContentRequest& request, OpenMailContentResponse& answer) {
    const auto mail = Find(player, request.uuid);
    if (mail == nullptr) return answer.CODE_ERROR;
    mail->opened = true;
    UpdateBadge(player);
    answer.mail = mail;
    return OK;
}

std::int32_t Delete(Player& player, const DeleteMailRequest& request, DeleteMailResponse& answer) {
    const auto letters = Find(player, request.uuid);
    if (std::ranges::any_of(letters, HasGoods)) return answer.CODE_ERROR;
    for (const Ref<MailData>& mail : letters) player.Get<MailBox>().Mails->Remove(mail->uuid);
    UpdateBadge(player);
    answer.count = static_cast<std::int32_t>(letters.size());
    return OK;
}

// Called when a player enters, so that nothing vanishes from a mailbox that he has open. His client does not
// know which letters have come meanwhile, so it is sent the badge in any case.
void ThrowOldOnesAway(Player& player) {
    const Lobby& lobby = player.Lobby();
    for (const Ref<MailData>& mail : LettersOf(player)) {
        std::int64_t id = 0;
        if (!TryParseNumber(mail->alias, id)) continue;
        const auto row = lobby.Tables().MailTemplates.Get(static_cast<std::int32_t>(id));
        if (row != nullptr && !HasGoods(mail) &&
            lobby.Clock.Now() - mail->utcTime > TimeSpan::FromDays(row->TimeLiness))
            player.Get<MailBox>().Mails->Remove(mail->uuid);
    }
    Flags::Set(player, Mails::kBadge, BadgeOf(player));
}

}  // namespace

void AddMails(Services& services) {
    services.Handle(CountLetters);
    services.Handle(GetPage);
    services.Handle(Read);
    services.Handle(ReadAll);
    services.Handle(TakeAnnexes);
    services.Handle(Open);
    services.Handle(Delete);
    services.Lobby.On<EnteredGame>().Add(
        [](Player& player, const EnteredGame&) { ThrowOldOnesAway(player); });
}

}  // namespace Gate::Server
