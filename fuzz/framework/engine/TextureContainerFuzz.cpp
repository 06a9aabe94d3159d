/*
 * Opens the input as a texture file, both as it is and after packing it, and compares the widths.
 * A broken file counts as width -1, so two failures agree, but a failure on one side only is a
 * difference.
 */
#include <stdexcept>
#include <string_view>

#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/driver/images/EngineImage.h"
#include "framework/io/stream/FixedEdian.h"

namespace {

using namespace Varnis;

// Puts a zero and the unpacked size, four bytes each, before the ZLib data.
std::vector<std::uint8_t> Pack(std::span<const std::uint8_t> container) {
    IO::MemoryStream file;
    IO::LittleEdian::PutU32(file, 0);
    IO::LittleEdian::PutU32(file, static_cast<std::uint32_t>(container.size()));
    IO::GZipStream packed(IO::Borrow(file), IO::CompressionMode::Compress, IO::CompressionFormat::ZLib);
    packed.Write(container);
    // Ends the compressed data before the array is taken. Otherwise its last part could be
    // missing.
    packed.Dispose();
    return file.ToArray();
}

// The width of the texture in a file. -1 if the file is broken.
int WidthOf(std::span<const std::uint8_t> file, const std::string& name) {
    try {
        Engine3D::Impl::EngineImage image(file, name, "");
        return image.Texture()->Width();
    } catch (const IOException&) {
    } catch (const std::invalid_argument&) {
    }
    return -1;
}

}  // namespace

// A container must give the same result packed and unpacked.
void Try(std::string_view input) {
    const std::span<const std::uint8_t> bytes = BytesOf(input);
    // Here the raw input stands in the place of a packed file. The width does not matter, only
    // that reading ends normally or with an error that WidthOf catches.
    WidthOf(bytes, "a.g3z");
    if (WidthOf(bytes, "a.m3z") != WidthOf(Pack(bytes), "b.g3z"))
        throw std::logic_error("packing changed the picture");
}
