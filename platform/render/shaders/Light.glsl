#if SHADOW_TAPS > 0
uniform sampler2DShadow shadowMap;

float Tap(vec3 s, inout vec2 way, int i) {
    vec2 at = s.xy + way * sqrt(1.0 - (float(i) + 0.5) / float(SHADOW_TAPS));
    way = way.x * vec2(-0.737369, 0.675490) + way.y * vec2(-0.675490, -0.737369);
    return texture(shadowMap, vec3(at, s.z - 0.0006));
}
#endif

// 1 in the sun, 0 in the shade.
float Sunlight(vec3 place, vec3 normal) {
#if SHADOW_TAPS > 0
    vec3 s = (toShadow * vec4(place + normal * 0.05, 1.0)).xyz;
    if (any(greaterThan(abs(s - 0.5), vec3(0.499)))) return 1.0;
#if SHADOW_TAPS == 1
    return texture(shadowMap, vec3(s.xy, s.z - 0.0006));
#else
    // The samples lie on a spiral within a disc, from its edge inwards, which makes the edge of a shadow soft. When the
    // first four samples agree, the others are left out.
    float sum = 0.0;
    vec2 way = vec2(sun.w, 0.0);
    int taps = 4;
    for (int i = 0; i < 4; ++i) sum += Tap(s, way, i);
    if (abs(sum - 2.0) < 1.99) taps = SHADOW_TAPS;
    for (int i = 4; i < taps; ++i) sum += Tap(s, way, i);
    return sum / float(taps);
#endif
#else
    return 1.0;
#endif
}

// pow(x, 24), but much quicker.
float Power24(float x) {
    x *= x;
    x *= x;
    x *= x;
    return x * x * x;
}

// The colour of a place at the distance d, seen through the fog.
vec3 Fog(vec3 colour, float d) {
    float x = d * fogReach.x;
    float amount = fogReach.z > 0.0 ? clamp((d - fogReach.y) * fogReach.z, 0.0, 1.0)
                                    : 1.0 - exp(-(fog.w > 0.5 ? x * x : x));
    return mix(colour, fog.rgb, amount);
}

// A linear colour as the screen shows it, multiplied by alpha.
vec4 Screen(vec3 colour, float alpha) {
    // Nearly pow(c, 1 / 2.2), but quicker. The difference is at most half a step of 255.
    vec3 c = clamp(colour, 0.0, 1.0), root = sqrt(c);
    return vec4((root * 1.00817 + sqrt(root) * 0.06973 - c * 0.0798) * alpha, alpha);
}

// 1 inside of a shape, 0 outside, with an edge as wide as a pixel. d: distance from the border, negative inside.
float Cover(float d) { return clamp(0.5 - d / max(fwidth(d), 1e-5), 0.0, 1.0); }
