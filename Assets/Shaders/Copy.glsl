// A picture into another target: 0 as light, 1 as the bytes it would have in sRGB, for windows that don't encode.
#include "Common.glsl"

#ifdef FRAGMENT
uniform highp sampler2D _BlitTexture;

void main() {
    vec3 c = texture(_BlitTexture, screenUv).rgb;
#if PASS == 1
    c = mix(c * 12.92, 1.055 * pow(max(c, 0.0031308), vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c));
#endif
    fragment = vec4(c, 1.0);
}
#endif
