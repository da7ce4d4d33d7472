// The clouds over the city: lumps like those of smoke, lit from above.
#pragma queue 2990
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 2
#pragma property _Color 1 1 1 1
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec3 color;

#ifdef VERTEX
uniform mediump vec4 _Color;

void main() {
    position = ToWorld(vertexPosition + vertexNormal * 12.0);  // so far that they melt into one
    normal = NormalToWorld(vertexNormal);
    float sun = clamp(dot(normal, _SunDirection.xyz) * 0.5 + 0.5, 0.0, 1.0);
    float high = clamp(float(position.y - 185.0) / 45.0, 0.0, 1.0);
    vec3 shade = mix(_VantFog.rgb, _VantSkyTop.rgb, 0.3) * 0.95;
    vec3 white = _Color.rgb * mix(vec3(1.05), _VantSunCol.rgb * 1.2, 0.5 - 0.5 * _VantEnv.z);
    color = mix(shade, white, (0.25 + 0.75 * sun) * (0.45 + 0.55 * high));
    // Far ones lie in the same haze as the sky behind them.
    color = mix(color, _VantSkyHor.rgb, 0.6 * smoothstep(300.0, 1100.0, float(distance(position.xz, _CameraPosition.xz))));
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
void main() {
    highp vec3 to = _CameraPosition.xyz - position;
    float away = float(length(to)), facing = clamp(dot(normalize(normal), vec3(to / away)), 0.0, 1.0);
    vec4 n = texture(_VantNoise, position.xz / 260.0 + position.y * vec2(0.004, -0.003));
    // Gone long before it turns away, and frayed: neither lumps nor their corners show.
    float a = smoothstep(0.3, 0.95, facing * 1.35 - (n.g * 0.5 + n.b * 0.4 + n.a * 0.1));
    fragment = vec4(color, a * 0.92 * smoothstep(60.0, 190.0, away));  // one flies through them without a wall of white
}
#endif
