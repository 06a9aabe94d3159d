/*
 * Implements Graphics::IDevice with OpenGL 3.3 or OpenGL ES 3.0. The Create methods make objects,
 * the Write methods and SetConstants fill them, and a picture is drawn by Begin, any number of
 * Draw calls and Finish, after which Read can fetch it. Draw sets only what differs from the call
 * in last_, so a method that disturbs a binding on which draws depend has to reset last_.
 * CreateTarget, Finish and Read leave another framebuffer bound, so drawing after them needs a new
 * Begin.
 */
#include "platform/opengl/OpenGlDevice.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <stdexcept>

#include "platform/opengl/Resources.h"

namespace OpenGl {

namespace {

using namespace Graphics;

// How a pixel format is called in OpenGL: Inside is how the texture stores it, Outside is the
// layout of the bytes that callers pass. CreateTexture and WriteRows look at Outside to tell plain
// formats from packed ones.
struct GlFormat {
    GLenum Inside;
    GLenum Outside;  // 0 for packed formats
};

GlFormat FormatOf(PixelFormat format) {
    switch (format) {
        case PixelFormat::Rgba8:
            return {GL_RGBA8, GL_RGBA};
        // The core profile has no textures with alpha alone, so the value is kept in red.
        // CreateTexture maps it back to alpha.
        case PixelFormat::Alpha8:
            return {GL_R8, GL_RED};
        case PixelFormat::Etc1:
            return {GL_COMPRESSED_RGB8_ETC2, 0};  // ETC2 includes ETC1
        case PixelFormat::Etc2:
            return {GL_COMPRESSED_RGBA8_ETC2_EAC, 0};
        case PixelFormat::Astc4x4:
            return {GL_COMPRESSED_RGBA_ASTC_4x4_KHR, 0};
        case PixelFormat::Pvrtc2:
            return {GL_COMPRESSED_RGBA_PVRTC_2BPPV1_IMG, 0};
        case PixelFormat::Bc1:
            return {GL_COMPRESSED_RGB_S3TC_DXT1_EXT, 0};
        case PixelFormat::Bc3:
            return {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0};
    }
    return {};
}

// The PCI number of the graphics card's maker; 0 where the system does not tell it.
std::uint32_t ReadVendor() {
    // The file holds text such as 0x1002, which std::hex reads with its prefix as 4098. If the
    // file cannot be opened, nothing is read and the number stays 0.
    std::ifstream file("/sys/class/drm/card0/device/vendor");
    std::uint32_t number = 0;
    file >> std::hex >> number;
    return number;
}

// OpenGL shows this only in the name of the driver.
bool IsSoftware() {
    // The names are searched for inside the text, because drivers add versions and other details
    // to them. A context has to be current, or there is no text.
    const std::string_view driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    constexpr std::string_view names[] = {"llvmpipe", "softpipe", "SwiftShader", "GDI Generic"};
    return std::ranges::any_of(names, [&](auto name) { return driver.find(name) != driver.npos; });
}

class Device final : public IDevice {
public:
    Device();
    // The names that this device hands out get the same flag. constants_ is destroyed after this
    // body, so it finds the flag already false.
    ~Device() override { *alive_ = false; }

    Abilities Describe() const override;
    bool CanShow(PixelFormat format) const override;

    std::unique_ptr<Texture> CreateTexture(const TextureSettings& settings) override;
    std::unique_ptr<Geometry> CreateGeometry(const GeometrySettings& settings) override;
    std::unique_ptr<Target> CreateTarget(const TargetSettings& settings) override;
    std::unique_ptr<Shader> CreateShader(const ShaderSettings& settings) override;
    void ReleaseCompiler() override;

    void WriteRows(Texture& texture, int firstRow, int rows, std::span<const std::byte> pixels) override;
    void WriteVertices(Geometry& geometry, std::size_t firstByte,
                       std::span<const std::byte> vertices) override;
    void WriteIndices(Geometry& geometry, std::size_t first, std::span<const std::uint32_t> indices) override;
    void SetConstants(std::span<const std::byte> constants) override;

