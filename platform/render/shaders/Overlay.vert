layout(location = 0) in vec2 place;
layout(location = 1) in vec2 texture1;
layout(location = 2) in vec4 colour;
out vec2 vTexture;
out vec4 vColour;
void main() {
    vTexture = texture1;
    vColour = colour;
    gl_Position = toScreen * vec4(place, 0.0, 1.0);
}
