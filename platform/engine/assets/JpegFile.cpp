#include <csetjmp>
#include <cstdio>
#include <jerror.h>
#include <jpeglib.h>
#include <stdexcept>
#include <string>

#include "platform/engine/assets/PictureFiles.h"
#include "platform/engine/assets/Texture.h"

namespace Engine {

namespace {

// The library leaves a broken file by longjmp, which skips destructors: Decode must not have local objects
// that need one.
struct Faults {
    jpeg_error_mgr Manager;
    std::jmp_buf Back;
    char Text[JMSG_LENGTH_MAX];
};

void Fail(j_common_ptr jpeg) {
    auto& faults = *reinterpret_cast<Faults*>(jpeg->err);
    faults.Manager.format_message(jpeg, faults.Text);
    std::longjmp(faults.Back, 1);
}

// Turns the warning about a file that ends too early into an error. The library would fill the rest with
// grey.
void Notice(j_common_ptr jpeg, int level) {
    if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) Fail(jpeg);
}

void Decode(jpeg_decompress_struct& jpeg, std::span<const std::uint8_t> file, PictureFile& picture) {
    jpeg_mem_src(&jpeg, file.data(), static_cast<unsigned long>(file.size()));
    jpeg_read_header(&jpeg, TRUE);
    // Refuses sizes that the file cannot contain, before memory is taken: a block of 64 pixels needs at least
    // a bit.
    const std::size_t pixels = std::size_t{jpeg.image_width} * jpeg.image_height;
    if (jpeg.image_width > Texture::LargestSide || jpeg.image_height > Texture::LargestSide ||
        pixels / 512 > file.size())
        ERREXIT(&jpeg, JERR_IMAGE_TOO_BIG);
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    picture.Width = static_cast<int>(jpeg.output_width);
    picture.Height = static_cast<int>(jpeg.output_height);
    picture.Pixels.resize(pixels * 4);
    while (jpeg.output_scanline < jpeg.output_height) {
        const std::size_t row = jpeg.output_height - 1 - jpeg.output_scanline;
        auto* to = reinterpret_cast<JSAMPROW>(picture.Pixels.data()) + row * jpeg.output_width * 4;
        jpeg_read_scanlines(&jpeg, &to, 1);
    }
}

}  // namespace

PictureFile ReadJpeg(std::span<const std::uint8_t> file) {
    PictureFile picture;
    Faults faults{};
    jpeg_decompress_struct jpeg{};
    jpeg.err = jpeg_std_error(&faults.Manager);
    faults.Manager.error_exit = Fail;
    faults.Manager.emit_message = Notice;
    jpeg_create_decompress(&jpeg);
    const bool isFine = setjmp(faults.Back) == 0;
    if (isFine) Decode(jpeg, file, picture);
    jpeg_destroy_decompress(&jpeg);
    if (!isFine) throw std::invalid_argument("The JPEG picture is broken: " + std::string(faults.Text));
    return picture;
}

}  // namespace Engine
