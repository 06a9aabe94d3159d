#pragma once

#include <string_view>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/TextWriter.h"

namespace Varnis::Log {

// Passes texts of loggers on to `output`. It raises no errors: when writing fails, it says so on the console
// and writes nothing more.
class LogWriter : public IO::TextWriter {
public:
    explicit LogWriter(Ref<IO::TextWriter> output) : output_(std::move(output)) {}

    // Flushes as well.
    void Write(std::string_view text) override;

protected:
    void Disposing() override;

private:
    template <class Action>
    void Try(Action action);

    const Ref<IO::TextWriter> output_;
    bool hasFailed_ = false;
};

}  // namespace Varnis::Log
