#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/AssetKinds.h"
#include "platform/engine/bundles/ByteWriter.h"
#include "platform/engine/bundles/FieldWriter.h"
#include "platform/engine/bundles/Format.h"

namespace Engine {

class Template;

// Makes a bundle:
//
//     BundleWriter writer("audio/jump.ab", application.Bundles().Kinds());
//     writer.Add(clip);
//     const std::vector<std::byte> bytes = writer.Finish();
//
// All functions throw std::invalid_argument, with the reason, for what cannot be written. Writers of
// templates belong to the main thread, others to any.
class BundleWriter {
public:
    // `name` is the bundle's path below "/res/", by which other bundles refer to it.
    BundleWriter(std::string name, const AssetKinds& kinds);

    // Adds an asset, which can be found by its name, with all assets that it uses. Assets of one kind need
    // different names.
    void Add(std::shared_ptr<const Asset> asset);
    // Says that an asset is in another bundle, where it can be found by its name. Call it before something
    // that uses the asset is added.
    void LeaveIn(std::string bundle, std::shared_ptr<const Asset> asset);

    const std::string& Name() const noexcept { return name_; }
    // The names of the other bundles whose assets are used in this one.
    std::vector<std::string> Dependencies() const;

    std::vector<std::byte> Finish() const;

private:
    std::uint32_t NumberOf(const std::shared_ptr<const Asset>& asset);
    std::uint32_t NumberOfComponent(std::string_view name);
    const AssetKind& KindOf(const Asset& asset) const;
    void Write(const std::shared_ptr<const Asset>& asset);
    std::vector<std::byte> WriteTree(const Template& tree);

    const std::string name_;
    const AssetKinds& kinds_;
    // The number of each asset in references; 0 while the asset is being written. Sharing the assets keeps
    // their addresses from being used again.
    std::map<std::shared_ptr<const Asset>, std::uint32_t> numbers_;
    std::map<std::shared_ptr<const Asset>, std::string> elsewhere_;
    struct Listed {
        const AssetKind* Kind;
        std::string Name;
        std::uint32_t Number;
    };
    std::vector<Listed> listed_;
    std::vector<BundleFormat::OtherAsset> others_;
    std::vector<std::string> components_;
    std::uint32_t count_ = 0;
    ByteWriter items_;
};

}  // namespace Engine
