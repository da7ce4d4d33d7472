// Open water and canals: a level sheet that mirrors the sky over its own depth.
#pragma queue 1995
#pragma property _WDeep 0.02 0.1 0.2 1
#pragma property _WShallow 0.05 0.25 0.3 1
#pragma property _WShore 160
#pragma property _WFoam 0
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
uniform vec4 _WDeep, _WShallow;
uniform highp float _WShore;  // where the open sea begins, along z
uniform float _WFoam;         // 0: no such shore

// The slope of one layer of waves, read from the noise as heights.
vec2 Waves(highp vec2 at, vec4 channel) {
    const highp float STEP = 1.0 / 256.0;
    float here = dot(texture(_VantNoise, at), channel);
    return vec2(dot(texture(_VantNoise, at + vec2(STEP, 0.0)), channel) - here,
                dot(texture(_VantNoise, at + vec2(0.0, STEP)), channel) - here);
}

void main() {
    highp vec3 toEye = _CameraPosition.xyz - position;
    float away = float(length(toEye));
    vec3 eye = vec3(toEye / away);
    highp float time = _VantEnv.y;
    highp vec2 p = position.xz;
    vec2 slope = Waves(p / 240.0 + time * vec2(0.004, 0.003), vec4(0.0, 0.0, 1.0, 0.0)) * 0.55 +
                 Waves(p.yx / 110.0 - time * vec2(0.006, 0.009), vec4(0.0, 0.0, 0.0, 1.0)) * 0.4 +
                 Waves(p / 31.0 + time * vec2(0.021, -0.017), vec4(0.0, 0.0, 0.0, 1.0)) * 0.35;
    slope /= 1.0 + away * 0.006;  // from afar single waves would only flicker
    vec3 n = normalize(vec3(-slope.x, 1.0, -slope.y));

    // Broad lighter and darker reaches, where wind and depth change.
    float reaches = texture(_VantNoise, p / 900.0).g;
    Surface s = NewSurface(_WDeep.rgb * (0.75 + 0.5 * reaches), position, n);
    s.rough = 0.14;
    // Along the shore one sees the ground, and waves run out in foam.
    float foam = 0.0;
    float outwards = float(position.z - _WShore);
    if (_WFoam > 0.0 && outwards < 60.0) {
        vec4 wild = texture(_VantNoise, p / 70.0), fine = texture(_VantNoise, p / 13.0 + float(time) * 0.01);
        outwards = max(outwards + (wild.g - 0.5) * 5.0, 0.0);
        s.albedo = mix(s.albedo, _WShallow.rgb, _WFoam * exp(-outwards / 11.0));
        float wave = 2.5 + 2.2 * sin(float(time) * 0.45 + wild.r * 9.0);
        float lace = smoothstep(0.42, 0.6, fine.b * 0.6 + fine.a * 0.4);
        foam = _WFoam * (smoothstep(1.6, 0.0, abs(outwards - wave)) + 0.6 * smoothstep(1.2, 0.0, abs(outwards - wave - 5.5))) * lace;
        foam = clamp(foam, 0.0, 0.85);
        s.albedo = mix(s.albedo, vec3(0.85), foam);
    }
    float grazing = (0.03 + 0.97 * pow(1.0 - clamp(dot(n, eye), 0.0, 1.0), 5.0)) * (1.0 - foam);
    vec3 mirrored = reflect(-eye, n);
    mirrored.y = abs(mirrored.y) + 0.02;
    vec3 color = Lit(s) * (1.0 - grazing) + Mirrored(position, normalize(mirrored)) * grazing;
    color += vec3(0.005, 0.009, 0.021) * _VantEnv.z;  // at night the water is never quite black
    fragment = vec4(Fogged(color, position), 1.0);
}
#endif
