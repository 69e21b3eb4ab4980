//! shader "Engine/Copy"
//! texture _MainTex clear
//! pass Surface cull=off depth=off
//! pass Over cull=off depth=off blend=alpha

//! fragment
void main()
{
    vec4 texel = texture(_MainTex, uv);
    _result = vec4(texel.rgb * mix(texel.a, 1.0, _MainTex_Info.z), texel.a);
}
