#pragma once

#include <string>
#include <utility>

#include "framework/gui/cell/CPJResource.h"

namespace Varnis::GUI::RichText {

// A picture or a cell project, which is loaded when it is first asked for and kept until Dispose. After that
// it can be loaded again.
class AbstractLoader {
public:
    // Without a name, nothing is loaded.
    explicit AbstractLoader(Text name) : name_(std::move(name)) {}
    virtual ~AbstractLoader() = default;
    AbstractLoader(const AbstractLoader&) = delete;
    AbstractLoader& operator=(const AbstractLoader&) = delete;

    const Text& FileName() const noexcept { return name_; }

    // Load from this path if nothing is held yet. Null if nothing is found there, and for the other kind of
    // loader.
    virtual Ref<Display::Image> GetImage(const std::string& /*filePath*/) { return nullptr; }
    virtual Ref<Cell::CPJResource> GetAtlasResource(const std::string& /*filePath*/) { return nullptr; }

    virtual bool IsLoaded() const = 0;
    // Frees the memory of all pictures until they are drawn again.
    virtual void ReleaseTexture() = 0;
    virtual void Dispose() = 0;

private:
    Text name_;
};

// What both kinds share.
template <class T>
class HoldingLoader : public AbstractLoader {
public:
    using AbstractLoader::AbstractLoader;

    bool IsLoaded() const final { return held_ != nullptr; }
    void ReleaseTexture() final {
        if (held_) held_->ReleaseTexture();
    }
    void Dispose() final {
        if (const Ref<T> gone = std::exchange(held_, nullptr)) gone->Dispose();
    }

protected:
    template <class Load>
    const Ref<T>& Hold(const Load& load) {
        if (!held_ && !FileName().IsNull()) held_ = load();
        return held_;
    }

private:
    Ref<T> held_;
};

class ImageLoader final : public HoldingLoader<Display::Image> {
public:
    using HoldingLoader::HoldingLoader;
    Ref<Display::Image> GetImage(const std::string& filePath) override;
};

class AtlasLoader final : public HoldingLoader<Cell::CPJResource> {
public:
    using HoldingLoader::HoldingLoader;
    Ref<Cell::CPJResource> GetAtlasResource(const std::string& filePath) override;
};

}  // namespace Varnis::GUI::RichText
