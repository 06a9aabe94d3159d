#pragma once

#include <memory>
#include <optional>

#include "framework/core/base/Text.h"
#include "framework/core/components/BitSet.h"
#include "framework/reflect/geometry/GeometryTypes.h"

namespace Orbel::Data::Message {

// An optional position in a message. Only the coordinates are written; a flag of the message tells whether
// they are there.
struct OptionalVector3 : std::optional<Varnis::Geometry::Vector3> {
    using optional::optional;
    using optional::operator=;

    template <class Archive>
    void io(Archive& archive) {
        if constexpr (!Archive::IsWriting) emplace();
        value().io(archive);
    }
};

// A text that is null in most records, and then takes no more memory than a pointer. It is written like any
// other text.
class RareText {
public:
    RareText() = default;
    RareText(const RareText& other) { *this = other.Get(); }
    RareText(RareText&&) = default;
    RareText& operator=(const RareText& other) {
        if (text_ != nullptr || other.text_ != nullptr) *this = other.Get();
        return *this;
    }
    RareText& operator=(RareText&&) = default;
    RareText& operator=(const Varnis::Text& value);

    const Varnis::Text& Get() const noexcept {
        static const Varnis::Text null;
        return text_ != nullptr ? *text_ : null;
    }
    friend bool operator==(const RareText& a, const RareText& b) noexcept { return a.Get() == b.Get(); }

    template <class Archive>
    void io(Archive& archive) {
        Varnis::Text text = Get();
        archive.UTF(text);
        if constexpr (!Archive::IsWriting) *this = text;
    }

private:
    std::unique_ptr<Varnis::Text> text_;
};

}  // namespace Orbel::Data::Message

DESCRIBE_TYPE(Orbel::Data::Message::OptionalVector3);
DESCRIBE_TYPE(Orbel::Data::Message::RareText);
DESCRIBE_TYPE(Varnis::BitSet8);
