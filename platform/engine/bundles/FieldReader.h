#pragma once

#include <span>
#include <vector>

#include "platform/engine/bundles/ByteReader.h"
#include "platform/engine/bundles/Contents.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

// Fills the fields of an asset or component from the bytes of a bundle. Throws std::invalid_argument for
// values that a field cannot have.
class FieldReader final : public Fields {
public:
    // References lead to assets that were read before, and to `objects`.
    FieldReader(ByteReader& reader, const BundleContents& contents, std::span<GameObject* const> objects)
        : reader_(reader), contents_(contents), objects_(objects) {}

    bool HasMissing() const noexcept { return !missing_.empty(); }
    std::vector<MissingAssets::Place> TakeMissing() noexcept { return std::move(missing_); }

private:
    void Begin(std::string_view name) override;
    void BeginItem(std::size_t) override { Begin(name_); }
    void End() override { --depth_; }

    void Value(bool& value) override { value = reader_.TakeBool(); }
    void Value(std::int32_t& value) override { value = reader_.Take<std::int32_t>(); }
    void Value(std::uint32_t& value) override { value = reader_.Take<std::uint32_t>(); }
    void Value(float& value) override { Value(std::span(&value, 1)); }
    void Value(std::string& value) override { value = reader_.TakeText(); }
    void Value(std::span<float> values) override;
    void Choice(std::int32_t& value, std::span<const std::string_view> names) override;
    void Bytes(Row& row) override;
    void Reference(Handle<GameObject>& object) override;
    void Reference(std::shared_ptr<Asset>& asset) override;
    std::size_t Count(std::size_t) override { return reader_.Take<std::uint32_t>(); }
    void Fail(const std::string& what) override;

    ByteReader& reader_;
    const BundleContents& contents_;
    const std::span<GameObject* const> objects_;
    std::vector<MissingAssets::Place> missing_;
    std::size_t references_ = 0;
    std::string_view name_;
    int depth_ = 0;
};

}  // namespace Engine
