in vec3 vWorld;
out vec4 result;
void main() { result = Screen(Fog(outline.rgb, distance(vWorld, eye.xyz)), 1.0); }
