in vec3 vWay;
out vec4 result;
void main() {
    vec3 d = normalize(vWay);
    vec3 c = mix(skyLow.rgb, skyTop.rgb, smoothstep(0.0, 0.36, d.y));
    c += vec3(1.0, 0.85, 0.5) * 0.25 * Power24(max(dot(d, sun.xyz), 0.0));
    result = Screen(c, 1.0);
}
