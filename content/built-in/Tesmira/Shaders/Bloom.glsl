//! shader "Tesmira/Bloom"
//! texture _MainTex clear
//! float   _BlurAmount 1
//! color   _BloomColor 1 1 1 1
//! vector  _BloomData 0 0 0 100000
//! pass Bright cull=off depth=off
//! pass Blur cull=off depth=off
//! pass Add cull=off depth=off blend=alpha

//! fragment
// _BloomData: threshold, threshold - knee, 2 * knee, 1 / (4 * knee).
vec3 Bright(vec2 at)
{
    vec3 color = texture(_MainTex, at).rgb;
    float brightness = max(color.r, max(color.g, color.b));
    float soft = clamp(brightness - _BloomData.y, 0.0, _BloomData.z);
    return color * max(soft * soft * _BloomData.w, brightness - _BloomData.x) / max(brightness, 0.0001);
}

void main()
{
#if defined(PASS_BRIGHT)
    // Four samples cover all pixels that become one, so that small sparks do not flicker.
    vec4 away = vec4(-1.0, -1.0, 1.0, 1.0) * _Picture.zwzw * 0.25 * max(1.0, _BlurAmount * 0.5);
    _result = vec4(Bright(uv + away.xy) + Bright(uv + away.xw) + Bright(uv + away.zy) + Bright(uv + away.zw), 0.0) * 0.25;
#elif defined(PASS_BLUR)
    vec2 away = _BlurAmount * 0.5 / vec2(textureSize(_MainTex, 0));
    vec4 sum = vec4(0.0);
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++)
            sum += texture(_MainTex, uv + vec2(x, y) * away) * float((2 - abs(x)) * (2 - abs(y)));
    _result = sum / 16.0;
#else
    _result = vec4(texture(_MainTex, uv).rgb * _BloomColor.rgb, 0.0); // light is added and hides nothing
#endif
}
