// Shows from below, with a texture that grows clear upwards.
uniform float _FillAmount = 0.0;

void main() {
    result = texture(_MainTex, uv) * color;
    if (result.a < 1.0 - _FillAmount) discard;
}
