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
// What cannot be written is std::invalid_argument with the reason. With templates it belongs to the main
// thread, else to any.
class BundleWriter {
public:
    // Other bundles know this one by its name, which is its place below "/res/".
    BundleWriter(std::string name, const AssetKinds& kinds);

    // Adds an asset, for which one can ask by its name, with all that it uses. Those of one kind have
    // different names.
    void Add(std::shared_ptr<const Asset> asset);
    // This asset stays in another bundle, where one can ask for it. Said before something here uses it.
    void LeaveIn(std::string bundle, std::shared_ptr<const Asset> asset);

    const std::string& Name() const noexcept { return name_; }
    // The bundles in which something was left that is used here.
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
    // By which references name them; 0 while it is being written. Holding them keeps their addresses.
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
