// Lets what is bright glow beyond its edges. Passes: 0 picks it, 1 halves the picture, 2 doubles it, 3 lays it over the whole.
uniform float _BlurAmount = 0.7;                           // how far the light spreads, up to 1
uniform vec4 _BloomColor = vec4(1);
uniform vec4 _BloomData = vec4(0.8, 0.8, 0, 10000);        // from where on it glows; where that begins softly, over how much, and 1 / twice that
uniform sampler2D _BloomTex;

#ifdef _USE_RGBM
// Pictures of 8 bits keep the root of the light, which is finer in the dark.
vec3 Light(sampler2D picture, vec2 at) { vec3 c = texture(picture, at).rgb; return c * c; }
vec4 Kept(vec3 light) { return vec4(sqrt(light), 1.0); }
#else
vec3 Light(sampler2D picture, vec2 at) { return texture(picture, at).rgb; }
vec4 Kept(vec3 light) { return vec4(light, 1.0); }
#endif
vec3 Around(sampler2D picture, vec2 by) {
    return (Light(picture, uv + by) + Light(picture, uv - by) + Light(picture, uv + by * vec2(1, -1)) + Light(picture, uv - by * vec2(1, -1))) * 0.25;
}

#pass
void main() {
    vec3 c = texture(_MainTex, uv).rgb;
    c *= c;
    float most = max(c.r, max(c.g, c.b)), soft = clamp(most - _BloomData.y, 0.0, _BloomData.z);
    result = Kept(c * max(soft * soft * _BloomData.w, most - _BloomData.x) / max(most, 0.0001));
}

#pass
void main() { result = Kept(Around(_MainTex, texel)); }

#pass
void main() { result = Kept(mix(Light(_MainTex, uv), Around(_BloomTex, texel), _BlurAmount)); }

#pass
void main() {
    vec4 c = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0);  // pixel for pixel, which is quicker: both are of one size
    result = vec4(c.rgb + (1.0 - c.rgb) * min(texture(_BloomTex, uv).rgb * _BloomColor.rgb * 0.5, 1.0), c.a);
}
