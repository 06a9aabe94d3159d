#include <iostream>
#include <string>

#include "framework/archive/packer/Packer.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"

using namespace Varnis;

namespace {

constexpr std::string_view Usage =
    R"(packer FOLDER RELEASE    packs all files of FOLDER for an update server

RELEASE is the folder that the server offers. When it holds a release, the new one follows it: players download
only the archives in which something has changed.
)";

void Print(const std::vector<MPQ::PackedArchive>& archives) {
    std::int64_t size = 0;
    int count = 0;
    for (const MPQ::PackedArchive& archive : archives) {
        if (!archive.IsNew) continue;
        std::cout << Format("{0}  {1,6:#,##0} files  {2,13:#,##0} bytes  {3,13:#,##0} to download\n",
                            archive.Name, archive.FileCount, archive.Size, archive.DownloadSize);
        size += archive.DownloadSize;
        ++count;
    }
    std::cout << Format("{0:#,##0} of {1:#,##0} archives are new, with {2:#,##0} bytes to download.\n", count,
                        archives.size(), size);
}

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    Exception::SetStackDepth(0);
    if (count != 3) {
        std::cerr << Usage;
        return 2;
    }
    try {
        Print(MPQ::Pack(arguments[1], arguments[2]));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "packer: " << error.what() << '\n';
        return 1;
    }
}
