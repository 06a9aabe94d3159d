#pragma once

#include <string>
#include <string_view>

#include "framework/core/stream/TextWriter.h"

namespace Global::Common {

// Writes each line as an error into the engine's log. A line waits until a line feed ends it.
class TaskoTextWriter final : public Varnis::IO::TextWriter {
public:
    void Write(std::string_view text) override;

private:
    void Disposing() override {}

    std::string line_;
};

}  // namespace Global::Common
