/*
 * Collects the picture as a list of rectangles and hands them to OpenGL in one instanced draw
 * call. Begin empties the list and sets the state, Box, Disc and Text append to it, and End
 * uploads new glyphs and the list, then draws. Letters and boxes share one shader pair and one
 * list, so they can overlap in any order. The calls need a current graphics context, from the
 * constructor to the destructor.
 */
#include "tools/window/Drawing.h"

#include <cstddef>
#include <epoxy/gl.h>
#include <numeric>
#include <stdexcept>

using namespace Varnis::Geometry;

namespace {

constexpr int kAtlasSize = 2048;

// Runs four times per piece, without any vertex data: gl_VertexID 0 to 3 gives the corners (0,0),
// (1,0), (0,1) and (1,1), which form a strip. Pixels then become clip coordinates: in a picture
// 1280 wide, x = 640 lands on 0 and 1280 on 1.
constexpr const char* kVertexShader = R"(#version 330 core
layout(location = 0) in vec4 place;
layout(location = 1) in vec4 colour;
layout(location = 2) in float radius;
layout(location = 3) in vec2 glyph;
uniform vec2 picture;
out vec2 at;
flat out vec2 size;
flat out vec4 paint;
flat out float corner;
flat out ivec2 letter;
void main() {
    size = place.zw;
    paint = colour;
    corner = radius;
    letter = ivec2(glyph);
    at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * size;
    gl_Position = vec4((place.xy + at) / picture * 2.0 - 1.0, 0.0, 1.0);
})";

// For letters, rows are flipped, because `at` counts from the bottom and glyph rows from the top.
// For boxes, the cover comes from the distance to the rounded edge and fades over one pixel. Take
// a box of 100 x 40 with radius 10: at (100, 20) `beyond` is (10, -10), so the cover is 0.5 + 10 -
// 10 = 0.5, and half a pixel further in it is 1.
constexpr const char* kFragmentShader = R"(#version 330 core
uniform sampler2D atlas;
in vec2 at;
flat in vec2 size;
flat in vec4 paint;
flat in float corner;
flat in ivec2 letter;
out vec4 result;
void main() {
    float cover;
    if (letter.x >= 0) {
        cover = texelFetch(atlas, letter + ivec2(at.x, size.y - at.y), 0).r;
    } else {
        vec2 beyond = abs(at - size * 0.5) - size * 0.5 + corner;
        cover = clamp(0.5 + corner - length(max(beyond, 0.0)) - min(max(beyond.x, beyond.y), 0.0), 0.0, 1.0);
    }
    result = vec4(paint.rgb, paint.a * cover);
})";

// A deleted shader lives on while it is attached, so the program now keeps it alive. Compile
// errors are not checked here; they show up as a failed link in the constructor.
void Attach(GLuint program, GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);
}

}  // namespace

Drawing::Drawing(Fonts::FontFile font)
    : font_(std::move(font)), letters_(font_, kAtlasSize, kAtlasSize), program_(glCreateProgram()) {
    Attach(program_, GL_VERTEX_SHADER, kVertexShader);
    Attach(program_, GL_FRAGMENT_SHADER, kFragmentShader);
    glLinkProgram(program_);
    GLint isLinked = GL_FALSE;
    glGetProgramiv(program_, GL_LINK_STATUS, &isLinked);
    if (isLinked != GL_TRUE) throw std::runtime_error("The graphics driver refuses the shaders");
    glGenVertexArrays(1, &layout_);
    glBindVertexArray(layout_);
    glGenBuffers(1, &buffer_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    // Each call records the buffer bound at that moment in the bound layout, so both must be bound
    // before. The indices match the locations in the vertex shader.
    const auto describe = [](GLuint index, GLint count, std::size_t offset) {
        glVertexAttribPointer(index, count, GL_FLOAT, GL_FALSE, sizeof(Piece),
                              reinterpret_cast<void*>(offset));
        // Advances once per instance instead of once per vertex, so all four corners read the same
        // Piece.
        glVertexAttribDivisor(index, 1);
        glEnableVertexAttribArray(index);
    };
    describe(0, 4, offsetof(Piece, place));
    describe(1, 4, offsetof(Piece, colour));
    describe(2, 1, offsetof(Piece, radius));
    describe(3, 2, offsetof(Piece, glyph));
    glGenTextures(1, &atlas_);
    glBindTexture(GL_TEXTURE_2D, atlas_);
    // The default filter expects mipmaps, and without them the texture would be incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, kAtlasSize, kAtlasSize, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
}

Drawing::~Drawing() {
    glDeleteTextures(1, &atlas_);
    glDeleteBuffers(1, &buffer_);
    glDeleteVertexArrays(1, &layout_);
    glDeleteProgram(program_);
}

// The background is simply the first piece, which covers what was there before, so nothing is
// cleared. The atlas bound here must stay bound until End, since CopyLetters writes into the bound
// texture.
void Drawing::Begin(const Size2D& picture, Colour background) {
    glViewport(0, 0, picture.X, picture.Y);
    glUseProgram(program_);
    glUniform2f(glGetUniformLocation(program_, "picture"), static_cast<float>(picture.X),
                static_cast<float>(picture.Y));
    glBindTexture(GL_TEXTURE_2D, atlas_);
    height_ = static_cast<float>(picture.Y);
    letters_.BeginFrame();
    pieces_.clear();
    Box({0, 0, static_cast<float>(picture.X), static_cast<float>(picture.Y)}, 0, background);
}

// Glyphs go first, as Text may have placed new ones since Begin. Blending follows the order of the
// list, so later pieces cover earlier ones.
void Drawing::End() {
    CopyLetters();
    glBindVertexArray(layout_);
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(pieces_.size() * sizeof(Piece)), pieces_.data(),
                 GL_STREAM_DRAW);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(pieces_.size()));
}

