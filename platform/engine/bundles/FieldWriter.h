#pragma once

#include <functional>
#include <memory>

#include "platform/engine/bundles/ByteWriter.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

// Writes the fields of an asset or component in the form that FieldReader reads. Throws std::invalid_argument
// for values that FieldReader would refuse.
class FieldWriter final : public Fields {
public:
    // Functions that return the number by which a reference names an asset or object.
    struct Numbers {
        std::function<std::uint32_t(const std::shared_ptr<Asset>&)> OfAsset;
        std::function<std::uint32_t(const GameObject&)> OfObject;
    };

    FieldWriter(ByteWriter& writer, const Numbers& numbers) : writer_(writer), numbers_(numbers) {}

private:
    void Begin(std::string_view name) override { name_ = name; }

    void Value(bool& value) override { writer_.Put<std::uint8_t>(value); }
    void Value(std::int32_t& value) override { writer_.Put(value); }
    void Value(std::uint32_t& value) override { writer_.Put(value); }
    void Value(float& value) override { Value(std::span(&value, 1)); }
    void Value(std::string& value) override { writer_.PutText(value); }
    void Value(std::span<float> values) override;
    void Choice(std::int32_t& value, std::span<const std::string_view> names) override;
    void Bytes(Row& row) override;
    void Reference(Handle<GameObject>& object) override {
        writer_.Put<std::uint32_t>(object ? numbers_.OfObject(*object) : 0);
    }
    void Reference(std::shared_ptr<Asset>& asset) override {
        writer_.Put<std::uint32_t>(asset ? numbers_.OfAsset(asset) : 0);
    }
    std::size_t Count(std::size_t count) override {
        writer_.PutCount(count);
        return count;
    }
    void Fail(const std::string& what) override;

    ByteWriter& writer_;
    const Numbers& numbers_;
    std::string_view name_;
};

}  // namespace Engine
