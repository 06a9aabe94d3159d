#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Format.h"
#include "protocol/messages/mail/Mails.schema.h"

using namespace Varnis;

namespace Gate::Data {

std::string MailData::ToString() const {
    return Format("from:{0} to:{1} title:{2}", from, to, title);
}

}  // namespace Gate::Data

namespace Kavra::Data::Info {

bool MessageDataEx::IsLetter(const Gate::Data::MailData& mail) {
    const auto content = mail.content.As<MessageDataEx>();
    return content != nullptr && content->mail_type == MessageDataEx_MessageType::Mail;
}

Ref<MailAnnexData> MailAnnexData::Create(Ref<ArrayList<Ref<ItemSnap>>> items) {
    auto data = MakeRef<MailAnnexData>();
    data->AnnexList = std::move(items);
    return data;
}

}  // namespace Kavra::Data::Info
