#pragma once

#include <functional>

#include "platform/engine/bundles/Contents.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

// Sets references of an asset or component to assets of other bundles that have been loaded meanwhile.
class MissingFinder final : public Fields {
public:
    // `find` returns the asset for an index into BundleContents::Others, or null.
    MissingFinder(MissingAssets& missing, std::function<std::shared_ptr<Asset>(std::uint32_t)> find)
        : missing_(missing), find_(std::move(find)) {}

    // Returns true when no reference is missing any more.
    bool Run();

private:
    void Value(bool&) override {}
    void Value(std::int32_t&) override {}
    void Value(std::uint32_t&) override {}
    void Value(float&) override {}
    void Value(std::string&) override {}
    void Value(std::span<float>) override {}
    void Choice(std::int32_t&, std::span<const std::string_view>) override {}
    void Bytes(Row&) override {}
    void Reference(Handle<GameObject>&) override {}
    void Reference(std::shared_ptr<Asset>& asset) override;
    std::size_t Count(std::size_t count) override { return count; }
    void Fail(const std::string& what) override;

    MissingAssets& missing_;
    const std::function<std::shared_ptr<Asset>(std::uint32_t)> find_;
    std::vector<std::pair<std::size_t, std::shared_ptr<Asset>>> found_;
    std::size_t references_ = 0;
};

}  // namespace Engine
