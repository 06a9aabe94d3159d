#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Varnis {

// The script files that any Lua state of the process has asked for. Each is read once, and that there is none
// is remembered as well, until somebody reloads it. Any thread may call.
namespace ScriptLoader {

// Without a byte-order mark; null when the file cannot be read.
std::shared_ptr<const std::string> LoadFile(std::string_view file);

void Reload();
void Reload(std::string_view file);

}  // namespace ScriptLoader

}  // namespace Varnis
