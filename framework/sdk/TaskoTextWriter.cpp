/*
 * Cuts the incoming text at line feeds and logs the finished lines.
 */
#include "framework/sdk/TaskoTextWriter.h"

#include <utility>

#include "platform/engine/Application.h"

namespace Global::Common {

// After "a", the text "b\nc" logs "ab" and keeps "c".
void TaskoTextWriter::Write(std::string_view text) {
    for (std::size_t end; (end = text.find('\n')) != std::string_view::npos; text.remove_prefix(end + 1)) {
        line_ += text.substr(0, end);
        Engine::Application::Current().Log().Error(std::exchange(line_, ""));
    }
    line_ += text;
}

}  // namespace Global::Common
