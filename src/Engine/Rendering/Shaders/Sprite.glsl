//! shader "Engine/Sprite"
//! color   _Color 1 1 1 1
//! texture _MainTex white soft
//! vector  _MainTex_ST 1 1 0 0
//! pass Surface cull=off blend=alpha

//! fragment
void main()
{
    Finish(_Color * tint * Sample_MainTex(uv * _MainTex_ST.xy + _MainTex_ST.zw));
}