    void Begin(const Pass& pass) override;
    void Draw(const DrawCall& call) override;
    void Finish(const Target& target) override;
    void Read(const Target* target, const Area& area, std::span<std::byte> pixels) override;

private:
    Name MakeTexture(bool isSmooth, bool repeats);
    Name MakeBuffer() const;
    Name MakeFrame() const;
    Name MakeSamples(GLenum format, GLenum attachment, const TargetSettings& settings) const;
    Name Compile(GLenum kind, const ShaderSettings& settings) const;
    void Apply(const DrawCall& call);
    static void WriteBuffer(GLenum kind, GLuint buffer, std::size_t whole, bool changes, std::size_t start,
                            std::span<const std::byte> bytes);

    const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
    // The framebuffer that was bound when the device was made. A pass or Read without a target
    // uses it, as it need not be number 0.
    GLuint screen_ = 0;
    // One uniform buffer for the constants of all draws; each DrawCall picks its ranges from it.
    Name constants_;
    // The last call, whose settings OpenGL still has. Apply sets only what differs from it.
    std::optional<DrawCall> last_;
    // The area of the current pass, to which Apply returns when a call has no clip of its own.
    Area part_;
};

void Switch(GLenum what, bool isOn) {
    (isOn ? glEnable : glDisable)(what);
}

Device::Device() {
    // epoxy counts ten for a major version and one for a minor one, so 3.3 is 33 and 3.0 is 30.
    const int least = epoxy_is_desktop_gl() ? 33 : 30;
    if (epoxy_gl_version() < least) throw std::runtime_error("The OpenGL of this machine is too old");
    GLint screen = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
    screen_ = static_cast<GLuint>(screen);
    constants_ = MakeBuffer();
    // Rows follow each other without gaps. With OpenGL's default of 4, an Alpha8 row of 5 pixels
    // would be taken for 8 bytes and the picture would come out slanted.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

Abilities Device::Describe() const {
    // The vendor file describes a card that does not draw here, so it is not read and the other
    // fields keep their defaults.
    if (IsSoftware()) return {.IsSoftware = true};
    Abilities abilities{.VendorNumber = ReadVendor()};
    // Only drivers with this extension tell their memory, in kilobytes: 8388608 becomes 8192
    // megabytes. Elsewhere Megabytes keeps its default.
    if (epoxy_has_gl_extension("GL_NVX_gpu_memory_info")) {
        GLint kilobytes = 0;
        glGetIntegerv(GL_GPU_MEMORY_INFO_DEDICATED_VIDMEM_NVX, &kilobytes);
        abilities.Megabytes = static_cast<std::uint32_t>(kilobytes) / 1024;
    }
    return abilities;
}

bool Device::CanShow(PixelFormat format) const {
    switch (format) {
        case PixelFormat::Rgba8:
        case PixelFormat::Alpha8:
            return true;
        case PixelFormat::Etc1:
        case PixelFormat::Etc2:
            // OpenGL ES 3.0 and desktop OpenGL 4.3 require ETC2. Etc1 shares the condition because
            // FormatOf passes it on as ETC2.
            return !epoxy_is_desktop_gl() || epoxy_gl_version() >= 43 ||
                   epoxy_has_gl_extension("GL_ARB_ES3_compatibility");
        case PixelFormat::Astc4x4:
            return epoxy_has_gl_extension("GL_KHR_texture_compression_astc_ldr");
        case PixelFormat::Pvrtc2:
            return epoxy_has_gl_extension("GL_IMG_texture_compression_pvrtc");
        case PixelFormat::Bc1:
        case PixelFormat::Bc3:
            return epoxy_has_gl_extension("GL_EXT_texture_compression_s3tc");
    }
    return false;
}

// ---- Things on the device

Name Device::MakeTexture(bool isSmooth, bool repeats) {
    // The new texture stays bound to unit 0, as the callers go on to give it memory and more
    // settings. This replaces whatever the last draw had there, hence the reset of last_.
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    last_.reset();
    // The filter for shrinking has to be set: OpenGL's default expects smaller levels, and a
    // texture with level 0 alone would count as incomplete.
    const auto set = [](GLenum name, GLint value) { glTexParameteri(GL_TEXTURE_2D, name, value); };
    set(GL_TEXTURE_MIN_FILTER, isSmooth ? GL_LINEAR : GL_NEAREST);
    set(GL_TEXTURE_MAG_FILTER, isSmooth ? GL_LINEAR : GL_NEAREST);
    set(GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    return {texture, [](GLuint name) { glDeleteTextures(1, &name); }, alive_};
}

Name Device::MakeBuffer() const {
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    return {buffer, [](GLuint name) { glDeleteBuffers(1, &name); }, alive_};
}

Name Device::MakeFrame() const {
    GLuint frame = 0;
    glGenFramebuffers(1, &frame);
    // Stays bound, so that the attachments that follow go to this frame.
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    return {frame, [](GLuint name) { glDeleteFramebuffers(1, &name); }, alive_};
}

// Attaches the new buffer to the framebuffer that is bound at the moment, so the caller has to
// make or bind that first. More samples than the driver allows are cut down: 8 become 4 where 4 is
// the most.
Name Device::MakeSamples(GLenum format, GLenum attachment, const TargetSettings& settings) const {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(settings.Samples, most), format,
                                     settings.Width, settings.Height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    return {buffer, [](GLuint name) { glDeleteRenderbuffers(1, &name); }, alive_};
}

std::unique_ptr<Texture> Device::CreateTexture(const TextureSettings& settings) {
    auto texture = std::make_unique<GlTexture>();
    texture->Texture = MakeTexture(settings.IsSmooth, settings.Repeats);
    texture->Format = settings.Format;
    texture->Width = settings.Width;
    texture->Height = settings.Height;
    const GlFormat format = FormatOf(settings.Format);
    // Packed formats get no memory here. WriteRows gives it to them together with their pixels.
    if (format.Outside != 0)
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format.Inside), settings.Width, settings.Height, 0,
                     format.Outside, GL_UNSIGNED_BYTE, nullptr);
    // Shaders read white with the stored value as alpha: a byte of 128 arrives as (1, 1, 1, 0.5),
    // roughly.
    if (settings.Format == PixelFormat::Alpha8) {
        for (const GLenum colour : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
            glTexParameteri(GL_TEXTURE_2D, colour, GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
    }
    return texture;
}

std::unique_ptr<Geometry> Device::CreateGeometry(const GeometrySettings& settings) {
    auto geometry = std::make_unique<GlGeometry>();
    GLuint list = 0;
    glGenVertexArrays(1, &list);
    geometry->List = {list, [](GLuint name) { glDeleteVertexArrays(1, &name); }, alive_};
    geometry->Vertices = MakeBuffer();
    geometry->Indices = MakeBuffer();
    geometry->VertexBytes = settings.Vertices * settings.BytesPerVertex;
    geometry->IndexBytes = settings.Indices * sizeof(std::uint32_t);
    geometry->Changes = settings.Changes;

    last_.reset();
    const GLenum use = settings.Changes ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    // The vertex array records the index buffer and the attributes that are set while it is bound,
    // so it has to be bound before them. Each attribute also remembers the vertex buffer that is
    // bound when its pointer is set.
    glBindVertexArray(geometry->List);
    glBindBuffer(GL_ARRAY_BUFFER, geometry->Vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(geometry->VertexBytes), nullptr, use);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, geometry->Indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(geometry->IndexBytes), nullptr, use);
    GLuint location = 0;
    // An attribute's place in the list is its location in the shader: the third one is location 2.
    // Shaders have to declare their inputs with the same numbers.
    for (const Attribute& attribute : settings.Attributes) {
        const auto size = static_cast<GLsizei>(settings.BytesPerVertex);
        // With a vertex buffer bound, OpenGL takes this pointer as an offset in bytes from the
        // buffer's start.
        const void* const start = reinterpret_cast<const void*>(std::uintptr_t{attribute.Offset});
        glEnableVertexAttribArray(location);
        switch (attribute.Kind) {
            case AttributeKind::Floats2:
                glVertexAttribPointer(location, 2, GL_FLOAT, GL_FALSE, size, start);
                break;
            case AttributeKind::Floats3:
                glVertexAttribPointer(location, 3, GL_FLOAT, GL_FALSE, size, start);
                break;
            // Bytes become fractions: 255 arrives in the shader as 1.0.
            case AttributeKind::Parts4:
                glVertexAttribPointer(location, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, start);
                break;
            // Bytes stay whole numbers, so the shader's input has to be an integer vector.
            case AttributeKind::Numbers4:
                glVertexAttribIPointer(location, 4, GL_UNSIGNED_BYTE, size, start);
                break;
        }
        ++location;
    }
    return geometry;
}

// The texture in Copy is what other draws can sample. With more than one sample, drawing goes to a
// second frame with its own buffers, and Finish copies the colours from there into the texture. A
// shadow map draws its depth straight into the texture and ignores Samples.
std::unique_ptr<Target> Device::CreateTarget(const TargetSettings& settings) {
    auto target = std::make_unique<GlTarget>();
    target->Settings = settings;
    GlTexture& picture = target->Copy;
    picture.Texture = MakeTexture(settings.IsSmooth, false);
    picture.Width = settings.Width;
    picture.Height = settings.Height;
    if (settings.IsShadowMap) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, settings.Width, settings.Height, 0,
                     GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
        // Sampling now gives the result of a comparison instead of the depth: 1 where the
        // reference is at most the stored depth, else 0, and values between when smooth.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, settings.Width, settings.Height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, nullptr);
    }

    target->CopyFrame = MakeFrame();
    glFramebufferTexture2D(GL_FRAMEBUFFER, settings.IsShadowMap ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0,
                           GL_TEXTURE_2D, picture.Texture, 0);
    if (settings.IsShadowMap) {
        // There is no colour to draw or read, and a draw buffer without an attachment would make
        // the frame incomplete on desktop OpenGL 3.3. OpenGL ES has no glDrawBuffer, so the list
        // form is used with a single entry.
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    } else {
        if (settings.Samples > 1) {
            target->SampledFrame = MakeFrame();
            target->Colour = MakeSamples(GL_RGBA8, GL_COLOR_ATTACHMENT0, settings);
        }
        // Goes to the frame that was bound last: SampledFrame if there is one, otherwise
        // CopyFrame. Its sample count has to match that of the colours.
        target->Depth = MakeSamples(GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, settings);
    }
    // This checks the frame bound last, which is the one that holds the depth.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("One cannot draw into a picture of " + std::to_string(settings.Width) +
                                 " x " + std::to_string(settings.Height) + " here");
    return target;
}

Name Device::Compile(GLenum kind, const ShaderSettings& settings) const {
    const GLuint shader = glCreateShader(kind);
    // The name owns the shader before it is compiled, so the exception below does not lose it.
    Name name{shader, [](GLuint made) { glDeleteShader(made); }, alive_};
    // The version has to come before all other code, so the shaders' own text must not have one.
    // OpenGL ES has no default precision for floats in fragment shaders, nor for sampler2DShadow.
    const std::string text = (epoxy_is_desktop_gl() ? "#version 330 core\n"
                                                    : "#version 300 es\n"
                                                      "precision highp float;\n"
                                                      "precision highp int;\n"
                                                      "precision highp sampler2DShadow;\n") +
                             (kind == GL_VERTEX_SHADER ? settings.Vertex : settings.Fragment);
    const char* const start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint isFine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
    if (!isFine) {
        // Longer messages are cut off. The length that OpenGL returns leaves out the closing zero,
        // so the resize drops it and the unused rest.
        std::string faults(4000, '\0');
        GLsizei length = 0;
        glGetShaderInfoLog(shader, static_cast<GLsizei>(faults.size()), &length, faults.data());
        faults.resize(static_cast<std::size_t>(length));
        throw std::runtime_error("The " + std::string(kind == GL_VERTEX_SHADER ? "vertex" : "fragment") +
                                 " shader of " + settings.Name + ": " + faults);
    }
    return name;
}

void Device::ReleaseCompiler() {
    // Desktop OpenGL has this function only since 4.1 or with the extension. Elsewhere nothing
    // happens. The compiler can still be used afterwards, since OpenGL loads it again when needed.
    if (!epoxy_is_desktop_gl() || epoxy_gl_version() >= 41 ||
        epoxy_has_gl_extension("GL_ARB_ES2_compatibility"))
        glReleaseShaderCompiler();
}

std::unique_ptr<Shader> Device::CreateShader(const ShaderSettings& settings) {
    // Both are needed only until the program is linked. OpenGL keeps a deleted shader as long as
    // it is attached to a program.
    const Name vertex = Compile(GL_VERTEX_SHADER, settings);
    const Name fragment = Compile(GL_FRAGMENT_SHADER, settings);
    auto shader = std::make_unique<GlShader>();
    const GLuint program = glCreateProgram();
    shader->Program = {program, [](GLuint name) { glDeleteProgram(name); }, alive_};
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    GLint isFine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isFine);
    if (!isFine) throw std::runtime_error("The two shaders of " + settings.Name + " do not fit together");

