// A picture whose edges are softened: where light changes, each pixel is mixed with its neighbours along the edge.
uniform sampler2D picture;
in vec2 vTexture;
out vec4 result;

float LightOf(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }

void main() {
    vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
    vec3 c = texture(picture, vTexture).rgb;
    float here = LightOf(c);
    // These four samples lie between pixels, so each is the mean of four pixels.
    float a = LightOf(texture(picture, vTexture + pixel * vec2(-0.5, -0.5)).rgb);
    float b = LightOf(texture(picture, vTexture + pixel * vec2(0.5, -0.5)).rgb);
    float d = LightOf(texture(picture, vTexture + pixel * vec2(-0.5, 0.5)).rgb);
    float e = LightOf(texture(picture, vTexture + pixel * vec2(0.5, 0.5)).rgb);
    float low = min(here, min(min(a, b), min(d, e))), high = max(here, max(max(a, b), max(d, e)));
    // A loop in place of an `if`, since drivers that draw in software can skip a loop, but not a condition.
    for (int edge = high - low > max(0.03, high * 0.06) ? 1 : 0; edge > 0; --edge) {
        vec2 way = vec2(d + e - a - b, a + d - b - e);
        way *= pixel / max(min(abs(way.x), abs(way.y)) + 0.03 * (a + b + d + e), 0.002);
        way = clamp(way, -6.0 * pixel, 6.0 * pixel);
        vec3 near = texture(picture, vTexture - way * 0.17).rgb + texture(picture, vTexture + way * 0.17).rgb;
        vec3 wide = texture(picture, vTexture - way * 0.5).rgb + texture(picture, vTexture + way * 0.5).rgb;
        vec3 both = (near + wide) * 0.25;
        float light = LightOf(both);
        c = light < low || light > high ? near * 0.5 : both;  // then the samples further away lie beyond the edge
    }
    result = vec4(c, 1.0);
}
