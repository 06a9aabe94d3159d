in vec2 vScreen;
out vec4 result;
void main() {
    vec4 near = fromScreen * vec4(vScreen, -1.0, 1.0), far = fromScreen * vec4(vScreen, 1.0, 1.0);
    vec3 d = normalize(far.xyz / far.w - near.xyz / near.w);
    vec3 c = mix(skyLow.rgb, skyTop.rgb, smoothstep(0.0, 0.36, d.y));
    c += vec3(1.0, 0.85, 0.5) * 0.25 * pow(max(dot(d, sun.xyz), 0.0), 24.0);
    result = Screen(c, 1.0);
}