    last_.reset();
    glUseProgram(program);
    GLuint number = 0;
    // A block's place in the list becomes its binding number, the same index that Apply uses for
    // DrawCall::Blocks. A block that the linked program lacks still uses up its number: if the
    // second of three is missing, the third keeps number 2.
    for (const char* const block : settings.Blocks) {
        const GLuint index = glGetUniformBlockIndex(program, block);
        if (index != GL_INVALID_INDEX) glUniformBlockBinding(program, index, number);
        ++number;
    }
    // Textures are numbered in the same way for DrawCall::Textures. The program has to be in use
    // for glUniform1i, and a name it lacks gives location -1, which OpenGL ignores.
    GLint unit = 0;
    for (const char* const texture : settings.Textures)
        glUniform1i(glGetUniformLocation(program, texture), unit++);
    return shader;
}

// ---- What is in them

void Device::WriteRows(Texture& texture, int firstRow, int rows, std::span<const std::byte> pixels) {
    const auto& to = static_cast<const GlTexture&>(texture);
    last_.reset();
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, to.Texture);
    const GlFormat format = FormatOf(to.Format);
    // Plain formats replace just the given rows. Packed ones are replaced as a whole, so firstRow
    // and rows have no effect for them and pixels has to hold the complete picture.
    if (format.Outside != 0)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, to.Width, rows, format.Outside, GL_UNSIGNED_BYTE,
                        pixels.data());
    else
        glCompressedTexImage2D(GL_TEXTURE_2D, 0, format.Inside, to.Width, to.Height, 0,
                               static_cast<GLsizei>(pixels.size()), pixels.data());
}

