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

// References to assets of other bundles, which are null until those are loaded.
struct MissingAssets {
    struct Place {
        std::size_t Reference;  // counted among the references to assets that the thing has
        std::uint32_t Other;    // in BundleContents::Others
    };
    // Whose references they are: one of both.
    std::shared_ptr<Engine::Asset> Asset;
    Handle<Engine::Component> Component;
    std::vector<Place> Places;
};

// What a bundle brings. Any thread can read it; its trees are bytes until a TreeBuilder makes objects of
// them.
struct BundleContents {
    struct Item {
        std::shared_ptr<Engine::Asset> Asset;
        bool IsListed = false;  // one can ask for it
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

    // std::invalid_argument, with the reason, for a broken bundle.
    static BundleContents Read(IByteSource& bytes, const AssetKinds& kinds);
    // The same without mark and compression.
    static BundleContents ReadUnpacked(IByteSource& bytes, const AssetKinds& kinds);
};

}  // namespace Engine
