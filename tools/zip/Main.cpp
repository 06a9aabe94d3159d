#include "framework/archive/zip/ZipUtil.h"

int main(int count, char** arguments) {
    return Varnis::Zarcle::ZipUtil::Main(std::vector<std::string>(arguments + 1, arguments + count)) ? 0 : 1;
}
