//! shader "Things/Lawn"
//! color _Color 1 1 1 1
//! color _LightTone 0.72 0.88 0.5 1
//! color _DarkTone 0.62 0.83 0.47 1
//! queue 2400
//! pass Surface

//! fragment
void main()
{
    float patches = sin(place.x * 0.9 + sin(place.z * 1.3)) + sin(place.z * 0.8 + sin(place.x * 1.1));
    Finish(vec4(mix(_DarkTone.rgb, _LightTone.rgb, smoothstep(-0.1, 0.1, patches)) * _Color.rgb * _LightColor0.rgb, 1.0));
}
