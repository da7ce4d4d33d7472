// Open water and canals: a level sheet that mirrors the sky over its own depth.
#pragma queue 1995
#pragma property _WDeep 0.02 0.1 0.2 1
#pragma property _VantNoise white
#pragma property _Cull 0
#include "Lit.glsl"

LINK highp vec3 position;

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _VantNoise;
uniform vec4 _WDeep;

void main() {
    highp vec3 toEye = _CameraPosition.xyz - position;
    float away = float(length(toEye));
    // Ripples from three layers of noise, read as heights; they calm down with distance, where they'd only flicker.
    highp float time = _VantEnv.y;
    highp vec2 p = position.xz;
    vec2 slope = vec2(0.0);
    for (int i = 0; i < 3; ++i) {
        highp float size = i == 0 ? 190.0 : i == 1 ? 71.0 : 23.0;
        highp vec2 drift = time * (i == 1 ? vec2(-0.9, 0.6) : vec2(0.7, 0.9)) / size;
        highp vec2 at = p / size + drift;
        vec4 here = texture(_VantNoise, at), right = texture(_VantNoise, at + vec2(0.004, 0.0)),
             ahead = texture(_VantNoise, at + vec2(0.0, 0.004));
        slope += vec2(right.a - here.a + right.b - here.b, ahead.a - here.a + ahead.b - here.b);
    }
    slope *= 0.65 / (1.0 + away * 0.012);
    vec3 n = normalize(vec3(-slope.x, 1.0, -slope.y)), eye = vec3(toEye / away);

    Surface s = NewSurface(_WDeep.rgb, position, n);
    s.rough = 0.12;
    float grazing = 0.03 + 0.97 * pow(1.0 - clamp(dot(n, eye), 0.0, 1.0), 5.0);
    vec3 mirrored = reflect(-eye, n);
    mirrored.y = abs(mirrored.y) + 0.02;
    vec3 color = Lit(s) * (1.0 - grazing) + Surroundings(normalize(mirrored)) * grazing * 0.9;
    fragment = vec4(Fogged(color, position), 1.0);
}
#endif
