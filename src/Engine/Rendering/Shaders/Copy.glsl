//! shader "Engine/Copy"
//! texture _MainTex clear
//! pass Surface cull=off depth=off
//! pass Over cull=off depth=off blend=alpha

//! fragment
void main()
{
    _result = SampleMultiplied_MainTex(uv);
}
