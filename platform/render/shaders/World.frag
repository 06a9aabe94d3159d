// Solid things in daylight. Patterns take the place of textures.
layout(std140) uniform Material {
    vec4 tint;
    vec4 landCount;
    vec4 lands[40];  // grounds next to this one, where it has no rim: middle and half size, in its own axes
};
in vec3 vWorld, vNormal, vRest;
in vec4 vColour;
in vec3 vAccent;
in vec4 vTexture;
#if defined(GROUND) && !defined(PATTERNS)
const int vLook = LookGround;  // this variant only draws ground
#else
flat in int vLook;
#endif
flat in vec4 vValues;
flat in float vReceives;
flat in float vOpacity;
out vec4 result;

float Oval(vec2 p, vec2 r) { return (length(p / r) - 1.0) * min(r.x, r.y); }
float Slab(vec2 p, vec2 h, float r) {
    vec2 q = abs(p) - h + r;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - r;
}

#ifdef FACE
// Draws the face on the front of a head. p: metres from the middle of the head. vValues: how far the eyes are open, the
// mouth is open (sad below 0), and the brows are up. vTexture: what this head adds to these three, and how much larger
// its eyes are.
vec3 Face(vec3 skin, vec3 p) {
    if (p.z < 0.0) return skin;
    vec3 c = skin, ink = outline.rgb;
    vec3 mood = vValues.xyz + vTexture.xyz;
    float eyes = mood.x, mouth = mood.y, side = sign(p.x);
    vec2 q = vec2(abs(p.x), p.y);
    c = mix(c, vec3(1.0, 0.22, 0.24), 0.42 * Cover(Oval(q - vec2(0.290, -0.130), vec2(0.070, 0.056))));
    vec2 e = (q - vec2(0.172, -0.015)) / (1.0 + vTexture.w);
    if (eyes > 0.2) {
        float white = Cover(Oval(e, vec2(0.064, 0.092 * eyes)));
        c = mix(c, ink, white);
        c = mix(c, vAccent, white * Cover(Oval(e + vec2(0.0, 0.030), vec2(0.051, 0.056 * eyes))));
        vec3 glow = mix(vAccent, vec3(1.0), 0.5);  // light that fell in and shines from below
        c = mix(c, glow, white * Cover(Oval(e + vec2(0.0, 0.060), vec2(0.034, 0.021 * eyes))));
        c = mix(c, ink, white * Cover(Oval(e + vec2(0.0, 0.010), vec2(0.033, 0.041 * eyes))));
        c = mix(c, vec3(1.0), white * Cover(Oval(e - vec2(-0.018 * side, 0.042 * eyes), vec2(0.023, 0.025 * eyes))));
        c = mix(c, vec3(1.0), white * Cover(Oval(e + vec2(-0.022 * side, 0.040 * eyes), vec2(0.010, 0.010 * eyes))));
    } else {
        c = mix(c, ink, Cover(abs(Oval(e + vec2(0.0, 0.03), vec2(0.062, 0.066))) - 0.013) * step(-0.02, e.y));
    }
    vec2 b = q - vec2(0.172, 0.130 + 0.025 * mood.z);
    c = mix(c, ink * 1.6, 0.85 * Cover(abs(b.y + 5.0 * b.x * b.x + 0.12 * b.x) - 0.012) * Cover(abs(b.x) - 0.05));
    vec2 m = p.xy - vec2(0.0, -0.155);
    if (mouth > 0.1) {
        float open = Cover(max(Oval(m - vec2(0.0, 0.012), vec2(0.088, 0.10 * mouth)), m.y - 0.012));
        c = mix(c, vec3(0.25, 0.02, 0.06), open);
        c = mix(c, vec3(1.0, 0.22, 0.28), open * Cover(Oval(m + vec2(0.0, 0.095 * mouth), vec2(0.055, 0.045))));
        c = mix(c, vec3(1.0), open * Cover(-m.y - 0.008));
    } else {
        m.y = (m.y + 0.018) * (mouth < -0.1 ? -1.0 : 1.0);
        c = mix(c, ink, Cover(abs(m.y - 6.0 * m.x * m.x) - 0.0105) * Cover(abs(m.x) - 0.058));
    }
    return c;
}

