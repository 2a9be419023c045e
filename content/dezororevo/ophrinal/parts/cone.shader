// What a guard sees: a sector about the x axis of a square, as far as each of its rays got.
uniform float _SightAngle = 60.0;                          // in degrees
uniform vec4 _SightDepthBuffer[64];                        // four rays each: parts of its whole reach; below 0: all of it

#pass blend
void main() {
    vec2 at = uv * 2.0 - 1.0;
    float far = length(at), turn = 0.5 - degrees(atan(at.y, at.x)) / _SightAngle;
    int ray = int(clamp(turn, 0.0, 0.999) * 256.0);
    float end = _SightDepthBuffer[ray / 4][ray % 4];
    if (abs(turn - 0.5) > 0.5 || far > (end < 0.0 ? 1.0 : end)) discard;
    result = vec4(color.rgb, color.a * (1.2 - 0.7 * far));
}
