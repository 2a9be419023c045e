// Blurs a picture along one way. Drawn across and upwards in turn, it makes a glow.
uniform vec4 _Dir;                                         // how many pixels from one place to the next
uniform float _Width = 1.0;                                // times this
uniform float _Strength = 1.0;                             // of what is left after all steps,
uniform int _SamplingIteration = 1;                        // which are twice so many

void main() {
    vec2 by = _Dir.xy * texel * _Width * 0.7;
    vec4 c = texture(_MainTex, uv) * 0.4 + (texture(_MainTex, uv + by) + texture(_MainTex, uv - by)) * 0.3;
    result = c * pow(_Strength, 0.5 / float(_SamplingIteration));
}
