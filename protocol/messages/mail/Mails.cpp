#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/mail/Mails.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<MailAnnexData> MailAnnexData::Create(Ref<ArrayList<Ref<ItemSnap>>> items) {
    auto data = MakeRef<MailAnnexData>();
    data->AnnexList = std::move(items);
    return data;
}

}  // namespace Kavra::Data::Info
