// Takes each pixel from four around it, that far away. Drawn several times, it blurs.
uniform float _Offset = 1.0;

void main() {
    vec2 by = texel * _Offset;
    result = (texture(_MainTex, uv + by) + texture(_MainTex, uv - by) + texture(_MainTex, uv + by * vec2(1, -1)) + texture(_MainTex, uv - by * vec2(1, -1))) * 0.25;
}
