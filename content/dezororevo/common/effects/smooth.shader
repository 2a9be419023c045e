// Smooths steps along edges: where the picture changes much, it takes the colour from along the edge.
uniform float _Sharpness = 4.0;                            // how closely it follows an edge
uniform float _Threshold = 0.2;                            // smaller changes stay, as parts of the brightest around

float Bright(vec2 by) { return dot(texture(_MainTex, uv + by * texel).rgb, vec3(0.3, 0.59, 0.11)); }

void main() {
    vec4 c = texture(_MainTex, uv);
    float here = dot(c.rgb, vec3(0.3, 0.59, 0.11)), a = Bright(vec2(-0.5, 0.5)), b = Bright(vec2(0.5)), d = Bright(vec2(-0.5)), e = Bright(vec2(0.5, -0.5));
    float most = max(max(a, b), max(max(d, e), here)), least = min(min(a, b), min(min(d, e), here));
    result = c;
    if (most - least < max(most * _Threshold, 0.04)) return;
    vec2 along = vec2(a + b - d - e, d + a - b - e);       // across the change
    along /= max(abs(along.x), abs(along.y)) + 0.0001;
    vec2 near = along * texel * 0.5, far = clamp(along / (min(abs(along.x), abs(along.y)) * _Sharpness + 0.0001), -2.0, 2.0) * texel;
    vec4 close = (texture(_MainTex, uv + near) + texture(_MainTex, uv - near)) * 0.5,
         wide = close * 0.5 + (texture(_MainTex, uv + far) + texture(_MainTex, uv - far)) * 0.25;
    float bright = dot(wide.rgb, vec3(0.3, 0.59, 0.11));
    result = bright < least || bright > most ? close : wide;
}
