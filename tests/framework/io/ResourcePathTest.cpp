#include <gtest/gtest.h>

#include "framework/io/Resource.h"

using namespace Varnis::IO;

namespace {

struct Case {
    std::string_view path, expected;
};

void ExpectAll(std::string (*function)(std::string_view), std::initializer_list<Case> cases) {
    for (const auto& [path, expected] : cases) EXPECT_EQ(function(path), expected) << path;
}

}  // namespace

TEST(ResourcePath, FormatsPaths) {
    ExpectAll(Resource::FormatPath, {
                                        {"a\\b\\..\\c", "a/c"},
                                        {"http://h//x/./y", "http://h/x/y"},
                                        {"./a", "/a"},
                                        {"a/../../b", "../b"},
                                        {"x/y/../../z", "z"},
                                        {"../a", "../a"},
                                        {"/../a/b/../c", "/../a/c"},
                                        {"a///././b", "a/b"},
                                        {"file:///a", "file:///a"},
                                        {"1234567://a", "1234567://a"},
                                        {"12345678://a", "12345678:/a"},
                                        {"", ""},
                                    });
}

TEST(ResourcePath, TakesPathsApart) {
    ExpectAll(
        Resource::ParentPath,
        {{"a/b/", "a"}, {"a//b", "a/"}, {"a\\b/c", "a\\b"}, {"a/", ""}, {"/", ""}, {"abc", ""}, {"", ""}});
    ExpectAll(Resource::GetParent, {{"a/b/c.txt", "a/b"}, {"a\\.\\b", "a"}, {"a", "a"}});
    ExpectAll(Resource::GetFileName, {{"a/b\\c", "b\\c"}, {"a\\b", "b"}, {"a", "a"}, {"a/", ""}});
    ExpectAll(Resource::GetFileNameWithoutExtension, {{"dir/file.tar.gz", "file.tar"},
                                                      {"noext", "noext"},
                                                      {"dir/noext", "noext"},
                                                      {"a\\b.c", "b"},
                                                      {"a.b/file", "a"}});
    EXPECT_EQ(Resource::CombinePath({"a/", "", "b"}), "a///b");
}
