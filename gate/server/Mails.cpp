#include "gate/server/Mails.h"

#include "framework/core/util/Format.h"
#include "framework/core/util/Guid.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/MailBox.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Gate::Data::MailData;

namespace Gate::Server::Mails {

namespace {

Ref<MailAnnexData> Annex(const Goods& goods) {
    if (goods.IsEmpty()) return nullptr;
    auto items = MakeRef<ArrayList<Ref<ItemSnap>>>();
    for (const auto& [item, count] : goods) {
        auto stack = MakeRef<ItemSnap>();
        stack->template_id = item;
        stack->num = count;
        items->Add(stack);
    }
    return MailAnnexData::Create(items);
}

}  // namespace

void Send(Player& to, std::int32_t mailId, const Goods& attached, const std::vector<Value>& arguments) {
    const Lobby& lobby = to.Lobby();
    const auto row = lobby.Tables().MailTemplates.Get(mailId);
    auto content = MakeRef<MessageDataEx>();
    content->mail_type = MessageDataEx_MessageType::Mail;
    content->annex = Annex(attached);
    auto mail = MakeRef<MailData>();
    mail->alias = std::to_string(mailId);
    mail->from = lobby.Lang(to, row->WriterID);
    mail->title = Format(lobby.Lang(to, row->Name), arguments);
    mail->text = Format(lobby.Lang(to, row->MailTextID), arguments);
    mail->content = content;
    Send(to, mail);
}

void Send(Player& to, const Ref<MailData>& mail) {
    mail->uuid = CUtils::NewGuid();
    mail->to = to.Id();
    mail->utcTime = to.Lobby().Clock.Now();
    to.Get<MailBox>().Mails->Put(mail->uuid, mail);
    auto notify = MakeRef<NewMailComingNotify>();
    notify->Mail = mail;
    to.Push(notify);
    if (MessageDataEx::IsLetter(*mail)) Flags::Set(to, kBadge, Kavra::Data::Badges::kNew);
}

Ref<MailAnnexData> AnnexOf(const MailData& letter) {
    const auto annex = letter.content.Cast<MessageDataEx>()->annex.As<MailAnnexData>();
    return annex == nullptr || annex->Award || annex->AnnexList == nullptr ? nullptr : annex;
}

Goods AttachedTo(const MailData& letter) {
    Goods attached;
    if (const auto annex = AnnexOf(letter))
        for (const Ref<ItemSnap>& stack : *annex->AnnexList) attached.Add(stack->template_id, stack->num);
    return attached;
}

}  // namespace Gate::Server::Mails
