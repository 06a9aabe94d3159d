#include "app/ui/content/KuiLoader.h"

#include "app/ui/UIPackageManager.h"
#include "framework/io/Resource.h"
#include "platform/engine/assets/Texture.h"

namespace Quen {

namespace {

bool StaysInFolder(std::string_view address) {
    for (std::size_t begin = 0; begin <= address.size();) {
        const std::size_t end = std::min(address.find_first_of("/\\", begin), address.size());
        if (address.substr(begin, end - begin) == "..") return false;
        begin = end + 1;
    }
    return true;
}

}  // namespace

Varnis::Task<Kui::Loader::External> KuiLoader::LoadExternal(std::string address) {
    if (!StaysInFolder(address)) co_return nullptr;
    const auto bytes = co_await Varnis::IO::Resource::LoadDataAsync(PathOfUi(address + ".png"));
    if (!bytes) co_return nullptr;
    co_return Kui::PictureOf(Engine::Texture::Read(*bytes));
}

}  // namespace Quen
