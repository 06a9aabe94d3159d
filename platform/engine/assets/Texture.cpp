#include "platform/engine/assets/Texture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>
#include <string>

#include "platform/engine/Application.h"
#include "platform/engine/assets/PictureFiles.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

void CheckSize(int width, int height) {
    if (width < 1 || height < 1 || width > Texture::LargestSide || height > Texture::LargestSide)
        throw std::invalid_argument("There is no picture of " + std::to_string(width) + " x " +
                                    std::to_string(height) + " pixels");
}

}  // namespace

Texture::Texture(int width, int height, PixelFormat format)
    : width_(width), height_(height), format_(format) {
    CheckSize(width, height);
}

std::shared_ptr<Texture> Texture::Create(int width, int height) {
    const std::shared_ptr<Texture> texture(new Texture(width, height, PixelFormat::Rgba8));
    texture->bytes_.resize(Graphics::BytesOf(PixelFormat::Rgba8, width, height));
    return texture;
}

std::shared_ptr<Texture> Texture::CreatePacked() {
    const std::shared_ptr<Texture> texture(new Texture(1, 1, PixelFormat::Rgba8));
    texture->packed_ = std::make_shared<PackedPixels>(std::vector<std::byte>());
    return texture;
}

std::shared_ptr<Texture> Texture::Create(int width, int height, PixelFormat format,
                                         std::vector<std::byte> bytes) {
    const std::shared_ptr<Texture> texture(new Texture(width, height, format));
    texture->bytes_ = std::move(bytes);
    texture->Check();
    texture->bytes_.resize(Graphics::BytesOf(format, width, height));
    return texture;
}

std::shared_ptr<Texture> Texture::Read(std::span<const std::uint8_t> file) {
    constexpr std::array<std::uint8_t, 4> png = {0x89, 'P', 'N', 'G'};
    constexpr std::array<std::uint8_t, 2> jpeg = {0xff, 0xd8};
    const auto begins = [&](std::span<const std::uint8_t> mark) {
        return file.size() > mark.size() && std::ranges::equal(mark, file.first(mark.size()));
    };
    if (!begins(png) && !begins(jpeg))
        throw std::invalid_argument("This is neither a PNG nor a JPEG picture");
    PictureFile picture = begins(png) ? ReadPng(file) : ReadJpeg(file);
    return Create(picture.Width, picture.Height, PixelFormat::Rgba8, std::move(picture.Pixels));
}

std::shared_ptr<Texture> Texture::CreateTarget(int width, int height) {
    const std::shared_ptr<Texture> texture(new Texture(width, height, PixelFormat::Rgba8));
    texture->isTarget_ = true;
    return texture;
}

std::shared_ptr<Texture> Texture::TakeTarget(int width, int height) {
    // Released targets, the newest last. More than a few are not worth their memory.
    static auto& free = *new std::vector<std::shared_ptr<Texture>>;
    constexpr std::size_t most = 8;
    const auto found = std::ranges::find_if(
        free, [&](const auto& one) { return one->width_ == width && one->height_ == height; });
    std::shared_ptr<Texture> texture;
    if (found != free.end()) {
        texture = std::move(*found);
        free.erase(found);
        texture->Discard();
    } else {
        texture = CreateTarget(width, height);
    }
    Texture* const lent = texture.get();
    return {lent, [texture = std::move(texture)](Texture*) mutable {
                if (free.size() == most) free.erase(free.begin());
                free.push_back(std::move(texture));
            }};
}

void Texture::Check() const {
    CheckSize(width_, height_);
    if (format_ > PixelFormat::Bc3) throw std::invalid_argument("The picture has an unknown format");
    const std::size_t size = Graphics::BytesOf(format_, width_, height_);
    if (!isTarget_ && !(packed_ ? packed_->CanHold(size) : bytes_.size() >= size))
        throw std::invalid_argument("The picture " + Name() + " has too few bytes for its size");
}

std::size_t Texture::IndexOf(int x, int y) const {
    if (!IsReadable() || Graphics::IsPacked(format_))
        throw std::logic_error("The pixels of " + Name() + " are packed");
    if (x < 0 || y < 0 || x >= width_ || y >= height_)
        throw std::out_of_range("The picture " + Name() + " has no such pixel");
    const std::size_t index =
        static_cast<std::size_t>(y) * static_cast<std::size_t>(width_) + static_cast<std::size_t>(x);
    return format_ == PixelFormat::Rgba8 ? index * 4 : index;
}

