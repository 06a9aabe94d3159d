layout(location = 0) in vec3 place;
out vec3 vWay;
void main() {
    // Not normalized here, since only directions to a plane change evenly from corner to corner.
    vec4 near = fromScreen * vec4(place.xy, -1.0, 1.0), far = fromScreen * vec4(place.xy, 1.0, 1.0);
    vWay = far.xyz / far.w - near.xyz / near.w;
    gl_Position = vec4(place.xy, 0.99999, 1.0);
}
