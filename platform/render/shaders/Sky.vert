layout(location = 0) in vec3 place;
out vec2 vScreen;
void main() {
    vScreen = place.xy;
    gl_Position = vec4(place.xy, 0.99999, 1.0);
}