// For a buffer that changes, a write at 0 drops all of the old contents, not just the bytes it
// covers. The piece at the start therefore has to be written first, and the later pieces after it.
void Device::WriteBuffer(GLenum kind, GLuint buffer, std::size_t whole, bool changes, std::size_t start,
                         std::span<const std::byte> bytes) {
    glBindBuffer(kind, buffer);
    // OpenGL gives the buffer new memory, while frames that are still being drawn keep the old one.
    if (changes && start == 0) glBufferData(kind, static_cast<GLsizeiptr>(whole), nullptr, GL_STREAM_DRAW);
    glBufferSubData(kind, static_cast<GLintptr>(start), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}

void Device::WriteVertices(Geometry& geometry, std::size_t firstByte, std::span<const std::byte> vertices) {
    const auto& to = static_cast<const GlGeometry&>(geometry);
    // last_ can stay: the binding of GL_ARRAY_BUFFER is not part of a vertex array, whose
    // attributes keep their own buffers.
    WriteBuffer(GL_ARRAY_BUFFER, to.Vertices, to.VertexBytes, to.Changes, firstByte, vertices);
}

void Device::WriteIndices(Geometry& geometry, std::size_t first, std::span<const std::uint32_t> indices) {
    const auto& to = static_cast<const GlGeometry&>(geometry);
    last_.reset();
    // Binding an index buffer changes the vertex array that is bound, so it has to be the right one.
    glBindVertexArray(to.List);
    // The place is counted in indices and turned into bytes: 6 becomes 24.
    WriteBuffer(GL_ELEMENT_ARRAY_BUFFER, to.Indices, to.IndexBytes, to.Changes, first * sizeof(std::uint32_t),
                std::as_bytes(indices));
}

// Replaces all constants at once, so it has to hold the ranges of every draw up to the next call.
// Draws that were already issued still see the old ones. The reset makes the next draw bind its
// ranges again.
void Device::SetConstants(std::span<const std::byte> constants) {
    last_.reset();
    glBindBuffer(GL_UNIFORM_BUFFER, constants_);
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(constants.size()), constants.data(),
                 GL_STREAM_DRAW);
}

