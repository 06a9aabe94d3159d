in vec3 vWorld;
out vec4 result;
void main() { result = Screen(Fog(outline.rgb, vWorld), 1.0); }
