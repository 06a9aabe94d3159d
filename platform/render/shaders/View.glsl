// Values for the picture that is drawn, which all shaders share. Colours are linear; Screen() turns them into those
// of the screen. ViewBlock in ViewBlock.h has the same fields.
layout(std140) uniform View {
    mat4 toScreen;
    mat4 fromScreen;
    mat4 toShadow;      // from the world into the shadow map, 0 to 1
    vec4 eye;           // w: seconds, by which water moves and arrows run
    vec4 sun;           // direction towards the sun; w: how soft shadows are, as a share of their map
    vec4 sunLight;
    vec4 aboveLight;
    vec4 belowLight;
    vec4 skyTop;
    vec4 skyLow;
    vec4 fog;           // colour; w: 1 for fog that grows with the square of the distance
    vec4 fogReach;      // density, start, 1 / length (0 when not linear)
    vec4 outline;       // colour; w: width as a share of the distance, or a negative width in metres
    // Soft spots below characters: the place of the character, and 1 / radius². spotSquares lists up to eight spots for
    // each square of 2 m, a byte each: the index in `spots` plus 1. The squares repeat every 32 m.
    vec4 spots[64];
    uvec4 spotSquares[128];
};
