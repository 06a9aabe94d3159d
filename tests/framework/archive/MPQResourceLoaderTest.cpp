#include "framework/archive/MPQResourceLoader.h"
#include "framework/io/Resource.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::MPQ {
namespace {

TEST(MPQResourceLoader, ReadsTheArchivesFromItsRootForAllLoaders) {
    const TempFolder folder;
    folder.Write("a.mpq", Pack({{"/data/ui/hat", "hat"}, {"/ui/hat", "other"}}));
    const auto files = MakeRef<MPQFileSystem>();
    files->LoadMPQ((folder / "a.mpq").string());
    const std::string root = IO::Resource::PathRoot();
    {
        MPQResourceLoader loader("mpq:///data/", files);
        const auto read = [&](std::string_view path) {
            const auto data = loader.LoadData(path);
            return data ? std::string(data->begin(), data->end()) : "none";
        };
        EXPECT_EQ(read("ui/hat"), "hat");
        EXPECT_EQ(read("/ui/hat"), "other");
        EXPECT_EQ(read("ui/shoe"), "none");
    }
    EXPECT_EQ(IO::Resource::LoadAllText("ui/hat"), "hat");
    IO::DefaultResourceLoader::SetMPQ(nullptr);
    IO::Resource::SetPathRoot(root);
}

}  // namespace
}  // namespace Varnis::MPQ
