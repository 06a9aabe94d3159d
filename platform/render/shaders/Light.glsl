#if SHADOW_TAPS > 0
uniform sampler2DShadow shadowMap;
#endif

// 1 in the sun, 0 in the shade.
float Sunlight(vec3 place, vec3 normal) {
#if SHADOW_TAPS > 0
    vec3 s = (toShadow * vec4(place + normal * 0.05, 1.0)).xyz;
    if (any(greaterThan(abs(s - 0.5), vec3(0.499)))) return 1.0;
#if SHADOW_TAPS == 1
    return texture(shadowMap, vec3(s.xy, s.z - 0.0006));
#else
    float sum = 0.0;  // places on a disc make the edge soft
    for (int i = 0; i < SHADOW_TAPS; ++i) {
        float r = sqrt((float(i) + 0.5) / float(SHADOW_TAPS)) * sun.w, a = float(i) * 2.399963;
        sum += texture(shadowMap, vec3(s.xy + r * vec2(cos(a), sin(a)), s.z - 0.0006));
    }
    return sum / float(SHADOW_TAPS);
#endif
#else
    return 1.0;
#endif
}

vec3 Fog(vec3 colour, vec3 place) {
    float d = distance(place, eye.xyz), x = d * fogReach.x;
    float amount = fogReach.z > 0.0 ? clamp((d - fogReach.y) * fogReach.z, 0.0, 1.0)
                                    : 1.0 - exp(-(fog.w > 0.5 ? x * x : x));
    return mix(colour, fog.rgb, amount);
}

// Multiplied by alpha, as pictures are mixed.
vec4 Screen(vec3 colour, float alpha) {
    // The power of 1 / 2.2, half a step of 255 off at most, by what processors are quick at.
    vec3 c = clamp(colour, 0.0, 1.0), root = sqrt(c);
    return vec4((root * 1.00817 + sqrt(root) * 0.06973 - c * 0.0798) * alpha, alpha);
}

// 1 inside, 0 outside, with an edge as wide as a pixel.
float Cover(float d) { return clamp(0.5 - d / max(fwidth(d), 1e-5), 0.0, 1.0); }