// ---- Drawing

void Device::Begin(const Pass& pass) {
    // The first draw of a pass sets everything again, since the lines below change the scissor and
    // perhaps the depth mask behind the back of last_.
    last_.reset();
    part_ = pass.Part;
    glBindFramebuffer(GL_FRAMEBUFFER,
                      pass.Target ? static_cast<const GlTarget*>(pass.Target)->Frame() : screen_);
    glViewport(part_.Left, part_.Bottom, part_.Width, part_.Height);
    // Clearing ignores the viewport but obeys the scissor, which keeps it inside the part.
    glEnable(GL_SCISSOR_TEST);
    glScissor(part_.Left, part_.Bottom, part_.Width, part_.Height);
    glFrontFace(GL_CW);
    GLbitfield what = 0;
    if (pass.ClearsDepth) {
        // A draw before this may have switched off writing depth, and glClear would then leave the
        // depth as it is.
        glDepthMask(GL_TRUE);
        what |= GL_DEPTH_BUFFER_BIT;
    }
    if (pass.Colour) {
        const auto& [red, green, blue, alpha] = *pass.Colour;
        glClearColor(red, green, blue, alpha);
        what |= GL_COLOR_BUFFER_BIT;
    }
    if (what != 0) glClear(what);
}

void Device::Apply(const DrawCall& call) {
    const DrawCall* const last = last_ ? &*last_ : nullptr;
    // Compares one field, given as a pointer to a member. Without a last call everything counts as
    // changed. Objects are compared by address, so the Create methods reset last_: a new object
    // may lie where a deleted one was.
    const auto changed = [&](auto DrawCall::*what) { return !last || last->*what != call.*what; };

    if (changed(&DrawCall::Shader)) glUseProgram(static_cast<const GlShader*>(call.Shader)->Program);
    if (changed(&DrawCall::Geometry)) glBindVertexArray(static_cast<const GlGeometry*>(call.Geometry)->List);
    if (changed(&DrawCall::Blend)) {
        Switch(GL_BLEND, call.Blend != Blend::None);
        // Colours have to be multiplied by their alpha already. With Over, half transparent red
        // (0.5, 0, 0, 0.5) on white gives (1, 0.5, 0.5). Nothing keeps what is there, and the
        // remaining kinds add the two.
        glBlendFunc(call.Blend == Blend::Nothing ? GL_ZERO : GL_ONE,
                    call.Blend == Blend::Over ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
    }
    if (changed(&DrawCall::Depth)) {
        Switch(GL_DEPTH_TEST, call.Depth != Depth::Ignored);
        glDepthMask(call.Depth == Depth::Written);
        // Equal depth passes, so the same shape can be drawn again over itself.
        glDepthFunc(GL_LEQUAL);
    }
    if (changed(&DrawCall::Hidden)) {
        Switch(GL_CULL_FACE, call.Hidden != Hidden::Nothing);
        glCullFace(call.Hidden == Hidden::Fronts ? GL_FRONT : GL_BACK);
    }
    if (changed(&DrawCall::IsSunk)) {
        Switch(GL_POLYGON_OFFSET_FILL, call.IsSunk);
        // Pushes triangles away from the viewer by 1.5 times their slope in depth plus 2 of the
        // smallest steps. Lines are not affected.
        glPolygonOffset(1.5f, 2);
    }
    if (changed(&DrawCall::Clip)) {
        // A clip uses the same coordinates as the part and replaces it, without being cut to it. A
        // negative size would be an error that leaves the old scissor in place, so it becomes 0,
        // which draws nothing.
        const Area& clip = call.Clip ? *call.Clip : part_;
        glScissor(clip.Left, clip.Bottom, std::max(clip.Width, 0), std::max(clip.Height, 0));
    }
    // A size of 0 marks a block that the call does not use. Other starts have to be multiples of
    // the driver's GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT.
    for (std::size_t i = 0; i < call.Blocks.size(); ++i) {
        const auto [start, size] = call.Blocks[i];
        if (size != 0 && (!last || last->Blocks[i].Start != start || last->Blocks[i].Size != size))
            glBindBufferRange(GL_UNIFORM_BUFFER, static_cast<GLuint>(i), constants_, start, size);
    }
    for (std::size_t i = 0; i < call.Textures.size(); ++i) {
        // An empty place leaves the old texture bound. As last_ then holds null there, the next
        // call that names a texture binds it again.
        if (!call.Textures[i] || (last && last->Textures[i] == call.Textures[i])) continue;
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(i));
        glBindTexture(GL_TEXTURE_2D, static_cast<const GlTexture*>(call.Textures[i])->Texture);
    }
    last_ = call;
}

