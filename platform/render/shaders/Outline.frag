in vec3 vWorld;
flat in float vOpacity;
out vec4 result;
void main() { result = Screen(Fog(outline.rgb, distance(vWorld, eye.xyz)), vOpacity); }
