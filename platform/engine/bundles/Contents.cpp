/*
 * Turns the bytes of a bundle into BundleContents. Read checks the mark and puts an Inflater
 * before the rest, and ReadUnpacked takes the sections in their fixed order. ReadItem makes each
 * asset and fills it at once, except that a template keeps its bytes for later. The order matters,
 * since a reference to an asset is looked up among the items read so far.
 */
#include "platform/engine/bundles/Contents.h"

#include <stdexcept>

#include "platform/engine/bundles/FieldReader.h"
#include "platform/engine/bundles/Inflater.h"

namespace Engine {

namespace {

void ReadItem(ByteReader& reader, const AssetKinds& kinds, BundleContents& contents) {
    const std::string name = reader.TakeText();
    const AssetKind* const kind = kinds.Find(name);
    if (!kind) throw std::invalid_argument("The bundle has an asset of an unknown kind: " + name);
    const std::shared_ptr<Asset> asset = kind->Make();
    asset->SetName(reader.TakeText());
    // The block of a template begins with its own count, so it can be set aside here without
    // understanding it.
    if (auto tree = std::dynamic_pointer_cast<Template>(asset)) {
        contents.Trees.push_back({std::move(tree), reader.TakeBytes()});
    } else {
        // No objects are passed, so a reference to an object inside an asset can only be null;
        // another number throws.
        FieldReader fields(reader, contents, {});
        asset->Describe(fields);
        // References to other bundles are still null when Check runs.
        asset->Check();
        if (fields.HasMissing()) contents.Missing.push_back({asset, {}, fields.TakeMissing()});
    }
    // Added only now, so that an asset cannot refer to itself.
    contents.Items.push_back({asset});
}

}  // namespace

BundleContents BundleContents::Read(IByteSource& bytes, const AssetKinds& kinds) {
    std::array<std::byte, BundleFormat::Mark.size()> mark;
    // A source may return fewer bytes than asked for, so this goes on until the mark is full.
    for (std::size_t there = 0; there < mark.size();) {
        const std::size_t count = bytes.Read(std::span(mark).subspan(there));
        if (count == 0) throw std::invalid_argument("This is no bundle");
        there += count;
    }
    if (mark != BundleFormat::Mark) throw std::invalid_argument("This is no bundle of this version");
    Inflater unpacked(bytes);
    return ReadUnpacked(unpacked, kinds);
}

BundleContents BundleContents::ReadUnpacked(IByteSource& bytes, const AssetKinds& kinds) {
    ByteReader reader(bytes);
    BundleContents contents;
    contents.Name = reader.TakeText();
    // Each item needs some bytes, so a wrong count soon ends in an error.
    for (auto left = reader.Take<std::uint32_t>(); left > 0; --left) {
        std::string bundle = reader.TakeText();
        std::string kind = reader.TakeText();
        contents.Others.push_back({std::move(bundle), std::move(kind), reader.TakeText()});
    }
    for (auto left = reader.Take<std::uint32_t>(); left > 0; --left)
        contents.Components.push_back(reader.TakeText());
    for (auto left = reader.Take<std::uint32_t>(); left > 0; --left) ReadItem(reader, kinds, contents);
    for (auto left = reader.Take<std::uint32_t>(); left > 0; --left) {
        const auto number = reader.Take<std::uint32_t>();
        // Numbers count from 1: with three items, 1 to 3 are allowed, and 3 marks Items[2].
        if (number == 0 || number > contents.Items.size())
            throw std::invalid_argument("The bundle lists an asset that it does not have");
        contents.Items[number - 1].IsListed = true;
    }
    if (!reader.IsAtEnd()) throw std::invalid_argument("The bundle goes on behind its end");
    return contents;
}

}  // namespace Engine
