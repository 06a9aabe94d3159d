#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <png.h>
#include <stdexcept>
#include <string>

#include "platform/engine/assets/PictureFiles.h"
#include "platform/engine/assets/Texture.h"

namespace Engine {

namespace {

// The file that the library reads. On errors the library leaves by longjmp, which skips destructors: Decode
// and Skim must not have local objects that need one.
struct Source {
    const std::uint8_t* Next;
    std::size_t Left;
    char Fault[100];
};

void Give(png_structp png, png_bytep to, std::size_t count) {
    auto& source = *static_cast<Source*>(png_get_io_ptr(png));
    if (count > source.Left) png_error(png, "it ends too early");
    std::memcpy(to, source.Next, count);
    source.Next += count;
    source.Left -= count;
}

void Fail(png_structp png, png_const_charp fault) {
    auto& source = *static_cast<Source*>(png_get_error_ptr(png));
    std::strncpy(source.Fault, fault, sizeof source.Fault - 1);
    std::longjmp(png_jmpbuf(png), 1);
}

void Begin(png_structp png, png_infop info) {
    png_set_user_limits(png, Texture::LargestSide, Texture::LargestSide);
    png_read_info(png, info);
}

// Reads all rows without keeping them, which shows that the file is complete.
void Skim(png_structp png, png_infop info) {
    Begin(png, info);
    const png_uint_32 width = png_get_image_width(png, info), height = png_get_image_height(png, info);
    const bool isInterlaced = png_get_interlace_type(png, info) != PNG_INTERLACE_NONE;
    png_read_update_info(png, info);
    for (int pass = 0; pass < (isInterlaced ? PNG_INTERLACE_ADAM7_PASSES : 1); ++pass) {
        if (isInterlaced && PNG_PASS_COLS(width, pass) == 0) continue;
        const png_uint_32 rows = isInterlaced ? PNG_PASS_ROWS(height, pass) : height;
        for (png_uint_32 row = 0; row < rows; ++row) png_read_row(png, nullptr, nullptr);
    }
}

// Converts any kind of PNG to red, green, blue and alpha.
void Decode(png_structp png, png_infop info, PictureFile& picture) {
    Begin(png, info);
    png_set_expand(png);
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
    picture.Width = static_cast<int>(png_get_image_width(png, info));
    picture.Height = static_cast<int>(png_get_image_height(png, info));
    const std::size_t row = png_get_rowbytes(png, info);
    picture.Pixels.resize(row * static_cast<std::size_t>(picture.Height));
    for (int pass = 0; pass < passes; ++pass)
        for (int y = picture.Height; y-- > 0;)
            png_read_row(
                png, reinterpret_cast<png_bytep>(picture.Pixels.data()) + row * static_cast<std::size_t>(y),
                nullptr);
}

// Returns false when the file is broken, with the reason in source.Fault.
bool Run(Source& source, PictureFile* picture) {
    png_structp png =
        png_create_read_struct(PNG_LIBPNG_VER_STRING, &source, Fail, [](png_structp, png_const_charp) {});
    png_infop info = png_create_info_struct(png);
    const bool isFine = setjmp(png_jmpbuf(png)) == 0;
    if (isFine) {
        png_set_read_fn(png, &source, Give);
        if (picture)
            Decode(png, info, *picture);
        else
            Skim(png, info);
    }
    png_destroy_read_struct(&png, &info, nullptr);
    return isFine;
}

}  // namespace

PictureFile ReadPng(std::span<const std::uint8_t> file) {
    PictureFile picture;
    // A few bytes may announce a huge picture, so read the file once without keeping pixels, and take memory
    // for them only if it is complete.
    for (PictureFile* const to : {static_cast<PictureFile*>(nullptr), &picture}) {
        Source source{file.data(), file.size(), {}};
        if (!Run(source, to))
            throw std::invalid_argument("The PNG picture is broken: " + std::string(source.Fault));
    }
    return picture;
}

std::vector<std::uint8_t> WritePng(const PictureFile& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.Width);
    image.height = static_cast<png_uint_32>(picture.Height);
    // Opaque pictures are written without alpha, since some programs show files with it differently.
    bool isOpaque = true;
    for (std::size_t i = 3; i < picture.Pixels.size(); i += 4)
        isOpaque = isOpaque && picture.Pixels[i] == std::byte{255};
    std::vector<std::byte> colours;
    if (isOpaque)
        for (std::size_t i = 0; i < picture.Pixels.size(); i += 4)
            colours.insert(colours.end(), picture.Pixels.begin() + static_cast<std::ptrdiff_t>(i),
                           picture.Pixels.begin() + static_cast<std::ptrdiff_t>(i) + 3);
    image.format = isOpaque ? PNG_FORMAT_RGB : PNG_FORMAT_RGBA;
    const auto row = static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(image));

    std::vector<std::uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    // A negative length of rows tells the library that the bottom row comes first.
    if (!png_image_write_to_memory(&image, file.data(), &size, 0,
                                   isOpaque ? colours.data() : picture.Pixels.data(), -row, nullptr))
        throw std::runtime_error("The picture could not become a PNG file: " + std::string(image.message));
    file.resize(size);
    return file;
}

}  // namespace Engine
