// A frame of a clip: the middle of the game's picture as a square in a dark upright frame, the overlay over all of it.
// Written as YUV 4:2:0 (BT.709, limited range): all of Y, then U, then V, the top row first. Each call makes 8 x 2
// pixels.
layout(local_size_x = 8, local_size_y = 8) in;
layout(std430, binding = 0) writeonly buffer Out { uint result[]; };

uniform highp sampler2D _Src;   // linear colours
uniform highp sampler2D _Over;  // sRGB numbers multiplied by their coverage
uniform highp vec4 _Size;       // width, height
uniform highp vec4 _Band;       // where the square lies: x, y from the top, width, height
uniform highp vec4 _Crop;       // the part of the picture in it, 0 to 1 from the lower left
uniform highp vec4 _Bg0, _Bg1;  // around the square and at the far ends, sRGB

vec3 ToSrgb(vec3 c) {
    c = clamp(c, 0.0, 1.0);
    return mix(c * 12.92, 1.055 * pow(max(c, 0.0031308), vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c));
}

// Several taps where a pixel covers several of the picture's: windows and rails would flicker.
vec3 Game(vec2 place) {
    vec2 uv = _Crop.xy + vec2(place.x, 1.0 - place.y) * _Crop.zw, pixel = _Crop.zw / _Band.zw;
    int taps = int(clamp(ceil(pixel.y * float(textureSize(_Src, 0).y) * 0.5 - 0.01), 1.0, 3.0));
    vec3 sum = vec3(0);
    for (int y = 0; y < taps; ++y)
        for (int x = 0; x < taps; ++x)
            sum += textureLod(_Src, uv + ((vec2(x, y) + 0.5) / float(taps) - 0.5) * pixel, 0.0).rgb;
    return ToSrgb(sum / float(taps * taps));
}

vec3 Around(float y) {
    float below = _Band.y + _Band.w;
    return mix(_Bg0.rgb, _Bg1.rgb, y < _Band.y ? 1.0 - y / _Band.y : (y - below) / (_Size.y - below));
}

vec3 Pixel(ivec2 at) {
    vec2 p = vec2(at) + 0.5, place = (p - _Band.xy) / _Band.zw;
    bool inside = all(greaterThanEqual(place, vec2(0))) && all(lessThan(place, vec2(1)));
    vec4 over = textureLod(_Over, vec2(p.x, _Size.y - p.y) / _Size.xy, 0.0);
    return over.rgb + (inside ? Game(place) : Around(p.y)) * (1.0 - over.a);
}

float Brightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }
uint Luma(vec3 c) { return uint(16.5 + 219.0 * Brightness(c)); }

void main() {
    ivec2 size = ivec2(_Size.xy), first = ivec2(gl_GlobalInvocationID.xy) * ivec2(8, 2);
    if (first.x >= size.x || first.y >= size.y) return;
    uint top[2] = uint[2](0u, 0u), low[2] = uint[2](0u, 0u), u = 0u, v = 0u;
    for (int i = 0; i < 4; ++i) {
        ivec2 at = first + ivec2(i * 2, 0);
        vec3 a = Pixel(at), b = Pixel(at + ivec2(1, 0)), c = Pixel(at + ivec2(0, 1)), d = Pixel(at + ivec2(1, 1));
        int shift = (i & 1) * 16;
        top[i >> 1] |= (Luma(a) | Luma(b) << 8) << shift;
        low[i >> 1] |= (Luma(c) | Luma(d) << 8) << shift;
        vec3 mean = (a + b + c + d) * 0.25;
        u |= uint(128.5 + 224.0 * (mean.b - Brightness(mean)) / 1.8556) << i * 8;
        v |= uint(128.5 + 224.0 * (mean.r - Brightness(mean)) / 1.5748) << i * 8;
    }
    int row = size.x / 4, at = first.y * row + first.x / 4;
    result[at] = top[0];
    result[at + 1] = top[1];
    result[at + row] = low[0];
    result[at + row + 1] = low[1];
    int luma = row * size.y, colour = luma + first.y / 2 * (size.x / 8) + first.x / 8;
    result[colour] = u;
    result[colour + luma / 4] = v;
}
