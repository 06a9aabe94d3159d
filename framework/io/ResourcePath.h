#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

// Paths of resources as text. Nothing here looks at files.
namespace Varnis::IO::Resource {

// Writes every separator as "/", and removes "//", "/./", a "." at the beginning and "name/..". A ".."
// without a name before it stays. A scheme such as "http://" stays: "http://h//a\b/../c" is "http://h/a/c".
std::string FormatPath(std::string_view path);

// The path before its last name. Both "/" and "\" separate names; separators at the end are ignored. Empty
// for a single name.
std::string ParentPath(std::string_view path);

// The name behind the last "/", or behind the last "\" if there is no "/".
std::string GetFileName(std::string_view path);
// The same without the extension, which begins at the last ".".
std::string GetFileNameWithoutExtension(std::string_view path);

// Joins the pieces with "/" and changes nothing else.
std::string CombinePath(std::initializer_list<std::string_view> paths);

}  // namespace Varnis::IO::Resource
