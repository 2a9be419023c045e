// Water that spreads from where it came in.
uniform float _MidPosX = 0.0;
uniform float _MidPosZ = 0.0;
uniform float _Radius = 0.0;

void main() {
    if (distance(world.xz, vec2(_MidPosX, _MidPosZ)) > _Radius) discard;
    result = color;
}
