//! shader "Engine/Sky"
//! color _TopColor 0.55 0.72 0.92 1
//! color _BottomColor 0.96 0.95 0.98 1
//! pass Surface cull=off depth=test

//! fragment
void main()
{
    Finish(mix(_BottomColor, _TopColor, smoothstep(0.0, 1.0, uv.y)));
}