// p: metres from the crown of the head. The lines between strands lie on meridians, and bend a little further down. The
// line in the middle is the parting, which leads over the whole head. The others begin below the crown and get wider.
vec3 Hair(vec3 hair, vec3 strand, vec3 p) {
    float wide = abs(p.x) + abs(p.z) + 0.001, turn = 2.0 * p.x / wide;
    turn *= 1.0 + 1.6 * p.y * p.y * abs(p.z) / wide;
    float away = abs(fract(turn + 0.5) - 0.5) * 0.5 * wide, isParting = step(abs(turn), 0.5);
    float grown = mix(smoothstep(0.14, 0.46, -p.y), 1.0 - smoothstep(0.10, 0.5, -p.y), isParting);
    vec3 c = mix(hair, strand, 0.35 * grown * (1.0 - smoothstep(0.0, 0.07, away)));
    return mix(c, strand, 0.8 * Cover(away - 0.013 * grown));
}

#endif

#ifdef GROUND
// A path with a green rim, whose paint has run down the sides.
vec3 Ground(vec3 a, vec3 b, vec3 n) {
    vec3 size = vValues.xyz;
    vec2 p = vRest.xz;
    float rim = -Slab(p, size.xz, 0.3), along = abs(n.x) > abs(n.z) ? p.y : p.x;
    float wave = 0.10 * sin(along * 2.3) + 0.06 * sin(along * 4.1 + 1.0);
    // In metres. Further than this from the rim, the grounds next to this one change nothing.
    const float inner = 2.0;
    int others = rim < inner ? min(int(landCount.x), 40) : 0;
    for (int i = 0; i < others; ++i) rim = max(rim, -Slab(p - lands[i].xy, lands[i].zw, 0.3));
    rim = min(rim, inner);
    if (n.y < 0.5 && rim > 0.5) return b * 0.85;  // a joint between two slabs
    if (n.y < 0.5) return mix(b * 0.93, a * 0.92, Cover(size.y - vRest.y - 0.50 - 2.2 * wave));
    vec2 t = floor(vWorld.xz / 2.0);
    vec3 path = b * (mod(t.x + t.y, 2.0) < 0.5 ? 1.0 : 0.945);
    vec3 green = a * (mod(floor((p.x + p.y) / 1.4), 2.0) < 0.5 ? 1.0 : 0.93);
    vec3 c = mix(path, green, Cover(rim - 0.8));
    return mix(c, c * vec3(0.80, 0.74, 0.70), Cover(abs(rim - 0.87) - 0.07) * (1.0 - Cover(rim - 0.8)));
}

#endif

#ifdef SIGNS
// Draws eyes on obstacles that hit: a ball, a block or a long bar.
vec3 Eyes(vec3 a, vec3 b) {
    vec3 h = vValues.xyz, p = vRest, way = vTexture.xyz, dark = a * vec3(0.58, 0.30, 0.68);
    if (h.z > h.x + 0.01) {  // the eyes are on the longer side
        p = p.zyx;
        h = h.zyx;
        way = way.zyx;
    }
    float size = min(h.x, h.y), isBall = step(0.5 * h.x, vValues.w);
    vec3 c = a;
    if (h.x > 2.5 * h.y) {
        float stripe = abs(fract((p.x + p.y + p.z) / 1.1) - 0.5) * 1.1 - 0.27;
        c = mix(a, b, Cover(stripe) * Cover(1.9 * size - abs(p.x)));
    } else {
        c = mix(a, b, Cover(abs(p.y + h.y * mix(0.62, -0.62, isBall)) - 0.07 * size));
        c = mix(c, dark, isBall * Cover(abs(p.y + 0.62 * h.y) - 0.07 * size));
    }
    vec3 around = c;
    float side = p.x < 0.0 ? -1.0 : 1.0, radius = 0.29 * size;
    vec2 middle = vec2(0.36 * size * side, mix(h.x > 2.5 * h.y ? 0.0 : 0.35, 0.12, isBall) * h.y);
    vec2 e = (p.xy - middle) / radius, look = way.xy / max(length(way), 0.01) * 0.5;
    float white = Cover(Oval(e, vec2(1.0, 1.15)) * radius);
    // A lid hangs lower towards the middle.
    float lid = Cover((0.55 + 0.42 * e.x * side - e.y) * radius) * Cover(Oval(e, vec2(1.14, 1.28)) * radius);
    c = mix(c, vec3(1.0), white);
    c = mix(c, outline.rgb, white * Cover(Oval(e - look, vec2(0.50, 0.62)) * radius));
    c = mix(c, vec3(1.0), white * Cover(Oval(e - look - vec2(0.16, 0.22), vec2(0.15)) * radius));
    return mix(around, mix(c, dark, lid), step(0.4 * h.z, abs(p.z)));
}