void Texture::MarkChanged(int firstRow, int endRow) {
    const bool isFirst = changes_.End == 0;
    changes_ = {isFirst ? firstRow : std::min(changes_.First, firstRow), std::max(changes_.End, endRow)};
}

Colour Texture::Pixel(int x, int y) const {
    const std::size_t index = IndexOf(x, y);
    if (bytes_.empty()) return {0, 0, 0, 0};
    if (format_ == PixelFormat::Alpha8) return {255, 255, 255, std::to_integer<std::uint8_t>(bytes_[index])};
    Colour colour;
    std::memcpy(&colour, &bytes_[index], 4);
    return colour;
}

void Texture::SetPixel(int x, int y, const Colour& colour) {
    const std::size_t index = IndexOf(x, y);
    if (isTarget_) throw std::logic_error("Only cameras change the target " + Name());
    if (format_ == PixelFormat::Alpha8)
        bytes_[index] = std::byte{colour.A};
    else
        std::memcpy(&bytes_[index], &colour, 4);
    MarkChanged(y, y + 1);
}

void Texture::SetRows(int firstRow, std::span<const std::byte> rows) {
    const std::size_t start = IndexOf(0, firstRow);
    if (isTarget_) throw std::logic_error("Only cameras change the target " + Name());
    if (rows.size() > bytes_.size() - start)
        throw std::out_of_range("The picture " + Name() + " has fewer rows");
    std::ranges::copy(rows, bytes_.begin() + static_cast<std::ptrdiff_t>(start));
    const std::size_t row = bytes_.size() / static_cast<std::size_t>(height_);
    MarkChanged(firstRow, firstRow + static_cast<int>((rows.size() + row - 1) / row));
}

void Texture::SetPixels(int x, int y, const Texture& source, int sourceX, int sourceY, int width,
                        int height) {
    const auto clip = [](int& to, int& from, int& size, int toSide, int fromSide) {
        const int skipped = std::max({0, -to, -from});
        to += skipped;
        from += skipped;
        size = std::min({size - skipped, toSide - to, fromSide - from});
    };
    clip(x, sourceX, width, width_, source.width_);
    clip(y, sourceY, height, height_, source.height_);
    // Within one picture, the last pixel comes first if the part moves forward. Otherwise pixels would be
    // overwritten before they are read.
    const bool isForward = &source == this && (y > sourceY || (y == sourceY && x > sourceX));
    const auto at = [&](int step, int size) { return isForward ? size - 1 - step : step; };
    for (int i = 0; i < height; ++i)
        for (int j = 0; j < width; ++j) {
            const int row = at(i, height), column = at(j, width);
            SetPixel(x + column, y + row, source.Pixel(sourceX + column, sourceY + row));
        }
}

std::vector<std::uint8_t> Texture::ToPng() const {
    PictureFile picture{width_, height_, {}};
    picture.Pixels.resize(Graphics::BytesOf(PixelFormat::Rgba8, width_, height_));
    std::byte* to = picture.Pixels.data();
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x, to += 4) {
            const Colour colour = Pixel(x, y);
            std::memcpy(to, &colour, 4);
        }
    return WritePng(picture);
}

void Texture::ReadBack() {
    if (!isTarget_) return;
    bytes_.assign(Graphics::BytesOf(format_, width_, height_), std::byte{0});
    if (IPainter* const painter = Application::Current().Painter(); painter && !isDiscarded_)
        painter->Read(*this, bytes_);
    // Targets contain colours that are multiplied by their alpha. Readers expect plain colours.
    for (std::size_t i = 0; i < bytes_.size(); i += 4) {
        const int alpha = std::to_integer<int>(bytes_[i + 3]);
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t part = i; part < i + 3; ++part)
            bytes_[part] = static_cast<std::byte>(
                std::min(255, (std::to_integer<int>(bytes_[part]) * 255 + alpha / 2) / alpha));
    }
}

void Texture::Describe(Fields& fields) {
    fields("width", width_);
    fields("height", height_);
    fields("format", format_);
    fields("isTarget", isTarget_);
    fields("isSmooth", IsSmooth);
    fields("repeats", Repeats);
    std::vector<std::byte> stream = packed_ ? packed_->Stream() : PackedPixels::Pack(bytes_);
    fields("pixels", stream);
    if (packed_) packed_ = isTarget_ ? nullptr : std::make_shared<PackedPixels>(std::move(stream));
}

}  // namespace Engine
