#pragma once

#include <span>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"
#include "framework/io/EmbeddedFile.h"
#include "framework/io/INative.h"
#include "framework/io/IResourceLoader.h"
#include "framework/io/ResourcePath.h"

// Reads resources by path, through the current loader. A missing resource gives an empty result, never an
// error.
namespace Varnis::IO::Resource {

// At first a DefaultResourceLoader whose root is the current folder. Replace it only at start-up, before
// other threads load.
const Ref<IResourceLoader>& CurrentLoader();
void SetLoader(Ref<IResourceLoader> loader);

// Null until it is set.
const Ref<INative>& CurrentNative();
void SetNative(Ref<INative> native);

// ---- What the current loader finds, see IResourceLoader

std::string PathRoot();
void SetPathRoot(std::string_view root);
std::string GetParent(std::string_view path);

ResourceData LoadData(std::string_view path);
Task<ResourceData> LoadDataAsync(std::string path);
bool TryLoadData(std::string_view path, std::vector<std::uint8_t>& data);

Ref<Stream> OpenStream(std::string_view path);
Task<Ref<Stream>> OpenStreamAsync(std::string path);
bool TryOpenStream(std::string_view path, Ref<Stream>& stream);

// As UTF-8, without a byte-order mark. Null when there is no such resource.
Text LoadAllText(std::string_view path);
Task<Text> LoadAllTextAsync(std::string path);

ResourceNames ListFiles(std::string_view path, bool fullPath);
ResourceNames ListDirectories(std::string_view path, bool fullPath);
Task<ResourceNames> ListFilesAsync(std::string path, bool fullPath);
Task<ResourceNames> ListDirectoriesAsync(std::string path, bool fullPath);

// ---- Files in the program: the first of these whose name ends with `name`, which may have "/" in it

ResourceData LoadFromAssembly(std::span<const EmbeddedFile> assembly, std::string_view name);
Text LoadTextFromAssembly(std::span<const EmbeddedFile> assembly, std::string_view name);

}  // namespace Varnis::IO::Resource
