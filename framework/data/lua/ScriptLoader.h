#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Varnis {

// The script files of all Lua states in the process. Each file is read once. A file that cannot be read is
// remembered as missing, until Reload. Any thread may call.
namespace ScriptLoader {

// The content without a byte-order mark; null when the file cannot be read.
std::shared_ptr<const std::string> LoadFile(std::string_view file);

// Forgets all files, or one of them. The next use reads the file again.
void Reload();
void Reload(std::string_view file);

}  // namespace ScriptLoader

}  // namespace Varnis
