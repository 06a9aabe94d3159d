// Fills the picture from edge to edge, wherever its object is.
layout(location = 0) in vec3 place;
layout(location = 2) in vec2 texture1;
layout(location = 3) in vec2 texture2;
out vec4 vTexture;
void main() {
    vTexture = vec4(texture1, texture2);
    gl_Position = vec4(place.xy, 0.9999, 1.0);
}
