#include "platform/render/Shaders.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "platform/engine/view/Looks.h"
#include "platform/render/ShaderTexts.h"

namespace Render {

namespace {

using Engine::Vector4;

constexpr Vector4 White{1, 1, 1, 1};
constexpr Vector4 Zero{};

constexpr ShaderValue WorldValues[] = {{"_Color", White, true}, {"_Lands", Zero, false, 40}};
constexpr ShaderValue WaterValues[] = {{"_Color", {0.184f, 0.722f, 0.847f, 1}, true},
                                       {"_Foam", {0.867f, 0.973f, 1, 1}, true},
                                       {"_Shores", Zero, false, 48}};
constexpr ShaderValue PictureValues[] = {{"_Color", White},
                                         {"_MainTex_ST", {1, 1, 0, 0}},
                                         {"_UVRect", Zero},
                                         {"_Glow", Zero},
                                         {IsPremultiplied, Zero}};
constexpr ShaderValue BackdropValues[] = {{"_Color", White}};
constexpr ShaderPicture PicturePictures[] = {{"_MainTex"}};
constexpr ShaderPicture MaskedPictures[] = {{"_MainTex"}, {"_MaskTex"}};
constexpr ShaderPicture BackdropPictures[] = {{"_MainTex"}, {"_Tex2", true}};

constexpr ShaderKind Kinds[] = {
    {"World", "Solid.vert", "World.frag", "", WorldValues, {}, true},
    {"Water", "Solid.vert", "Water.frag", "", WaterValues, {}},
    {"Picture", "Solid.vert", "Picture.frag", "#define PICTURE\n", PictureValues, PicturePictures},
    {"QXMIVU/Image", "Solid.vert", "Picture.frag", "#define PICTURE\n", PictureValues, PicturePictures},
    {"QXMIVU/ImageM3Z", "Solid.vert", "Picture.frag", "#define PICTURE\n#define MASK\n", PictureValues,
     MaskedPictures},
    {"QXMIVU/TextGray", "Solid.vert", "Picture.frag", "#define PICTURE\n#define GREY\n", PictureValues,
     PicturePictures},
    {"Game/FullScreen", "Backdrop.vert", "Backdrop.frag", "", BackdropValues, BackdropPictures},
};

std::string TextOf(std::string_view file) {
    for (const ShaderText& text : ShaderTexts())
        if (text.File == file) return std::string(text.Text);
    throw std::logic_error("There is no shader " + std::string(file));
}

std::unique_ptr<Graphics::Shader> Make(Graphics::IDevice& device, std::string_view vertex,
                                       std::string_view fragment, const std::string& switches) {
    static const std::string looks = [] {
        std::string text;
        for (std::size_t i = 0; i < Engine::LookNames.size(); ++i)
            text += "const int Look" + std::string(Engine::LookNames[i]) + " = " + std::to_string(i) + ";\n";
        return text;
    }();
    static constexpr const char* blocks[] = {"View", "Material", "Things", "Bones"};
    static constexpr const char* textures[] = {"shadowMap", "picture", "second"};
    const std::string head = switches + looks + TextOf("View.glsl");
    return device.CreateShader({.Name = std::string(fragment) + " with " + switches,
                                .Vertex = head + TextOf(vertex),
                                .Fragment = head + TextOf("Light.glsl") + TextOf(fragment),
                                .Blocks = blocks,
                                .Textures = textures});
}

}  // namespace

std::span<const ShaderKind> ShaderKinds() {
    return Kinds;
}

const ShaderKind* FindShader(std::string_view name) {
    const auto found = std::ranges::find(Kinds, name, &ShaderKind::Name);
    return found != std::end(Kinds) ? found : nullptr;
}

static std::string Shadows(int taps) {
    return "#define SHADOW_TAPS " + std::to_string(taps) + "\n";
}

Shaders::Shaders(Graphics::IDevice& device) {
    smooth_ = Make(device, "Overlay.vert", "Smooth.frag", Shadows(0));
    for (const bool isPremultiplied : {false, true})
        for (const bool isGrey : {false, true})
            overlay_[isPremultiplied][isGrey] =
                Make(device, "Overlay.vert", "Overlay.frag",
                     Shadows(0) + (isPremultiplied ? "#define PREMULTIPLIED\n" : "") +
                         (isGrey ? "#define GREY\n" : ""));
    device.ReleaseCompiler();
}

void Shaders::MakeForScenes(Graphics::IDevice& device, int taps) {
    kinds_.clear();
    const std::string light = Shadows(taps);
    for (const ShaderKind& kind : Kinds) {
        auto& forms = kinds_.emplace_back();
        const std::string switches = light + std::string(kind.Switches);
        const auto make = [&](Form form, std::string_view fragment, const char* more) {
            forms[static_cast<std::size_t>(form)] = Make(device, kind.Vertex, fragment, switches + more);
        };
        make(Form::Plain, kind.Fragment, "#define PATTERNS\n#define SIGNS\n#define GROUND\n#define FACE\n");
        if (!kind.IsSolid) continue;
        make(Form::Unpainted, kind.Fragment, "");
        make(Form::Painted, kind.Fragment, "#define PATTERNS\n");
        make(Form::Sign, kind.Fragment, "#define SIGNS\n");
        make(Form::Ground, kind.Fragment, "#define GROUND\n");
        make(Form::Figure, kind.Fragment, "#define FIGURE\n#define PATTERNS\n#define FACE\n");
        make(Form::Shadow, "Shadow.frag", "#define SHADOW\n");
        make(Form::FigureShadow, "Shadow.frag", "#define SHADOW\n#define FIGURE\n");
        make(Form::Outline, "Outline.frag", "#define OUTLINE\n#define FIGURE\n");
    }
    sky_ = Make(device, "Sky.vert", "Sky.frag", light);
    device.ReleaseCompiler();
}

const Graphics::Shader* Shaders::Get(const ShaderKind& kind, Form form) const {
    return kinds_[static_cast<std::size_t>(&kind - Kinds)][static_cast<std::size_t>(form)].get();
}

}  // namespace Render
