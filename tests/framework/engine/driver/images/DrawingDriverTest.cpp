/*
 * Checks how the drawing driver finds, decodes, releases and draws pictures, and how its vertex
 * buffers and text layers behave. Pictures are built in memory, written to a temporary folder or
 * an archive where a path is needed, and loaded through the driver that the fixture installs for
 * each test. The application's messages are gathered in one string, so a test can demand silence
 * or an exact complaint. Taking the messages empties that string, so each check covers just what
 * happened since the check before. Drawing tests render to a tiny target in memory and compare its
 * pixels.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/GZipStream.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/images/EngineQuards2D.h"
#include "framework/gui/display/VertexUtils.h"
#include "platform/engine/assets/PlainBytes.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/gui/m3z/Container.h"

namespace Varnis::Engine3D::Impl {
namespace {

using Engine::Colour;
using Engine::Texture;
using GUI::Display::VertexTopology;
using GUI::M3Z::Container;
using GUI::M3Z::M3ZType;
using Bytes = Container::Bytes;

constexpr Colour Clear{0, 0, 0, 0}, Red = Colour::Of(0xFF0000), Green = Colour::Of(0x00FF00),
                                    Blue = Colour::Of(0x0000FF);

std::string TextOf(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

// Copies the pixel memory, so the result stays valid after the texture has changed or gone.
Bytes BytesOf(const Texture& texture) {
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(texture.Bytes().data());
    return {bytes, bytes + texture.Bytes().size()};
}

class DrawingDriverTest : public testing::Test {
protected:
    // The body runs after all members have been initialised, so the driver already exists here
    // although it is declared last.
    DrawingDriverTest() { EngineDriver::SetEngineDriver(driver); }
    // The loader's archive system is reached through a static call and would outlive the fixture.
    // Setting it to null keeps one test's archives out of the next.
    ~DrawingDriverTest() override { IO::DefaultResourceLoader::SetMPQ(nullptr); }

    // Returns what was logged since the last call.
    std::string TakeLog() { return std::exchange(log, ""); }

    // A picture of 3 × 1 pixels. The left one is red.
    static std::shared_ptr<Texture> MakePicture() {
        auto picture = Texture::Create(3, 1);
        picture->SetPixel(0, 0, Red);
        return picture;
    }
    // A file with a picture of 2 × 2 pixels, which fills one corner of a larger texture. A second texture is
    // its alpha.
    static Bytes MakeContainer() {
        const auto colours = Texture::Create(4, 4), mask = Texture::Create(4, 4);
        // Row 3 is the top row, as textures count from the bottom. The picture therefore fills the
        // upper left corner: red and green above, blue and red below.
        colours->SetPixel(0, 3, Red);
        colours->SetPixel(1, 3, Green);
        colours->SetPixel(0, 2, Blue);
        colours->SetPixel(1, 2, Red);
        // The lower right pixel (1, 2) is left out of the mask. It is red in the colours, so it
        // disappears from a drawing only if the alpha is really applied.
        for (const auto& [x, y] : {std::pair{0, 3}, {1, 3}, {0, 2}}) mask->SetPixel(x, y, Red);
        // The last number is how many textures follow, and the two before it are the size of the
        // picture. The size is smaller than the 4 × 4 textures, so the picture ends at 2 / 4 = 0.5
        // in both directions.
        return Container(256, 2, 2, 2)
            .Add(M3ZType::M3Z_TYPE_RGBA8, 4, 4, BytesOf(*colours))
            .Add(M3ZType::M3Z_TYPE_RGBA8, 4, 4, BytesOf(*mask))
            .ToBytes();
    }

    // The listener below appends to this string, so it has to be declared first: members are
    // destroyed in reverse order, and the subscription must end before the string does.
    std::string log;
    Engine::Application application{{.log = [](Engine::LogLevel, const std::string&) {}}};
    // Gets the messages without call stacks.
    const Subscription listening =
        application.Log().Listen([this](Engine::LogLevel, const std::string& text) { log += text + "\n"; });
    const Ref<EngineDriver> driver = MakeRef<EngineDriver>();
};

TEST_F(DrawingDriverTest, FindsPicturesByPath) {
    const std::string file = TextOf(MakePicture()->ToPng());
    const TempFolder folder;
    folder.Write("a.png", file);
    folder.Write("a.mpq", MPQ::Pack({{"/ui/b.png", file}}));
    const auto archives = MakeRef<MPQ::MPQFileSystem>();
    archives->LoadMPQ((folder / "a.mpq").string());
    EngineDriver::AddFileSystem(archives);
    const auto builtIn = MakePicture();
    builtIn->SetName("ui/c");
    application.BuiltIn().Add(builtIn);
    const auto bytes = std::as_bytes(std::span(file));
    const auto packed = std::make_shared<Engine::PlainBytes>(std::vector(bytes.begin(), bytes.end()));
    packed->SetName("ui/d");
    application.BuiltIn().Add(packed);

    const std::string plain = (folder / "a.png").string();
    for (const std::string& path :
         {plain, "file://" + plain, std::string("mpq:///ui/b.png"), std::string("/ui/b.png"),
          std::string("res://ui/c.png"), std::string("ui/c.png"), std::string("res://ui/d.png")}) {
        SCOPED_TRACE(path);
        const auto image = driver->CreateEngineImage(path);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->Width(), 3);
        EXPECT_EQ(image->MaxU(), 1);
        // A weak pointer shows whether the driver really let go of the texture. Files and packed
        // bytes are decoded again on the next access, so their first texture expires. The one
        // named ui/c is the built-in texture itself, which builtIn still owns, so it must survive.
        const std::weak_ptr<Texture> released = image->Texture();
        image->ReleaseTexture();
        EXPECT_EQ(released.expired(), path.find("ui/c") == std::string::npos);
        EXPECT_EQ(image->Texture()->Pixel(0, 0), Red);
    }
    for (const std::string& path : {plain + "1", "file://" + plain + "1", std::string("mpq:///ui/1.png"),
                                    std::string("res://ui/1.png"), std::string("res://ui/c")})
        EXPECT_FALSE(driver->CreateImage(path)) << path;
    // A path that leads nowhere gives null and no message, unlike a file that exists but is
    // broken.
    EXPECT_EQ(TakeLog(), "");

    // The redirection is asked before the search, so even a path that matches nothing ends at the
    // plain file.
    driver->RedirectImage = [&](const std::string&) { return plain; };
    EXPECT_TRUE(driver->CreateImage("anything"));
}

TEST_F(DrawingDriverTest, MakesPicturesOfBytesAndPixels) {
    const Bytes file = MakePicture()->ToPng();
    Bytes longer = file;
    // One foreign byte in front makes the offset matter: decoding works only if it starts at 1 and
    // takes the length of the file from there.
    longer.insert(longer.begin(), 7);
    const auto whole = driver->CreateEngineImage(longer, 1, static_cast<int>(file.size()));
    ASSERT_TRUE(whole);
    whole->ReleaseTexture();  // has no effect, since the texture could not be loaded again
    EXPECT_EQ(whole->Texture()->Pixel(0, 0), Red);
    const Ref<IO::Stream> stream = MakeRef<IO::MemoryStream>(std::span(file));
    EXPECT_TRUE(driver->CreateImage(stream));

    // The pixels come column by column, with red in the highest byte and alpha in the lowest. In a
    // picture 3 high, pixel (x, y) has the index x * 3 + y: index 3 is (1, 0) and index 5 is (1,
    // 2).
    const std::vector<std::uint32_t> pixels = {0, 0, 0, 0xFF0000FF, 0, 0x01020304};
    const auto image = driver->CreateEngineRGBImage(2, 3, pixels);
    EXPECT_EQ(image->Texture()->Pixel(1, 0), Red);
    EXPECT_EQ(image->Texture()->Pixel(1, 2), Colour(1, 2, 3, 4));
    EXPECT_EQ(driver->CreateEngineRGBImage(2, 3)->Texture()->Pixel(1, 2), Clear);
    EXPECT_EQ(TakeLog(), "");

    // 3 × 3 needs nine pixels and there are six. The failure is logged twice, once with the name
    // and size of the call and once as the bare message.
    EXPECT_FALSE(driver->CreateRGBImage(3, 3, pixels));
    EXPECT_EQ(TakeLog(), "createRGBImage(3,3) : There are only 6 pixels\nThere are only 6 pixels\n");
    EXPECT_FALSE(driver->CreateRGBImage(0, 3, pixels));
    // The range starts at 1 but has the full length, so it ends one byte behind the array. The
    // next call keeps inside the array but covers only the first nine bytes of the picture.
    EXPECT_FALSE(driver->CreateImage(file, 1, static_cast<int>(file.size())));
    EXPECT_FALSE(driver->CreateImage(file, 0, 9));
    EXPECT_FALSE(driver->CreateImage(Ref<IO::Stream>()));
    // The log was emptied after the first failure, so these seven lines belong to the last four
    // calls.
    EXPECT_EQ(std::ranges::count(TakeLog(), '\n'), 7);
}

TEST_F(DrawingDriverTest, ABrokenContainerIsOneErrorAndTheNextLoadWorks) {
    const TempFolder folder;
    const Bytes container = MakeContainer();
    folder.Write("whole.M3Z", TextOf(container));
    const std::string whole = (folder / "whole.M3Z").string(), broken = (folder / "broken.m3z").string();
    // Each broken file is followed by a good one, because a failed load must not leave anything
    // behind that spoils the next. Only the start of the message is compared, since the reason
    // after it differs from case to case.
    const auto refuses = [&](const Bytes& bytes) {
        folder.Write("broken.m3z", TextOf(bytes));
        EXPECT_FALSE(driver->CreateImage(broken));
        EXPECT_TRUE(TakeLog().starts_with("Resource Read Error : " + broken + "\n"));
        EXPECT_TRUE(driver->CreateImage(whole));
        EXPECT_EQ(TakeLog(), "");
    };
    // Cuts the file at several depths, from an empty file to one whose pixel data is incomplete.
    // The two textures alone take 2 × 64 bytes, so even 150 bytes is too short once their headers
    // are counted.
    for (const std::size_t length : {0, 3, 20, 60, 100, 150})
        refuses({container.begin(), container.begin() + length});
    // Three files that are wrong in content: one without a texture, one with 63 bytes where 4 × 4
    // × 4 = 64 are needed, and one whose size of 1.6e19 bytes exceeds a signed 64-bit number. The
    // last must not wrap round to something small that seems to fit.
    refuses(Container(1, 2, 2, 0).ToBytes());
    refuses(Container(1, 2, 2, 1).Add(M3ZType::M3Z_TYPE_RGBA8, 4, 4, Bytes(63)).ToBytes());
    refuses(Container(1, 2, 2, 1)
                .Add(M3ZType::M3Z_TYPE_RGBA8, 2'000'000'000, 2'000'000'000, Bytes(63))
                .ToBytes());

    const auto other = driver->CreateEngineImage(whole);
    // The handler is asked when a load fails, and what it returns is handed to the caller as the
    // same object, not as a copy.
    driver->OnGetDefaultImg = [&](const std::string& path) { return path == broken ? other : nullptr; };
    EXPECT_EQ(driver->CreateEngineImage(broken), other);
    // If the file is broken when it is loaded again, the picture has no texture.
    other->ReleaseTexture();
    // The picture reads its texture again from the path it was loaded from, so replacing the file
    // makes the reload fail. That yields null, not an exception.
    folder.Write("whole.M3Z", "QX3Z");
    EXPECT_EQ(other->Texture(), nullptr);
}

TEST_F(DrawingDriverTest, DrawsAPartOfATexture) {
    // The context has to exist before the device is made, and being declared first it is also
    // destroyed after the painter.
    const OpenGl::Offscreen context;
    const Render::Painter painter(OpenGl::MakeDevice(), Render::Painter::Screen::Memory);
    const TempFolder folder;
    const Bytes container = MakeContainer();
    IO::MemoryStream packed;
    // The packed form is a zero, the unpacked size and then the ZLib stream, with both numbers as
    // 32 bits in little endian.
    IO::LittleEdian::PutU32(packed, 0);
    IO::LittleEdian::PutU32(packed, static_cast<std::uint32_t>(container.size()));
    IO::GZipStream packing(IO::Borrow(packed), IO::CompressionMode::Compress, IO::CompressionFormat::ZLib);
    packing.Write(container);
    // Disposing writes the end of the compressed data, so it has to happen before the bytes are
    // taken. The stream below was only borrowed and can still be read.
    packing.Dispose();
    folder.Write("a.g3z", TextOf(packed.ToArray()));
    const auto image = driver->CreateEngineImage((folder / "a.g3z").string());
    ASSERT_TRUE(image);
    EXPECT_EQ(image->Width(), 2);
    EXPECT_EQ(image->MaxV(), 0.5f);

    // A target of 2 × 2 pixels. The view counts them from the top left.
    const auto target = Texture::CreateTarget(2, 2);
    // Maps a point (x, y) to (x - 1, 1 - y): (0, 0) becomes (-1, 1), the top left of the clip
    // space, and (2, 2) becomes (1, -1), the bottom right.
    Engine::Matrix view = Engine::Matrix::CreateScale(1, -1, 1);
    view.M41 = -1;
    view.M42 = 1;
    const Brush brush{*image->GetMaterial(), view, target.get()};
    // Empties the target, draws, and copies the result back so that its pixels can be read. The
    // upper row comes first in the result, which is y = 1 because textures count from the bottom.
    const auto drawn = [&](const auto& draw) {
        target->Discard();
        draw();
        target->ReadBack();
        return std::vector{target->Pixel(0, 1), target->Pixel(1, 1), target->Pixel(0, 0),
                           target->Pixel(1, 0)};
    };
    const std::vector all = {Red, Green, Blue, Clear};
    EXPECT_EQ(drawn([&] { EngineQuards2D::DrawImage(*image, 0, 0).Draw(brush); }), all);
    // Takes the pixel at (1, 0) of the picture, the green one, and puts it at (0, 1), the lower
    // left of the target. The three other pixels stay clear.
    EXPECT_EQ(drawn([&] { EngineQuards2D::DrawImageRegion(*image, 1, 0, 1, 1, 0, 1, 1, 1, {}).Draw(brush); }),
              (std::vector{Clear, Clear, Green, Clear}));

    // Colours and alpha in one texture, for callers that cannot draw with two.
    const auto whole = image->TextureWithMask();
    EXPECT_EQ((std::vector{whole->Pixel(0, 3), whole->Pixel(1, 3), whole->Pixel(0, 2)}),
              (std::vector{Red, Green, Blue}));
    // Only the alpha is compared, as the colour of an invisible pixel does not matter.
    EXPECT_EQ(whole->Pixel(1, 2).A, 0);

    const auto buffer = driver->CreateEngineVertexBuffer(4);
    GUI::Display::VertexUtils::AddImageQuard(*buffer, *image, 0, 0, 0, 2, 2, {}, 0, 0);
    EXPECT_EQ(drawn([&] { buffer->Draw(brush); }), all);
    EXPECT_EQ(drawn([&] { buffer->DrawSequence(VertexTopology::QUADS, brush); }), all);
    // The corners follow each other round the square, so these two triangles share the diagonal
    // from 1 to 3 and cover it without a gap.
    const std::vector triangles = {0, 1, 3, 1, 2, 3};
    EXPECT_EQ(drawn([&] { buffer->DrawVertex(triangles, VertexTopology::TRIANGLES, brush); }), all);
    EXPECT_EQ(TakeLog(), "");

    // Indices of vertices that do not exist.
    buffer->AddIndicesQuard(2, 3, 4, 5);
    // Of the indices 2 to 5, the last two have no vertex. The complaint goes to the log, and the
    // valid square is still drawn.
    EXPECT_EQ(drawn([&] { buffer->Draw(brush); }), all);
    EXPECT_EQ(TakeLog(), "Indices ask for more than 4 vertices\n");
}

TEST_F(DrawingDriverTest, KeepsVertices) {
    const auto buffer = driver->CreateEngineVertexBuffer(0);
    for (const float x : {0.0f, 1.0f, 2.0f}) buffer->Append(x, 5, 0xFFFFFFFF, 0.25f, 0.25f);
    buffer->SetIndices(std::vector{0, 1, 2}, VertexTopology::LINES);
    EXPECT_EQ(ErrorOf([&] {
                  // There are three vertices, so 3 is the first index out of range. The refused
                  // call must leave the earlier three indices in place.
                  buffer->SetIndices(std::vector{0, 3}, VertexTopology::LINES);
              }),
              "Indices Value Must In Vertex Length range !");
    EXPECT_EQ(buffer->IndicesCount(), 3);
    // A clone takes the vertices but not the indices, while Clear does the reverse and drops the
    // vertices but keeps the indices.
    const auto copy = buffer->Clone();
    buffer->Clear();
    EXPECT_EQ(buffer->Count(), 0);
    EXPECT_EQ(buffer->IndicesCount(), 3);
    EXPECT_EQ(copy->IndicesCount(), 0);
    // Cutting to two vertices leaves x = 0 and 1. Appending a clone gives 0, 1, 0, 1, so vertex 3
    // has x = 1.
    copy->SetCount(2);
    copy->Append(*copy->Clone());
    EXPECT_EQ(copy->Count(), 4);
    GUI::Display::VertexPoint vertex;
    copy->GetVertex(3, vertex);
    EXPECT_EQ(vertex.X, 1);
    // V is turned over when it is stored: 1 - 0.25 = 0.75.
    EXPECT_EQ(vertex.V, 0.75f);
    EXPECT_THROW(copy->translate(1, 1), NotSupportedException);
    copy->Dispose();
}

TEST_F(DrawingDriverTest, WritesATextOnlyAfterAChange) {
    const auto layer = driver->CreateTextLayer("text", 12.9f, GUI::Display::FontStyle::STYLE_PLAIN);
    // The size is cut to a whole number, not rounded: 12.9 becomes 12.
    EXPECT_EQ(layer->FontSize(), 12);
    const auto first = layer->GetBuffer();
    ASSERT_TRUE(first);
    // Without a change in between, the same buffer is returned and nothing is written again.
    EXPECT_EQ(layer->GetBuffer(), first);
    // Without a font, the text is drawn as a placeholder of 8 × 8 pixels.
    EXPECT_EQ(layer->Width(), 8);
    EXPECT_EQ(first->Height(), 8);
    // Switching the layer off counts as a change, so a new buffer replaces the first one and
    // disposes it. Holding on to the first keeps its address from being reused, which would spoil
    // the comparison.
    layer->SetIsEnable(false);
    EXPECT_NE(layer->GetBuffer(), first);
    EXPECT_TRUE(first->IsDisposed());
    // An empty text has no buffer at all, so callers must expect null here.
    layer->SetText("");
    EXPECT_FALSE(layer->GetBuffer());
    EXPECT_EQ(layer->Width(), 0);
    layer->Dispose();
}

}  // namespace
}  // namespace Varnis::Engine3D::Impl
