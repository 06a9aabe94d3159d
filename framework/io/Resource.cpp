#include "framework/io/Resource.h"

#include <filesystem>
#include <utility>

#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextJoin.h"
#include "framework/io/DefaultResourceLoader.h"

namespace Varnis::IO::Resource {

namespace {

Ref<IResourceLoader>& Current() {
    static auto& loader =
        *new Ref<IResourceLoader>(MakeRef<DefaultResourceLoader>(std::filesystem::current_path().string()));
    return loader;
}

}  // namespace

const Ref<IResourceLoader>& CurrentLoader() {
    return Current();
}

void SetLoader(Ref<IResourceLoader> loader) {
    Current() = std::move(loader);
}

std::optional<std::vector<std::uint8_t>> LoadData(std::string_view path) {
    return CurrentLoader()->LoadData(path);
}

Text LoadAllText(std::string_view path) {
    const auto data = LoadData(path);
    return data ? Text(CUtils::DecodeUTF8(*data)) : Text();
}

std::string CombinePath(std::initializer_list<std::string_view> paths) {
    return CUtils::ListToString(paths, "/");
}

}  // namespace Varnis::IO::Resource
