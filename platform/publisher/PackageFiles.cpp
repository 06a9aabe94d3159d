#include "platform/publisher/PackageFiles.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/publisher/JavaTable.h"

namespace Publisher {

namespace {

namespace fs = std::filesystem;
using Engine::JavaBytes;
using Engine::JavaValue;

// Empty when the application has no packaged data.
fs::path PackageFolder() {
    const Engine::Application& application = Engine::Application::Current();
    if (application.PackagedDataPath().empty()) return {};
    const fs::path folder = fs::weakly_canonical(application.FileOf(application.PackagedDataPath() + "/."));
    return folder == folder.root_path() ? fs::path() : folder;
}

// Empty when there is no such file, or it lies outside of the folder.
fs::path Find(const fs::path& folder, JavaTable::Arguments arguments) {
    const std::string* const path = arguments.size() == 1 ? std::get_if<std::string>(&arguments[0]) : nullptr;
    if (path == nullptr) throw Engine::JavaError("The method expects a path");
    if (folder.empty()) return {};
    std::error_code error;
    const fs::path file = fs::weakly_canonical(folder.string() + "/" + *path, error);
    const bool isInside = std::ranges::mismatch(folder, file).in1 == folder.end();
    return !error && isInside && fs::is_regular_file(file, error) ? file : fs::path();
}

JavaBytes Read(const fs::path& path) {
    if (path.empty()) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    std::vector<std::uint8_t> bytes(fs::file_size(path));
    file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!file) throw Engine::JavaError("The file cannot be read: " + path.string());
    return bytes;
}

}  // namespace

std::shared_ptr<Engine::IJavaClass> PlayPackageFiles() {
    using Arguments = JavaTable::Arguments;
    const fs::path folder = PackageFolder();
    return JavaTable::MakeClass(
        {},
        {{"init", [](Arguments) { return JavaValue(); }},
         {"isFileExists",
          [folder](Arguments arguments) { return JavaValue(!Find(folder, arguments).empty()); }},
         {"getBytes", [folder](Arguments arguments) { return JavaValue(Read(Find(folder, arguments))); }}});
}

}  // namespace Publisher
