// Draws lines where one thing stands before another, and where surfaces meet at an angle. The camera has to give its depths.
uniform vec4 _EdgeColor = vec4(0, 0, 0, 1);
uniform vec4 _EdgeNormalColor = vec4(0, 0, 0, 1);
uniform float _Thickness = 1.0;                            // in pixels
uniform vec4 _DepthThresholds = vec4(0, 0.00025, 0, 0);    // from which step in depth a line begins to show, and shows fully
uniform vec4 _NormalsThresholds = vec4(0, 0.25, 0, 0);

void main() {
    vec2 a = texel * floor(_Thickness * 0.5 + 0.5), b = a * vec2(1, -1);  // whole pixels, which lie alike on both sides
    vec2 inside = a + texel * 1.5, at = clamp(uv, inside, 1.0 - inside);  // no surface is known beyond the edge
    vec4 c = texture(_MainTex, uv);
#ifdef OUTLINE_USE_NORMALS
    float turn = distance(Normal(at + a), Normal(at - a)) + distance(Normal(at + b), Normal(at - b));
    c.rgb = mix(c.rgb, _EdgeNormalColor.rgb, _EdgeNormalColor.a * smoothstep(_NormalsThresholds.x, _NormalsThresholds.y, turn));
#endif
#ifdef OUTLINE_USE_DEPTH
    // On a plane, however steep, opposite steps are alike.
    float here = texture(depths, at).r * 2.0, step = abs(texture(depths, at + a).r + texture(depths, at - a).r - here) +
                                                     abs(texture(depths, at + b).r + texture(depths, at - b).r - here);
    c.rgb = mix(c.rgb, _EdgeColor.rgb, _EdgeColor.a * smoothstep(_DepthThresholds.x, _DepthThresholds.y, step));
#endif
    result = c;
}
