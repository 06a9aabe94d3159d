#include "framework/gui/text/PictureStore.h"

#include "framework/gui/display/GraphicsDriver.h"

namespace Varnis::GUI::RichText {

namespace {

template <class Table, class Load>
auto Find(Table& table, const std::string& file, const Load& load) {
    if (const auto* const known = table.Find(file)) return known->Object;
    const auto loaded = load();
    if (loaded) table.Put(file, {loaded, true});
    return loaded;
}

void ForEach(const auto& table, const auto& visit) {
    for (const auto& [name, entry] : table) visit(entry);
}

}  // namespace

Ref<Display::Image> PictureStore::LoadImage(const std::string& file) {
    return Find(images_, file, [&] { return Display::GraphicsDriver::Needed().CreateImage(Root + file); });
}

Ref<Cell::CPJResource> PictureStore::LoadResource(const std::string& file) {
    return Find(resources_, file, [&] { return Cell::CPJResource::CreateResource(Root + file); });
}

void PictureStore::AddImage(const std::string& file, const Ref<Display::Image>& img) {
    if (img) images_.Put(file, {img, false});
}

void PictureStore::AddResource(const std::string& file, const Ref<Cell::CPJResource>& res) {
    if (res) resources_.Put(file, {res, false});
}

void PictureStore::ReleaseTexture() {
    const auto release = [](const auto& entry) { entry.Object->ReleaseTexture(); };
    ForEach(images_, release);
    ForEach(resources_, release);
}

void PictureStore::Disposing() {
    const auto dispose = [](const auto& entry) {
        if (entry.IsOwn) entry.Object->Dispose();
    };
    ForEach(images_, dispose);
    ForEach(resources_, dispose);
    images_.Clear();
    resources_.Clear();
}

}  // namespace Varnis::GUI::RichText
