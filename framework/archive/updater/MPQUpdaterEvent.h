#pragma once

#include <exception>
#include <string>

#include "framework/archive/Updater.schema.h"
#include "framework/core/base/Text.h"

namespace Varnis::MPQ::Updater {

struct MPQUpdaterEvent {
    MPQUpdaterEventType EventType;
    // A phase, such as "DOWNLOADING", or what has failed.
    Text Message;
    // The error behind a failure; null when nothing more is known.
    std::exception_ptr Cause = nullptr;

    // Begins with a line like "Code=TYPE_ERROR". The message and the text of the cause follow on lines of
    // their own.
    std::string ToString() const;
};

}  // namespace Varnis::MPQ::Updater
