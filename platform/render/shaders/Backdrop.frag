layout(std140) uniform Material { vec4 tint; };
uniform sampler2D picture;
uniform sampler2D second;  // drawn over `picture`
in vec4 vTexture;
out vec4 result;
void main() {
    vec4 a = texture(picture, vTexture.xy), b = texture(second, vTexture.zw);
    result = (vec4(a.rgb * a.a, a.a) * (1.0 - b.a) + vec4(b.rgb * b.a, b.a)) * tint;
}
