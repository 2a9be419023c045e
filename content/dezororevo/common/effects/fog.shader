// Fog whose colour follows from how far things are and how high they lie; its alpha tells how thick it is. Where there is both, one is
// mixed with the other. The camera has to give its depths.
uniform sampler2D _DistanceLUT, _HeightLUT;                // from near to far, from low to high
uniform float _Near = 0.0;
uniform float _Far = 100.0;
uniform float _LowWorldY = 0.0;
uniform float _HighWorldY = 10.0;
uniform float _UseDistanceFog = 1.0;                       // 1 or 0, as those below
uniform float _UseHeightFog = 0.0;
uniform float _UseDistanceFogOnSky = 0.0;
uniform float _UseHeightFogOnSky = 0.0;
uniform float _DistanceFogIntensity = 1.0;
uniform float _HeightFogIntensity = 1.0;
uniform float _DistanceHeightBlend = 0.5;                  // the height's share where there is both

void main() {
    bool sky = texture(depths, uv).r == 1.0;
    vec3 place = World(uv);
    float useFar = sky ? _UseDistanceFog * _UseDistanceFogOnSky : _UseDistanceFog, useHigh = sky ? _UseHeightFog * _UseHeightFogOnSky : _UseHeightFog;
    vec4 far = texture(_DistanceLUT, vec2((Depth(uv) - _Near) / (_Far - _Near), 0.5)) * vec4(1, 1, 1, _DistanceFogIntensity * useFar);
    vec4 high = texture(_HeightLUT, vec2((place.y - _LowWorldY) / (_HighWorldY - _LowWorldY), 0.5)) * vec4(1, 1, 1, _HeightFogIntensity * useHigh);
    vec4 fog = mix(far, high, useFar * useHigh > 0.0 ? _DistanceHeightBlend : useHigh), c = texture(_MainTex, uv);
    result = vec4(mix(c.rgb, fog.rgb, clamp(fog.a, 0.0, 1.0)), c.a);
}
