/*
 * Puts each value behind the one before it and leaves out the names, which serve only for errors.
 * Values are checked before they are put.
 */
#include "platform/engine/bundles/FieldWriter.h"

#include <cmath>

namespace Engine {

void FieldWriter::Fail(const std::string& what) {
    throw std::invalid_argument("The field " + std::string(name_) + " cannot be written: " + what);
}

void FieldWriter::Value(std::span<float> values) {
    for (const float value : values)
        if (!std::isfinite(value)) Fail("this is no number");
    writer_.Put(std::as_bytes(values));
}

void FieldWriter::Choice(std::int32_t& value, std::span<const std::string_view> names) {
    if (value < 0 || std::cmp_greater_equal(value, names.size())) Fail("there is no such choice");
    writer_.Put(value);
}

// Four items of 12 bytes become the numbers 12 and 4, then 48 bytes. ItemSize must not be 0, since
// it divides.
void FieldWriter::Bytes(Row& row) {
    const std::span<const std::byte> bytes = row.Bytes();
    writer_.PutCount(row.ItemSize);
    writer_.PutCount(bytes.size() / row.ItemSize);
    writer_.Put(bytes);
}

}  // namespace Engine
