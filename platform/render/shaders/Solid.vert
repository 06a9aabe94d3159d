// Everything solid in the world. A thing has five rows: three of its matrix, its values, and four numbers: the first
// row of its bones, whether shadows fall on it, what is taken from its colours (0xRRGGBB), and how transparent it is.
// A bone has the three rows of its matrix.
layout(location = 0) in vec3 place;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 texture1;
layout(location = 3) in vec2 texture2;
layout(location = 4) in vec4 colour;
layout(location = 5) in vec4 accent;
layout(std140) uniform Things { vec4 things[1020]; };
#ifdef FIGURE
layout(location = 6) in uvec4 bones;
layout(location = 7) in vec4 weights;
layout(std140) uniform Bones { vec4 boneRows[1023]; };
#endif

#ifndef SHADOW
out vec3 vWorld, vNormal, vRest;
out vec4 vColour;     // linear, except for pictures; alpha: share of the surrounding light that gets there
out vec3 vAccent;
out vec4 vTexture;
flat out int vLook;
flat out vec4 vValues;  // of the thing; for a face, its expression
flat out float vReceives;
flat out float vOpacity;
#endif
invariant gl_Position;  // transparent things are drawn twice, by two variants of this shader

void main() {
    int thing = gl_InstanceID * 5;
    vec4 x = things[thing], y = things[thing + 1], z = things[thing + 2];
    vec4 values = things[thing + 3], more = things[thing + 4];
#ifdef FIGURE
    ivec4 b = int(more.x) + ivec4(bones) * 3;
    x = boneRows[b.x] * weights.x + boneRows[b.y] * weights.y + boneRows[b.z] * weights.z + boneRows[b.w] * weights.w;
    y = boneRows[b.x + 1] * weights.x + boneRows[b.y + 1] * weights.y + boneRows[b.z + 1] * weights.z +
        boneRows[b.w + 1] * weights.w;
    z = boneRows[b.x + 2] * weights.x + boneRows[b.y + 2] * weights.y + boneRows[b.z + 2] * weights.z +
        boneRows[b.w + 2] * weights.w;
#endif
    vec4 p = vec4(place, 1.0);
    vec3 world = vec3(dot(x, p), dot(y, p), dot(z, p));
#ifdef SHADOW
    gl_Position = toScreen * vec4(world, 1.0);
#else
    // The normal stays upright on things that are stretched or mirrored.
    vec3 yz = cross(y.xyz, z.xyz);
    vNormal = normalize(vec3(dot(yz, normal), dot(cross(z.xyz, x.xyz), normal), dot(cross(x.xyz, y.xyz), normal))) *
              sign(dot(x.xyz, yz));
#ifdef OUTLINE
    // A negative width is the same at all distances. A positive one grows with the distance up to 40 m, so that lines
    // look equally thick.
    float width = outline.w < 0.0 ? -outline.w : outline.w * min(distance(eye.xyz, world), 40.0);
    world += vNormal * max(width, 0.0125);
    world += normalize(world - eye.xyz) * 0.08;  // further away, so that only outer edges keep a line
#endif
    vec3 tint = 1.0 - mod(floor(more.z / vec3(65536.0, 256.0, 1.0)), 256.0) / 255.0;
    vWorld = world;
    vRest = place;
    vLook = int(accent.a * 255.0 + 0.5);
#ifdef PICTURE
    vColour = colour;
#else
    vColour = vec4(pow(colour.rgb * tint, vec3(2.2)), colour.a);
#endif
    vAccent = pow(accent.rgb * tint, vec3(2.2));
    vTexture = vec4(texture1, texture2);
    vValues = values;
    vReceives = more.y;
    vOpacity = 1.0 - more.w;
#ifdef FIGURE
    if (vLook == LookFace) vValues = boneRows[b.w];
#else
    if (vLook == LookEyes) {  // the direction to the camera, in the thing's own axes
        vec3 way = eye.xyz - vec3(x.w, y.w, z.w);
        vTexture.xyz = x.xyz * way.x + y.xyz * way.y + z.xyz * way.z;
    }
#endif
    gl_Position = toScreen * vec4(world, 1.0);
#endif
}
