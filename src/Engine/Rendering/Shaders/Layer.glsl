//! shader "Engine/Layer"
//! texture _MainTex clear
//! pass Surface cull=off depth=off blend=alpha

//! fragment
void main()
{
    _result = texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0);
}
