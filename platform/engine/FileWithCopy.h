#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Files without which a player could not come back have a copy beside them, "NAME.copy". Whoever deletes such
// a file wants it gone, so the copy only counts as long as the file is there.
namespace Engine {

class Log;

// Writes the file, and right after it its copy. Throws std::system_error.
void WriteWithCopy(const std::filesystem::path& file, std::string_view content);

// What the file and its copy hold, in this order. Nothing without the file.
std::vector<std::string> ReadWithCopy(const std::filesystem::path& file);

// Call it before the file is read. Its copy takes the place of a damaged file, and is written anew when it is
// missing or older. When neither of them is whole, both get other names, such as "NAME.damaged1", and the
// file is missing from then on. Failures are errors in the log.
void MendByCopy(const std::filesystem::path& file,
                const std::function<bool(std::string_view content)>& isWhole, Log& log);

}  // namespace Engine
