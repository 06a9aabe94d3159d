// What all shaders know of the picture that is drawn. Colours are linear here; Screen() turns them into those of
// the screen. ViewBlock in ViewBlock.h has the same fields.
layout(std140) uniform View {
    mat4 toScreen;
    mat4 fromScreen;
    mat4 toShadow;      // into the shadow map, 0 to 1
    vec4 eye;           // w: seconds, by which water moves and arrows run
    vec4 sun;           // towards it; w: how soft shadows are, in parts of their map
    vec4 sunLight;
    vec4 aboveLight;
    vec4 belowLight;
    vec4 skyTop;
    vec4 skyLow;
    vec4 fog;           // colour; w: 1 for squared
    vec4 fogReach;      // density, start, 1 / length (0 when not linear)
    vec4 outline;       // colour; w: width in parts of the distance
    // Soft spots below everybody: where somebody stands, and 1 / radius². Each square of 2 m, which comes again after
    // 32 m, lists up to eight of them, a byte each from 1 on.
    vec4 spots[64];
    uvec4 spotSquares[128];
};
