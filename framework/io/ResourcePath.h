#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

// Paths of resources as text. Nothing here looks at files.
namespace Varnis::IO::Resource {

// With "/" alone, and without "//", "/./", a "." at the beginning and "name/..", as far as the path goes. A
// scheme such as "http://" stays: "http://h//a\b/../c" is "http://h/a/c".
std::string FormatPath(std::string_view path);

// What stands before the last name, either separator serving; separators at the end do not count. Empty for a
// single name.
std::string ParentPath(std::string_view path);

// Behind the last "/", or else behind the last "\".
std::string GetFileName(std::string_view path);
// The same up to the last ".", if there is one.
std::string GetFileNameWithoutExtension(std::string_view path);

// The pieces with "/" between them, as they are.
std::string CombinePath(std::initializer_list<std::string_view> paths);

}  // namespace Varnis::IO::Resource
