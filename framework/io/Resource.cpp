#include "framework/io/Resource.h"

#include <algorithm>
#include <utility>

#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/DefaultResourceLoader.h"

namespace Varnis::IO::Resource {

namespace {

Ref<IResourceLoader>& Loader() {
    static auto& loader = *new Ref<IResourceLoader>(MakeRef<DefaultResourceLoader>());
    return loader;
}

Ref<INative>& Native() {
    static auto& native = *new Ref<INative>;
    return native;
}

Text Decode(const ResourceData& data) {
    return data ? Text(CUtils::DecodeUTF8(*data)) : Text();
}

}  // namespace

const Ref<IResourceLoader>& CurrentLoader() {
    return Loader();
}
void SetLoader(Ref<IResourceLoader> loader) {
    Loader() = std::move(loader);
}

const Ref<INative>& CurrentNative() {
    return Native();
}
void SetNative(Ref<INative> native) {
    Native() = std::move(native);
}

std::string PathRoot() {
    return Loader()->PathRoot();
}
void SetPathRoot(std::string_view root) {
    Loader()->SetPathRoot(root);
}
std::string GetParent(std::string_view path) {
    return Loader()->GetParent(path);
}

ResourceData LoadData(std::string_view path) {
    return Loader()->LoadData(path);
}
Task<ResourceData> LoadDataAsync(std::string path) {
    return Loader()->LoadDataAsync(std::move(path));
}
bool TryLoadData(std::string_view path, std::vector<std::uint8_t>& data) {
    ResourceData found = LoadData(path);
    data = found ? std::move(*found) : std::vector<std::uint8_t>();
    return found.has_value();
}

Ref<Stream> OpenStream(std::string_view path) {
    return Loader()->OpenStream(path);
}
Task<Ref<Stream>> OpenStreamAsync(std::string path) {
    return Loader()->OpenStreamAsync(std::move(path));
}
bool TryOpenStream(std::string_view path, Ref<Stream>& stream) {
    stream = OpenStream(path);
    return stream != nullptr;
}

Text LoadAllText(std::string_view path) {
    return Decode(LoadData(path));
}
Task<Text> LoadAllTextAsync(std::string path) {
    co_return Decode(co_await LoadDataAsync(std::move(path)));
}

ResourceNames ListFiles(std::string_view path, bool fullPath) {
    return Loader()->ListFiles(path, fullPath);
}
ResourceNames ListDirectories(std::string_view path, bool fullPath) {
    return Loader()->ListDirectories(path, fullPath);
}
Task<ResourceNames> ListFilesAsync(std::string path, bool fullPath) {
    return Loader()->ListFilesAsync(std::move(path), fullPath);
}
Task<ResourceNames> ListDirectoriesAsync(std::string path, bool fullPath) {
    return Loader()->ListDirectoriesAsync(std::move(path), fullPath);
}

ResourceData LoadFromAssembly(std::span<const EmbeddedFile> assembly, std::string_view name) {
    const std::string ending = CUtils::ReplaceAll(name, '/', '.');
    const auto file = std::ranges::find_if(
        assembly, [&](const EmbeddedFile& embedded) { return embedded.Name.ends_with(ending); });
    if (file == assembly.end()) return std::nullopt;
    return std::vector<std::uint8_t>(file->Data.begin(), file->Data.end());
}
Text LoadTextFromAssembly(std::span<const EmbeddedFile> assembly, std::string_view name) {
    return Decode(LoadFromAssembly(assembly, name));
}

}  // namespace Varnis::IO::Resource
