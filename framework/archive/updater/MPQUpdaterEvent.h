#pragma once

#include <exception>
#include <string>

#include "framework/archive/Updater.schema.h"
#include "framework/core/base/Text.h"

namespace Varnis::MPQ::Updater {

struct MPQUpdaterEvent {
    MPQUpdaterEventType EventType;
    // "DOWNLOADING" and the like, or what failed.
    Text Message;
    // Why it failed; null when nothing more is known.
    std::exception_ptr Cause = nullptr;

    // "Code=TYPE_ERROR", and a line each for the message and the message of the cause.
    std::string ToString() const;
};

}  // namespace Varnis::MPQ::Updater
