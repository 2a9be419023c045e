// A ring that runs over the picture from where the finger was last, as over water.
uniform vec4 _startPos;                                    // its middle, in parts of the picture
uniform float _curWaveDis = 0.0;                           // how far it has come, in parts of the picture's height
uniform float _waveWidth = 0.3;
uniform float _distanceFactor = 60.0;                      // how close its crests lie
uniform float _timeFactor = -30.0;                         // how fast they move within it
uniform float _totalFactor = 1.0;                          // how much they bend what is seen

void main() {
    vec2 shape = vec2(texel.y / texel.x, 1.0), way = (uv - _startPos.xy) * shape;
    float far = length(way), ring = clamp(_waveWidth - abs(_curWaveDis - far), 0.0, _curWaveDis);
    vec2 bend = way / max(far, 0.0001) * sin(far * _distanceFactor + _curWaveDis * _timeFactor) * ring * _totalFactor * 0.01;
    result = texture(_MainTex, clamp(uv + bend / shape, 0.0, 1.0));
}
