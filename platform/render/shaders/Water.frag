// Flat water, with foam around everything that stands in it.
layout(std140) uniform Material {
    vec4 water;
    vec4 foam;
    vec4 shoreCount;
    vec4 shores[48];  // middle and half size; islands, which are round, have a negative size
};
in vec3 vWorld;
out vec4 result;

void main() {
    vec2 p = vWorld.xz;
    float time = eye.w;
    vec2 w = p + 0.28 * vec2(sin(p.y * 0.9 + time), sin(p.x * 0.8 - time)) + 0.12 * sin(p.yx * 2.1 + time);
    float shore = 1e5;
    for (int i = 0; i < min(int(shoreCount.x), 48); ++i) {
        vec2 h = abs(shores[i].zw), q = w - shores[i].xy;
        float island = (length(q / h) - 1.0) * min(h.x, h.y);
        q = abs(q) - h + 1.0;
        float box = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - 1.0;
        shore = min(shore, shores[i].z < 0.0 ? island : box);
    }
    float d = distance(vWorld, eye.xyz), far = exp(-d / 70.0);
    vec3 c = mix(water.rgb, skyTop.rgb, 0.25);
    c = mix(c, water.rgb * vec3(0.55, 0.80, 0.95), 0.6 * smoothstep(0.0, 1.0, 1.0 - shore / 14.0));
    float ring = Cover(shore - 0.45) + 0.4 * Cover(abs(shore - 1.4 - 0.2 * sin(time)) - 0.10);
    // little crests, a few on every wave
    vec2 g = floor(w / vec2(5.0, 2.2)), f = (fract(w / vec2(5.0, 2.2)) - 0.5) * vec2(5.0, 2.2);
    float r = fract(sin(dot(g, vec2(12.9, 78.2))) * 43758.5);
    float crest = r > 0.62 ? Cover(abs(f.y + 0.12 * f.x * f.x) - 0.07) * Cover(abs(f.x) - 0.4 - r) : 0.0;
    c = mix(c, foam.rgb, clamp(ring + crest * 0.55 * far, 0.0, 1.0));
    c *= mix(vec3(0.70, 0.76, 0.90), vec3(1.0), Sunlight(vWorld, vec3(0.0, 1.0, 0.0)));
    float grazing = 1.0 - clamp((eye.y - vWorld.y) / d, 0.0, 1.0);
    grazing *= grazing;
    c = mix(c, skyLow.rgb, 0.55 * grazing * grazing);
    result = Screen(Fog(c, d), 1.0);
}
