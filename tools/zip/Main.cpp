#include "framework/archive/zip/ZipUtil.h"

int main(int count, char** arguments) {
    Varnis::Zarcle::ZipUtil::Main(std::vector<std::string>(arguments + 1, arguments + count));
}
