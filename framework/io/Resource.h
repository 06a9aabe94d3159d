#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/io/IResourceLoader.h"

// Everything that is read by name comes through here, from whatever the current loader knows. A missing
// resource gives nothing, never an error.
namespace Varnis::IO::Resource {

// At first a DefaultResourceLoader whose root is the current folder. Replaced at start-up, before other
// threads load.
const Ref<IResourceLoader>& CurrentLoader();
void SetLoader(Ref<IResourceLoader> loader);

std::optional<std::vector<std::uint8_t>> LoadData(std::string_view path);

// As UTF-8, without a byte-order mark. Null when there is no such resource.
Text LoadAllText(std::string_view path);

// The pieces with "/" between them, as they are.
std::string CombinePath(std::initializer_list<std::string_view> paths);

}  // namespace Varnis::IO::Resource
