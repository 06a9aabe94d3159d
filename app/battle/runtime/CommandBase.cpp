#include "app/battle/runtime/CommandBase.h"

namespace Fight {

void CommandBase::SendCommandTest() {}
void CommandBase::SendCommandMutilTest() {}

}  // namespace Fight
