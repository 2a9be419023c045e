// Darkens corners, where less light comes in. Passes: 0 finds them, 1 halves the picture, 2 lays it over the whole.
// The camera has to give its depths.
uniform float _Intensity = 1.0;
uniform float _Radius = 0.5;                               // how far into the world it looks around
uniform float _Area = 1.1;                                 // how far in front things may stand and still count, in radii
uniform float _BlurAmount = 1.0;
uniform sampler2D _BlurTex;

#pass
// On a plane the middle of two opposite places lies as deep as the place between them. In a corner it lies nearer.
float Corner(vec2 by, float depth, float slope) {
    float near = (depth - (texture(depths, uv + by).r + texture(depths, uv - by).r) * 0.5) * slope;
    return clamp(near - 0.02, 0.0, 1.0) * clamp(2.0 - near * 2.0, 0.0, 1.0);
}
void main() {
    float depth = texture(depths, uv).r, here = Distance(depth), slope = (Distance(depth + 0.00001) - here) * 100000.0 / (_Radius * _Area);
    vec2 dot = mod(floor(gl_FragCoord.xy), 4.0);           // its neighbours look elsewhere; halved twice, they are one
    vec2 span = min(Span(_Radius, here) * (0.25 + 0.25 * dot.y), min(uv, 1.0 - uv) * 0.7), way = vec2(1.0, dot.x * 0.5 - 0.75);
    float dark = Corner(way * span, depth, slope);
#ifndef FAST
    dark += Corner(vec2(-way.y, way.x) * span, depth, slope);
#else
    dark *= 2.0;
#endif
    result = vec4(depth < 1.0 ? dark : 0.0);
}

#pass
void main() {
    vec2 by = texel * _BlurAmount * 0.5;
    result = (texture(_MainTex, uv + by) + texture(_MainTex, uv - by) + texture(_MainTex, uv + by * vec2(1, -1)) + texture(_MainTex, uv - by * vec2(1, -1))) * 0.25;
}

#pass
void main() {
    vec4 c = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0);  // pixel for pixel, which is quicker: both are of one size
    result = vec4(c.rgb * clamp(1.0 - texture(_BlurTex, uv).r * _Intensity, 0.0, 1.0), c.a);
}
