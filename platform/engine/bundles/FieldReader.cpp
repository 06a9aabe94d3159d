/*
 * Takes the value of each field from the reader as Describe asks for it, and throws with the name
 * of the field when the value is impossible. Numbers of objects and assets become references here.
 * Those to other bundles stay null and are noted in missing_, from which a MissingFinder sets them
 * later.
 */
#include "platform/engine/bundles/FieldReader.h"

#include <cmath>
#include <stdexcept>

namespace Engine {

// Fields inside each other raise the depth and End lowers it again, so this limits nesting, not
// the number of fields.
void FieldReader::Begin(std::string_view name) {
    name_ = name;
    if (++depth_ > BundleFormat::DepthLimit) Fail("it stands too deep");
}

void FieldReader::Fail(const std::string& what) {
    throw std::invalid_argument("The bundle has a wrong " + std::string(name_) + ": " + what);
}

void FieldReader::Value(std::span<float> values) {
    reader_.Take(std::as_writable_bytes(values));
    for (const float value : values)
        if (!std::isfinite(value)) Fail("this is no number");
}

void FieldReader::Choice(std::int32_t& value, std::span<const std::string_view> names) {
    value = reader_.Take<std::int32_t>();
    if (value < 0 || std::cmp_greater_equal(value, names.size())) Fail("there is no such choice");
}

void FieldReader::Bytes(Row& row) {
    if (reader_.Take<std::uint32_t>() != row.ItemSize) Fail("its values have another size");
    reader_.TakeRow(
        reader_.Take<std::uint32_t>(), row.ItemSize, [&](std::size_t count) { row.Resize(count); },
        [&] { return row.Bytes(); });
}

void FieldReader::Reference(Handle<GameObject>& object) {
    const auto number = reader_.Take<std::uint32_t>();
    if (number > objects_.size()) Fail("there is no such object");
    // Objects count from 1, so 1 means objects_[0], and 0 means null.
    object = number > 0 ? Handle<GameObject>(*objects_[number - 1]) : nullptr;
}

void FieldReader::Reference(std::shared_ptr<Asset>& asset) {
    const auto number = reader_.Take<std::uint32_t>();
    // Null references count too. MissingFinder counts in the same way, so the index leads it back
    // to this field.
    const std::size_t reference = references_++;
    asset = nullptr;
    // For example, 0x80000002 means Others[2].
    if (number >= BundleFormat::FirstOther) {
        const std::uint32_t other = number - BundleFormat::FirstOther;
        if (other >= contents_.Others.size()) Fail("there is no such asset of another bundle");
        missing_.push_back({reference, other});
    } else if (number > 0) {
        if (number > contents_.Items.size()) Fail("there is no such asset");
        asset = contents_.Items[number - 1].Asset;
    }
}

}  // namespace Engine
