#pragma once

#include <string>
#include <string_view>

#include "framework/core/collections/HashMap.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::MPQ::Updater {

struct RemoteFileInfo;

// Which files were begun since the saved list was written, and with which MD5. The next run would otherwise
// take the beginning of an old file for that of a new one, and a new file for an old one. It stands beside
// the save folder, because nothing stays in there that is not on the list.
class Journal {
public:
    // With what earlier runs have left.
    explicit Journal(const std::string& saveRoot);

    // Before the first byte of the file is written.
    void Add(const RemoteFileInfo& file);
    // Null when the file was not begun.
    const std::string* MD5Of(std::string_view key) const { return begun_.Find(key); }

    // Only a saved list that tells the same makes the journal needless.
    static void Delete(const std::string& saveRoot);

private:
    IO::FileStream output_;
    HashMap<std::string, std::string> begun_;
};

}  // namespace Varnis::MPQ::Updater
