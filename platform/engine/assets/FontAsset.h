#pragma once

#include <memory>

#include "platform/engine/assets/Asset.h"
#include "platform/fonts/Font.h"

namespace Engine {

// A font for texts.
class FontAsset final : public Asset {
public:
    FontAsset() = default;
    // Throws std::invalid_argument for a face that cannot be read, and for a font without faces.
    explicit FontAsset(Fonts::FontFile file) : Font(std::make_shared<Fonts::Font>(std::move(file))) {}

    std::shared_ptr<Fonts::Font> Font;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
