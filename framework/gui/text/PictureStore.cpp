/*
 * Looks up pictures and cell projects by name: first among the objects that were added, then among
 * the loaders of earlier calls, and at last with a new loader. Both kinds share this search and
 * differ in the loader type and the getter.
 */
#include "framework/gui/text/PictureStore.h"

namespace Varnis::GUI::RichText {

namespace {

template <class Loader, class T, class Get>
Ref<T> Find(const HashMap<std::string, Ref<T>>& given, HashMap<std::string, Ref<AbstractLoader>>& loaders,
            const std::string& file, const Get& get) {
    if (const auto* const one = given.Find(file)) return *one;
    // The key is the name without Root, so a name that is already loaded keeps its object when
    // Root changes.
    if (const auto* const known = loaders.Find(file)) return get(**known);
    const Ref<AbstractLoader> loader = MakeRef<Loader>(file);
    const Ref<T> loaded = get(*loader);
    // The loader is stored after loading, so an exception from `get` leaves no entry behind.
    if (loaded) loaders.Put(file, loader);
    return loaded;
}

}  // namespace

Ref<Display::Image> PictureStore::LoadImage(const std::string& file) {
    return Find<ImageLoader>(images_, imageLoaders_, file,
                             [&](AbstractLoader& loader) { return loader.GetImage(Root + file); });
}

Ref<Cell::CPJResource> PictureStore::LoadResource(const std::string& file) {
    return Find<AtlasLoader>(resources_, resourceLoaders_, file,
                             [&](AbstractLoader& loader) { return loader.GetAtlasResource(Root + file); });
}

void PictureStore::AddImage(const std::string& file, const Ref<Display::Image>& img) {
    // An added object hides one that was loaded under the same name; the loaded one stays in its
    // table until Disposing.
    if (img) images_.Put(file, img);
}

void PictureStore::AddResource(const std::string& file, const Ref<Cell::CPJResource>& res) {
    if (res) resources_.Put(file, res);
}

void PictureStore::ReleaseTexture() {
    const auto release = [](const auto& table) {
        for (const auto& [name, one] : table) one->ReleaseTexture();
    };
    release(images_);
    release(resources_);
    release(imageLoaders_);
    release(resourceLoaders_);
}

void PictureStore::Disposing() {
    for (auto* const loaders : {&imageLoaders_, &resourceLoaders_}) {
        for (const auto& [name, loader] : *loaders) loader->Dispose();
        loaders->Clear();
    }
    // Only the references go here, since the owners dispose these objects.
    images_.Clear();
    resources_.Clear();
}

}  // namespace Varnis::GUI::RichText
