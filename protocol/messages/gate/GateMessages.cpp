#include "framework/core/util/Format.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"

using namespace Varnis;

namespace Gate::Data::Protocol {

std::string ClientCreateRoleResponse::ToString() const {
    if (s2c_role == nullptr) return Response::ToString();
    return Format("Role: {0}\t born on {1}, last login on{2}", s2c_role->name, s2c_role->create_time,
                  s2c_role->last_login_time);
}

}  // namespace Gate::Data::Protocol
