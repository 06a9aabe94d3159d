#include "framework/archive/updater/MPQUpdaterEvent.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/types/Value.h"

namespace Varnis::MPQ::Updater {

std::string MPQUpdaterEvent::ToString() const {
    std::string text = "Code=" + Value(EventType).ToString();
    if (!Message.IsNull()) text += "\n" + Message.Str();
    if (Cause) text += std::string("\n") + ExceptionExt::ErrorOf(Cause).what();
    return text;
}

}  // namespace Varnis::MPQ::Updater
