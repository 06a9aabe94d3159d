#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

#include "framework/archive/MPQFileSystem.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

// An archive from outside may contain anything, but every file that it lists can be asked for.
void Try(std::string_view input) {
    static const std::string file =
        (std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()) + ".mpq")).string();
    std::ofstream(file, std::ios::binary) << input;
    MPQ::MPQFileSystem files;
    try {
        files.LoadMPQ(file);
    } catch (const Exception&) {
        return;
    }
    for (const MPQ::MPQFileEntry* entry : files.ListEntrys()) {
        try {
            files.ListFolder(entry->key);
            std::uint8_t byte[1];
            files.OpenStream(entry->key)->Read(byte);
            entry->fs->ReadAll(*entry);
        } catch (const Exception&) {
        }
    }
}