void Device::Draw(const DrawCall& call) {
    Apply(call);
    // Count is a number of indices, not of triangles. Start is one as well and becomes bytes here:
    // 300 turns into 1200.
    glDrawElementsInstanced(call.IsLines ? GL_LINES : GL_TRIANGLES, static_cast<GLsizei>(call.Count),
                            GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(std::uintptr_t{call.Start} * sizeof(std::uint32_t)),
                            static_cast<GLsizei>(call.Instances));
}

void Device::Finish(const Target& target) {
    const auto& from = static_cast<const GlTarget&>(target);
    // Without samples the draws went straight into the texture, and there is nothing to copy.
    if (from.SampledFrame == 0) return;
    const auto [width, height] = std::pair(from.Settings.Width, from.Settings.Height);
    // The copy would obey the scissor and miss what lies outside it. Begin switches it on again.
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.SampledFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, from.CopyFrame);
    // Merges the samples of each pixel into one. OpenGL demands equal sizes for this. Depth is not
    // copied.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Device::Read(const Target* target, const Area& area, std::span<std::byte> pixels) {
    // Each pixel takes four bytes, so 100 x 50 pixels need 20000.
    if (pixels.size() <
        std::size_t{4} * static_cast<std::size_t>(area.Width) * static_cast<std::size_t>(area.Height))
        throw std::invalid_argument("There is no room for so many pixels");
    // Reads the copy, so a target with samples needs Finish first. Rows come from the bottom up.
    glBindFramebuffer(GL_FRAMEBUFFER, target ? static_cast<const GlTarget*>(target)->CopyFrame : screen_);
    glReadPixels(area.Left, area.Bottom, area.Width, area.Height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
}

}  // namespace

// A context has to be current on this thread, as the constructor already asks OpenGL for its
// version. It throws std::runtime_error if that is too old.
std::unique_ptr<Graphics::IDevice> MakeDevice() {
    return std::make_unique<Device>();
}

}  // namespace OpenGl
