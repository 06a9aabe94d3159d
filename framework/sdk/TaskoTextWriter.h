#pragma once

#include <string>
#include <string_view>

#include "framework/core/stream/TextWriter.h"

namespace Global::Common {

// Turns each line that is written into an error in the engine's log. One that no line feed has ended yet
// waits.
class TaskoTextWriter final : public Varnis::IO::TextWriter {
public:
    void Write(std::string_view text) override;

private:
    void Disposing() override {}

    std::string line_;
};

}  // namespace Global::Common
