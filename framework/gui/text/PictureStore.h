#pragma once

#include "framework/gui/cell/CPJResource.h"

namespace Varnis::GUI::RichText {

// Images and cell projects that are loaded when they are first asked for, by the names that texts give them.
// It disposes of what it has loaded.
class PictureStore : public Disposable {
public:
    // Stands before the names.
    std::string Root;

    // Null for what cannot be found; that is looked for again.
    Ref<Display::Image> LoadImage(const std::string& file);
    Ref<Cell::CPJResource> LoadResource(const std::string& file);

    // Those of others, who dispose of them. Null is left out.
    void AddImage(const std::string& file, const Ref<Display::Image>& img);
    void AddResource(const std::string& file, const Ref<Cell::CPJResource>& res);

    // The memory of all pictures, until they are drawn again.
    void ReleaseTexture();

protected:
    void Disposing() override;

private:
    template <class T>
    struct Entry {
        Ref<T> Object;
        bool IsOwn = false;
    };

    HashMap<std::string, Entry<Display::Image>> images_;
    HashMap<std::string, Entry<Cell::CPJResource>> resources_;
};

}  // namespace Varnis::GUI::RichText
