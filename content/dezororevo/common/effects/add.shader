// Adds the light of another picture.
uniform sampler2D _AddTex;

void main() {
    vec4 c = texture(_MainTex, uv);
    result = vec4(c.rgb + texture(_AddTex, uv).rgb, c.a);
}
