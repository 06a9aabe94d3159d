#pragma once

#include "framework/gui/text/Loaders.h"

namespace Varnis::GUI::RichText {

// Images and cell projects by the names that texts give them, loaded when they are first needed. Disposing
// the store also disposes what it has loaded.
class PictureStore : public Disposable {
public:
    // Put in front of each name for loading.
    std::string Root;

    // Null if nothing is found. The next call searches again.
    Ref<Display::Image> LoadImage(const std::string& file);
    Ref<Cell::CPJResource> LoadResource(const std::string& file);

    // Add objects that somebody else owns and disposes. Null is ignored.
    void AddImage(const std::string& file, const Ref<Display::Image>& img);
    void AddResource(const std::string& file, const Ref<Cell::CPJResource>& res);

    // Frees the memory of all pictures until they are drawn again.
    void ReleaseTexture();

protected:
    void Disposing() override;

private:
    template <class T>
    using Table = HashMap<std::string, Ref<T>>;

    // What others own comes before what was loaded.
    Table<Display::Image> images_;
    Table<Cell::CPJResource> resources_;
    Table<AbstractLoader> imageLoaders_;
    Table<AbstractLoader> resourceLoaders_;
};

}  // namespace Varnis::GUI::RichText
