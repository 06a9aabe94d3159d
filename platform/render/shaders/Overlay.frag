uniform sampler2D picture;
in vec2 vTexture;
in vec4 vColour;
out vec4 result;
void main() {
    vec4 c = texture(picture, vTexture);
#ifndef PREMULTIPLIED
    c.rgb *= c.a;
#endif
    result = c * vec4(vColour.rgb * vColour.a, vColour.a);
}
