in vec3 vWay;
out vec4 result;
void main() {
    vec3 d = normalize(vWay);
    float low = 1.0 - clamp(d.y / 0.42, 0.0, 1.0);  // the air is pale only just above the horizon
    vec3 c = mix(skyTop.rgb, skyLow.rgb, low * low);
    c += vec3(1.0, 0.85, 0.5) * 0.25 * Power24(max(dot(d, sun.xyz), 0.0));
    if (skyTop.b < 0.1) {  // stars at night, one in some of the cells
        vec2 p = 26.0 * d.xz / (0.5 + max(d.y, 0.0)), cell = floor(p);
        float r = fract(sin(dot(cell, vec2(12.9, 78.2))) * 43758.5), size = 0.05 + 0.5 * max(r - 0.8, 0.0);
        vec2 f = fract(p) - 0.5 + 0.3 * vec2(sin(r * 91.0), cos(r * 57.0));
        c += step(0.62, r) * clamp((size - length(f)) * 24.0, 0.0, 1.0) * (1.0 - low) * vec3(0.9, 0.9, 1.0);
    }
    result = Screen(c, 1.0);
}
