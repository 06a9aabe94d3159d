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
#ifdef GREY
    // Turns the picture grey, with the colours that stones have from their dark edge to their light.
    float light = dot(result.rgb, vec3(0.3, 0.59, 0.11));
    result.rgb = vec3(0.49, 0.53, 0.73) * result.a + vec3(0.45, 0.42, 0.27) * light;
#endif
}
