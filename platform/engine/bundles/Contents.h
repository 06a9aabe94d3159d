#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/AssetKinds.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/bundles/Format.h"
#include "platform/engine/bundles/IByteSource.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// References of one asset or component to assets of other bundles. They are null until those bundles are
// loaded.
struct MissingAssets {
    struct Place {
        std::size_t Reference;  // its index among all references to assets in the owner
        std::uint32_t Other;    // index into BundleContents::Others
    };
    // The owner of the references: either an asset or a component.
    std::shared_ptr<Engine::Asset> Asset;
    Handle<Engine::Component> Component;
    std::vector<Place> Places;
};

// The content of a bundle. Any thread can read it. Its trees of objects stay bytes until a TreeBuilder makes
// the objects.
struct BundleContents {
    struct Item {
        std::shared_ptr<Engine::Asset> Asset;
        bool IsListed = false;  // can be found by its name
    };
    struct Tree {
        std::shared_ptr<Engine::Template> Template;
        std::vector<std::byte> Bytes;
    };

    std::string Name;
    std::vector<BundleFormat::OtherAsset> Others;
    std::vector<std::string> Components;
    std::vector<Item> Items;
    std::vector<Tree> Trees;
    std::vector<MissingAssets> Missing;

    // Throws std::invalid_argument, with the reason, for a broken bundle.
    static BundleContents Read(IByteSource& bytes, const AssetKinds& kinds);
    // Reads the part behind the mark, which has to be unpacked already.
    static BundleContents ReadUnpacked(IByteSource& bytes, const AssetKinds& kinds);
};

}  // namespace Engine
