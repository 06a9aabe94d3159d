/*
 * Passes the bytes of a project file to the Read of the derived loader and finds pictures relative
 * to that file. Load must come before LoadImage, which takes the folder from the stored path.
 */
#include "framework/gui/cell/CPJLoader.h"

#include "framework/gui/display/GraphicsDriver.h"
#include "framework/io/Resource.h"
#include "framework/io/files/StreamReads.h"

namespace Varnis::GUI::Cell {

void CPJLoader::Load(const std::string& file) {
    if (const Ref<IO::Stream> stream = IO::Resource::OpenStream(file)) Load(file, *stream);
}

void CPJLoader::Load(const std::string& path, IO::Stream& stream) {
    path_ = path;
    Read(IO::IOUtil::ReadToEnd(stream));
}

Ref<Display::Image> CPJLoader::LoadImage(const std::string& img) const {
    const std::size_t end = path_.rfind('/');
    if (end == std::string::npos) throw ArgumentException("A cell project without a folder: " + path_);
    // "cell/hero.bin" gives the folder "cell/", with its slash. Both paths go through FormatPath,
    // so the prefix test below compares them in the same form.
    const std::string folder = IO::Resource::FormatPath(path_.substr(0, end + 1));
    const std::string file = IO::Resource::FormatPath(folder + img);
    if (!file.starts_with(folder)) throw InvalidDataException("A picture outside of its project: " + img);
    return Display::GraphicsDriver::Needed().CreateImage(file);
}

void CPJLoader::Disposing() {
    // An atlas has its own Ref to its set, apart from these tables.
    ImgTable.Clear();
    SprTable.Clear();
    MapTable.Clear();
    WorldTable.Clear();
}

}  // namespace Varnis::GUI::Cell
