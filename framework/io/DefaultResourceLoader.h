#pragma once

#include <string>
#include <string_view>

#include "framework/core/log/Logger.h"
#include "framework/io/IArchive.h"
#include "framework/io/IHttpClient.h"
#include "framework/io/IResourceLoader.h"

namespace Varnis::IO {

// Reads resources from files, from the archives and from the web. The beginning of a path tells which, in
// upper or lower case:
//
//     file://PATH   mpq://PATH   http://…   https://…
//
// Any other path is tried as a file, from the current folder; then as the exact path of an archive entry;
// then behind the root, if the root begins with one of the schemes above. Root and path are joined without a
// separator. Folders are found in the same way, but never on the web.
//
// A failure is logged and gives an empty result. An error page of the web counts as a missing resource.
//
// All objects share the root, the archives and the web client. Set them at start-up, before other threads
// load. Without archives or a web client nothing is found there.
class DefaultResourceLoader : public IResourceLoader {
public:
    static constexpr std::string_view PREFIX_FILE = "file://";
    static constexpr std::string_view PREFIX_RES = "res://";  // for other loaders
    static constexpr std::string_view PREFIX_HTTP = "http://";
    static constexpr std::string_view PREFIX_HTTPS = "https://";
    static constexpr std::string_view PREFIX_MPQ = "mpq://";

    // Keeps the shared root, archives and web client.
    DefaultResourceLoader();
    explicit DefaultResourceLoader(std::string_view root);
    // Sets the shared archives, and makes them the root.
    explicit DefaultResourceLoader(Ref<IArchive> fs);

    static void SetRoot(std::string_view root);
    static void SetMPQ(Ref<IArchive> fs);
    static void SetHttp(Ref<IHttpClient> http);

    std::string PathRoot() const override;
    void SetPathRoot(std::string_view root) override { SetRoot(root); }

    std::string GetParent(std::string_view path) override;
    Ref<Stream> OpenStream(std::string_view path) override;
    Task<Ref<Stream>> OpenStreamAsync(std::string path) override;
    ResourceData LoadData(std::string_view path) override;
    Task<ResourceData> LoadDataAsync(std::string path) override;
    ResourceNames ListFiles(std::string_view path, bool fullPath) override;
    ResourceNames ListDirectories(std::string_view path, bool fullPath) override;

    // Whether the web has something at this address.
    virtual bool TryExistWithHttp(const std::string& url);

protected:
    // Each of these asks one source. Paths come without their scheme, web addresses with it.
    virtual bool TryExistWithFileSystem(const std::string& path);
    virtual bool TryExistDirWithFileSystem(const std::string& dir);
    virtual ResourceData TryLoadFromFileSystem(const std::string& path);
    virtual Ref<Stream> TryOpenFromFileSystem(const std::string& path);
    virtual ResourceNames TryListFileSystem(const std::string& path, bool fullPath);
    virtual ResourceNames TryListDirFileSystem(const std::string& path, bool fullPath);

    virtual bool TryExistWithMPQ(const std::string& path);
    virtual bool TryExistDirWithMPQ(const std::string& dir);
    virtual ResourceData TryLoadFromMPQ(const std::string& path);
    virtual Ref<Stream> TryOpenFromMPQ(const std::string& path);
    virtual ResourceNames TryListMPQ(const std::string& path, bool fullPath);
    virtual ResourceNames TryListDirMPQ(const std::string& path, bool fullPath);

    virtual ResourceData TryLoadFromHttp(const std::string& url);
    virtual Task<ResourceData> TryLoadFromHttpAsync(const std::string& url);
    virtual Ref<Stream> TryOpenFromHttp(const std::string& url);
    virtual Task<Ref<Stream>> TryOpenFromHttpAsync(const std::string& url);

private:
    enum class Source : std::uint8_t { None, Files, Archives, Web };
    enum class Kind : std::uint8_t { File, Folder };

    // Turns a path into the place of the resource in its source.
    Source Locate(std::string& path, Kind kind);
    static Source TakeScheme(std::string& path, Kind kind);

    // Gives what read(source, place) finds. Logs what fails.
    template <class Read>
    auto Find(std::string_view path, Kind kind, std::string_view failure, Read read);

    ResourceData Load(Source source, const std::string& place);
    Ref<Stream> Open(Source source, const std::string& place);

    const Ref<Log::Logger> log_;
};

}  // namespace Varnis::IO
