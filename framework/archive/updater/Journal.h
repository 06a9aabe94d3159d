#pragma once

#include <string>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::MPQ::Updater {

struct RemoteFileInfo;

// Remembers which files were begun since the saved list was written, and their MD5. Without it, the next run
// could take the beginning of an old file for the beginning of a new one, or a new file for an old one. The
// journal stands beside the save folder, because an update deletes everything in that folder that is not on
// the list.
class Journal {
public:
    // Begins with what earlier runs have written.
    explicit Journal(const std::string& saveRoot);

    // To be called before the first byte of the file is written.
    void Add(const RemoteFileInfo& file);
    // Null when the file was not begun.
    const std::string* MD5Of(std::string_view key) const { return begun_.Find(key); }

    // Only for use when the saved list has been written, because it then tells the same.
    static void Delete(const std::string& saveRoot);

private:
    IO::FileStream output_;
    HashMap<std::string, std::string> begun_;
};

}  // namespace Varnis::MPQ::Updater
