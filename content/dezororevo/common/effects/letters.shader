// Letters with an outline. Their quads are larger than they are, and a second, shifted copy of them may lie below as a shadow.
uniform vec4 _OutlineColor = vec4(1);
uniform float _OutlineWidth = 0.0;                         // in units of the canvas
uniform vec4 _ShadowOutlineColor = vec4(1);
uniform float _ShadowOutlineWidth = 0.0;

// Beside a letter its texture holds others.
float Ink(vec2 at) { return all(greaterThan(at, uv1)) && all(lessThan(at, uv2)) ? texture(_MainTex, at).a : 0.0; }

// Near the middle and at the rim by turns.
const vec2 around[16] = vec2[16](
    vec2(0.5, 0.0), vec2(0.9239, 0.3827), vec2(0.3536, 0.3536), vec2(0.3827, 0.9239), vec2(0.0, 0.5), vec2(-0.3827, 0.9239),
    vec2(-0.3536, 0.3536), vec2(-0.9239, 0.3827), vec2(-0.5, 0.0), vec2(-0.9239, -0.3827), vec2(-0.3536, -0.3536), vec2(-0.3827, -0.9239),
    vec2(0.0, -0.5), vec2(0.3827, -0.9239), vec2(0.3536, -0.3536), vec2(0.9239, -0.3827));

void main() {
    bool shadow = uv3.x < 0.0;
    vec4 edge = shadow ? _ShadowOutlineColor : _OutlineColor;
    mat2 unit = mat2(dFdx(uv), dFdy(uv)) * inverse(mat2(dFdx(spot), dFdy(spot))) * (shadow ? _ShadowOutlineWidth : _OutlineWidth);
    float ink = Ink(uv), near = ink;
    for (int i = 0; i < 16 && near < 1.0; ++i) near = max(near, Ink(uv + unit * around[i]));
    result = vec4(mix(edge.rgb, color.rgb, ink), color.a * mix(near * edge.a, 1.0, ink));
}
