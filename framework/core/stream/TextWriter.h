#pragma once

#include <string_view>

#include "framework/core/threading/Monitor.h"

namespace Varnis::IO {

// Where UTF-8 text is written to.
class TextWriter {
public:
    virtual ~TextWriter() = default;
    TextWriter(const TextWriter&) = delete;
    TextWriter& operator=(const TextWriter&) = delete;

    virtual void Write(std::string_view text) = 0;
    // The text and a line break.
    void WriteLine(std::string_view text = {}) {
        Write(text);
        Write("\n");
    }

    virtual void Flush() {}

    // Closes the writer and what it writes to; reports what fails while the last text is written. Calling it
    // again does nothing.
    void Dispose() { Disposing(); }

    // The writer itself takes no lock. Threads that share it take this one around their writes.
    Monitor& Lock() noexcept { return lock_; }

protected:
    TextWriter() = default;

    // Pooled writers put their return to the pool here and stay open.
    virtual void Disposing() = 0;

private:
    Monitor lock_;
};

}  // namespace Varnis::IO