// Both wide sides of a slab have a field, and a frame around it.
vec3 Panel(vec3 a, vec3 b, bool hasRings) {
    vec3 h = vValues.xyz;
    float thin = min(h.x, min(h.y, h.z)), depth = h.y - abs(vRest.y);
    vec2 p = vRest.xz, size = h.xz;
    if (thin == h.z && thin < h.y) {
        p = vRest.xy;
        size = h.xy;
        depth = h.z - abs(vRest.z);
    } else if (thin == h.x && thin < h.y) {
        p = vRest.zy;
        size = h.zy;
        depth = h.x - abs(vRest.x);
    }
    float frame = clamp(0.24 * min(size.x, size.y), 0.06, 0.30), reach = min(size.x, size.y) - frame;
    vec3 c = mix(a, b, Cover(Slab(p, size - frame, 0.6 * frame)));
    float r = length(p) / reach, rings = max(Cover((abs(r - 0.66) - 0.13) * reach), Cover((r - 0.24) * reach));
    return mix(a, mix(c, vec3(1.0), hasRings ? rings : 0.0), step(depth, 0.08));
}

vec3 Mud(vec3 a, vec3 b) {
    a *= 0.6;  // wet things are darker
    vec2 p = vRest.xz, cell = floor(p / 0.9), f = (fract(p / 0.9) - 0.5) * 0.9;
    float wave = 0.035 * sin(p.x * 3.1 + p.y * 1.3) + 0.025 * sin(p.y * 4.7 - p.x);
    vec3 c = mix(b, a, Cover(Slab(p, vValues.xz - 0.17, 0.3) + wave));
    float chance = fract(sin(dot(cell, vec2(12.9, 78.2))) * 43758.5), grown = fract(eye.w * 0.3 + chance * 7.0);
    float bubble = chance > 0.6 ? 0.2 * grown * (1.5 - chance) : -1.0;
    f += 0.2 * vec2(sin(chance * 40.0), cos(chance * 40.0));
    vec2 inside = vValues.xz - abs(p);
    float shows = step(0.35, min(inside.x, inside.y)) * step(0.02, bubble) * (1.0 - grown * grown);
    float edge = max(fwidth(p.x) + fwidth(p.y), 1e-5);  // the same on both sides of a cell's border
    return mix(c, mix(a, b, 0.45), clamp(0.5 - (length(f) - bubble) / edge, 0.0, 1.0) * shows);
}
#endif

