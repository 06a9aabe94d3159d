/*
 * Opens cell projects and hands out their atlases and sprites. CreateResource picks the loader,
 * and the constructor then creates an atlas for each image set. Sprites are built on first request
 * by GetSpriteMeta and kept, so repeated requests share one object. Disposing ends the atlases,
 * empties both tables and disposes the loader.
 */
#include "framework/gui/cell/CPJResource.h"

#include "framework/io/Resource.h"

namespace Varnis::GUI::Cell {

namespace {

template <class Loader>
Ref<CPJResource> Open(const std::string& path) {
    const Ref<IO::Stream> stream = IO::Resource::OpenStream(path);
    // Only a missing file leads on to the XML. An exception from Load passes through, so a broken
    // binary file does not.
    if (!stream) return nullptr;
    const auto loader = MakeRef<Loader>();
    loader->Load(path, *stream);
    return MakeRef<CPJResource>(loader);
}

}  // namespace

CPJResource::CPJResource(Ref<CPJLoader> loader) : loader_(std::move(loader)) {
    for (const auto& [name, set] : loader_->ImgTable) images_.Add(name, CPJAtlas::Create(set, *loader_));
}

Ref<CPJResource> CPJResource::CreateResource(const std::string& file_name) {
    const std::string file = IO::Resource::FormatPath(file_name);
    const std::size_t end = file.rfind('.');
    if (end == std::string::npos) throw ArgumentException("A cell project without an ending: " + file);
    const Ref<CPJResource> binary = Open<CPJLoaderBIN>(file.substr(0, end) + ".bin");
    return binary ? binary : Open<CPJLoaderXML>(file);
}

Ref<Game::CSpriteMeta> CPJResource::GetSpriteMeta(std::string_view key) {
    if (const auto known = sprites_.Get(key)) return known;
    const Ref<SpriteSet> set = loader_->SprTable.Get(key);
    if (!set) return nullptr;
    const Ref<CPJAtlas> atlas = GetAtlas(set->ImagesName);
    // Failures are not remembered; the next request searches again.
    if (!atlas) return nullptr;
    const auto sprite = MakeRef<Game::CSpriteMeta>(set, atlas);
    sprites_.Put(set->Name, sprite);
    return sprite;
}

void CPJResource::ReleaseTexture() {
    for (const auto& [name, atlas] : images_) atlas->ReleaseTexture();
}

void CPJResource::Disposing() {
    for (const auto& [name, atlas] : images_) atlas->Dispose();
    images_.Clear();
    sprites_.Clear();
    loader_->Dispose();
}

}  // namespace Varnis::GUI::Cell
