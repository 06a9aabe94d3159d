// A picture as it is, without light: effects, texts, signs.
layout(std140) uniform Material {
    vec4 tint;
    vec4 scale;      // of the texture coordinates, and their offset
    vec4 part;       // of the picture: left, bottom, width and height; a width of 0 shows all of it
    vec4 glow;       // x: 1 adds the picture's light to what is behind it
    vec4 isPremultiplied;
};
uniform sampler2D picture;
#ifdef MASK
uniform sampler2D second;
#endif
in vec4 vColour, vTexture;
in vec3 vWorld;
flat in float vOpacity;
out vec4 result;

void main() {
    vec2 at = vTexture.xy * scale.xy + scale.zw;
    if (part.z != 0.0) at = part.xy + at * part.zw;
    vec4 c = texture(picture, at);
#ifdef MASK
    c.a = texture(second, at).r;
#endif
    if (isPremultiplied.x == 0.0) c.rgb *= c.a;
    c *= tint * vColour;
    c.rgb *= tint.a * vColour.a;
#ifdef GREY
    c.rgb = vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114)));
#endif
    result = vec4(c.rgb, c.a * (1.0 - glow.x)) * vOpacity;
}
