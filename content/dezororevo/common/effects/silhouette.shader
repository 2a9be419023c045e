// A shape in one colour.
uniform vec4 _Color = vec4(1, 0, 0, 1);
uniform float _Scale = 1.0;                                // its brightness

void main() { result = vec4(_Color.rgb * _Scale, _Color.a); }