void Drawing::Box(const RectangleF& place, float radius, Colour colour, float opacity) {
    pieces_.push_back(PieceOf(place, colour, opacity));
    pieces_.back().radius = radius;
}

// A square whose corner radius is half its side: centre (100, 50) and radius 10 give the box (90,
// 40, 20, 20).
void Drawing::Disc(const Vector2& centre, float radius, Colour colour, float opacity) {
    Box({centre.X - radius, centre.Y - radius, 2 * radius, 2 * radius}, radius, colour, opacity);
}

float Drawing::Text(const Vector2& start, float size, std::string_view text, Colour colour) {
    measured_.clear();
    font_.Measure(text, size, measured_);
    float width = 0;
    for (const Fonts::Letter& letter : measured_) {
        // The atlas counts y from the top, hence the flip here and back below. With a height of
        // 720, a glyph at Y = 606 that is 14 high has its bottom at 100.
        const Fonts::PlacedGlyph glyph =
            letters_.Place(letter.Glyph, size, 0, start.X + width, height_ - start.Y);
        const Rectangle& area = glyph.Area;
        const float bottom = height_ - static_cast<float>(glyph.Y) - area.height();
        width += letter.Advance;
        // Blanks have no pixels but have already widened the line; skipping them earlier would
        // lose the gaps.
        if (area.IsEmpty()) continue;
        Piece& piece = pieces_.emplace_back(
            PieceOf({static_cast<float>(glyph.X), bottom, area.width(), area.height()}, colour, 1));
        piece.glyph[0] = area.x();
        piece.glyph[1] = area.y();
    }
    return width;
}

// Adds up the same advances as Text, so both agree on the width. It overwrites `measured_` but
// adds no piece.
float Drawing::WidthOf(std::string_view text, float size) {
    measured_.clear();
    font_.Measure(text, size, measured_);
    return std::accumulate(measured_.begin(), measured_.end(), 0.0f,
                           [](float width, const Fonts::Letter& letter) { return width + letter.Advance; });
}

void Drawing::CopyLetters() {
    std::vector<Rectangle> areas;
    letters_.TakeChanges(areas);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // An area is a cut-out of the whole atlas, so the driver must step a full atlas row from line
    // to line. With a width of 2048, the area at (10, 3) starts at 3 * 2048 + 10 = 6154.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, letters_.Width());
    for (const Rectangle& area : areas) {
        const int first = area.Y * letters_.Width() + area.X;
        glTexSubImage2D(GL_TEXTURE_2D, 0, area.X, area.Y, area.Width, area.Height, GL_RED, GL_UNSIGNED_BYTE,
                        letters_.Pixels().data() + first);
    }
}

// 0xFFC93C splits into 255, 201 and 60, which become 1, 0.79 and 0.24. Bits above the red are
// ignored; opacity comes separately.
Drawing::Piece Drawing::PieceOf(const RectangleF& place, Colour colour, float opacity) {
    const auto channel = [colour](int shift) { return static_cast<float>(colour >> shift & 0xFF) / 255; };
    return {.place = {place.X, place.Y, place.Width, place.Height},
            .colour = {channel(16), channel(8), channel(0), opacity}};
}
