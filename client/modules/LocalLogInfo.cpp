#include "client/modules/LocalLogInfo.h"

#include "framework/reflect/json/PlainJson.h"

namespace Kavra::Client::Modules {

void LocalLogInfo::Log(Varnis::Ref<ClubOperationInfo> info) {
    List->Add(std::move(info));
    if (List->Count() > MaxRecordCount) List->RemoveAt(0);
}

std::string LocalLogInfo::Format() const {
    return Varnis::JsonUtil::ToPlainJson(List);
}

}  // namespace Kavra::Client::Modules
