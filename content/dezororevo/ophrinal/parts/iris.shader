// Black with a round hole, before the camera.
uniform float _Radius = 0.0;                               // of the hole; 1.5 is open

#pass blend
void main() {
    float away = length(uv - 0.5) * 4.0;
    result = vec4(0.0, 0.0, 0.0, smoothstep(_Radius - 0.03, _Radius, away));
}
