//! shader "Tesmira/Hole"
//! pass Surface cull=off

//! fragment
// Covers what lies behind it, and leaves the picture empty there.
void main()
{
    _result = vec4(0.0);
}
