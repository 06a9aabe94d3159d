#include <cstdlib>
#include <filesystem>

#include "framework/archive/updater/VersionList.h"
#include "framework/core/base/Exceptions.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

// Whatever a list contains, its files must lie below the folder.
void Try(std::string_view input) {
    const std::string root = "/save/android";
    try {
        MPQ::Updater::ForEachRemoteFile(input, root, [&](const MPQ::Updater::RemoteFileInfo& info) {
            // The path as the operating system reads it.
            const std::filesystem::path file(info.file.c_str());
            const std::filesystem::path name = file.lexically_normal().lexically_relative(root);
            if (name.empty() || *name.begin() == "." || *name.begin() == "..") std::abort();
        });
    } catch (const FormatException&) {
    } catch (const OverflowException&) {
    }
}
