#pragma once

#include <string>
#include <string_view>

#include "framework/core/stream/TextWriter.h"

namespace Varnis::IO {

// Collects text in memory.
class StringWriter : public TextWriter {
public:
    void Write(std::string_view text) override { output_ += text; }

    // The text so far; callers may also change it directly.
    std::string& Output() noexcept { return output_; }
    const std::string& ToString() const noexcept { return output_; }

protected:
    void Disposing() override {}

private:
    std::string output_;
};

}  // namespace Varnis::IO
