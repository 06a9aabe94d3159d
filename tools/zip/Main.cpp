#include "framework/archive/zip/ZipUtil.h"
#include "framework/core/util/Help.h"

constexpr std::string_view Usage =
    R"(zip FOLDER ARCHIVE.zip    puts the files of a folder into an archive
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    return Varnis::Zarcle::ZipUtil::Main(std::vector<std::string>(arguments + 1, arguments + count)) ? 0 : 1;
}