vec3 Paint(vec3 n) {
    vec3 a = vColour.rgb, b = vAccent;
#ifdef FACE
    if (vLook == LookFace) return Face(a, vRest - vec3(0.0, 1.37, 0.0));
    if (vLook == LookHair) return Hair(a, b, vRest - vec3(0.0, 1.87, -0.08));
#endif
#ifdef GROUND
    if (vLook == LookGround) return Ground(a, b, n);
#endif
#ifdef SIGNS
    if (vLook == LookEyes) return Eyes(a, b);
    if (vLook == LookPanel || vLook == LookTarget) return Panel(a, b, vLook == LookTarget);
    if (vLook == LookMud) return Mud(a, b);
#endif
#ifdef PATTERNS
    if (vLook == LookStripes)
        return mix(a, b, Cover(abs(fract((vRest.x + vRest.y + vRest.z) / 1.1) - 0.5) * 1.1 - 0.27));
    if (vLook == LookArrows) {
        float v = fract((vRest.z + abs(vRest.x) * 0.55) / 1.6 - eye.w * 1.5);
        return n.y > 0.5 ? mix(a, b, Cover((abs(v - 0.5) - 0.2) * 1.6) * Cover(abs(vRest.x) - vValues.x + 0.45)) : a;
    }
    if (vLook == LookRings) return mix(a, b, Cover(abs(fract(length(vRest.xz) / 0.9 + 0.25) - 0.5) * 0.9 - 0.2));
    if (vLook == LookSquares) {
        vec3 t = floor(vRest / 0.8 + 100.0);
        return mod(t.x + t.y + t.z, 2.0) < 0.5 ? a : b;
    }
    if (vLook == LookHoops) return mix(a, b, Cover(abs(fract(vRest.y / 0.13) - 0.5) * 0.13 - 0.032));
    if (vLook == LookBoards) return mix(a, b, Cover(0.04 - abs(fract(vRest.z) - 0.5)));
    if (vLook == LookPiles) {
        a = mix(a, b, Cover(0.035 - abs(fract(vRest.y / 1.2) - 0.5)));
        return a * mix(vec3(0.62, 0.68, 0.80), vec3(1.0), smoothstep(-vValues.y, vValues.y, vRest.y));
    }
#endif
    return a;
}

// The share of light that the soft spots below characters leave. A spot also shows where a character will land.
float Spots() {
    ivec2 square = ivec2(floor(vWorld.xz * 0.5)) & 15;
    int place = square.y * 16 + square.x;
    uvec4 pair = spotSquares[place >> 1];
    uvec2 list = (place & 1) == 0 ? pair.xy : pair.zw;
    float open = 1.0;
    while (list.x != 0u) {  // eight times at most, as each turn shifts one out
        vec4 spot = spots[(list.x & 255u) - 1u];
        vec3 f = spot.xyz - vWorld;
        if (f.y > -0.3) open *= 1.0 - 0.55 * exp(-dot(f.xz, f.xz) * spot.w) / (1.0 + 0.5 * f.y);
        list = uvec2(list.x >> 8 | list.y << 24, list.y >> 8);
    }
    return open;
}

void main() {
    vec3 n = normalize(vNormal), v = eye.xyz - vWorld;
    float away = length(v);
    v /= away;
    vec3 base = Paint(n) * tint.rgb;
    float open = vColour.a, gloss = vLook == LookWet || vLook == LookMud ? 1.2 : vLook == LookGround ? 0.10 : 0.35;
#if !defined(FIGURE) && (defined(GROUND) || defined(PATTERNS) || defined(SIGNS))
    if (n.y > 0.5) open *= Spots();
#endif
    float facing = dot(n, sun.xyz);
    float lit = mix(1.0, Sunlight(vWorld, n), vReceives) * smoothstep(-0.45, 0.65, facing);
    if (vLook == LookBackdrop) {
        result = Screen(base * mix(vec3(0.62, 0.60, 0.86), vec3(1.0), lit) * mix(0.55, 1.0, open), tint.a * vOpacity);
        return;
    }
    vec3 around = mix(belowLight.rgb, aboveLight.rgb, n.y * 0.5 + 0.5) * open;
    vec3 c = base * (sunLight.rgb * lit + around);
    c += base * base * (0.30 * (1.0 - lit) * open);  // paint glows in its own shade
    if (vLook == LookGround && n.y > 0.5)            // on the ground, shade is a tint of ink
        c = base * mix(vec3(0.60, 0.55, 0.90), vec3(1.02), lit) * mix(0.6, 1.0, open);
    vec3 h = normalize(v + sun.xyz);
    float shine = max(dot(n, h), 0.0);
    c += gloss * lit * 0.40 * smoothstep(0.1, 1.0, Power24(shine * shine));  // the shine of lacquer
    float rim = 1.0 - max(dot(n, v), 0.0);
    rim *= rim * rim * (0.35 + 0.65 * max(n.y, 0.0));
    if (vLook != LookGround) c += skyLow.rgb * rim * open * 0.30;  // edges reflect the sky
    if (vLook == LookCloud) c = mix(c, vec3(1.0), 0.45);
    result = Screen(Fog(c, away), tint.a * vOpacity);
}
