#pragma once

#include <cstdint>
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
    // How many bytes of disk space are missing for all that is still to be downloaded.
    std::int64_t Missing = 0;

    // Begins with a line like "Code=TYPE_ERROR". The message and the text of the cause follow on lines of
    // their own.
    std::string ToString() const;
};

}  // namespace Varnis::MPQ::Updater
