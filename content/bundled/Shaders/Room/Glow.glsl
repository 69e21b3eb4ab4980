//! shader "Room/Glow"
//! color _Color 1 0.78 0.4 0.55
//! pass Surface blend=add depth=test

//! fragment
// On a ball around a lamp: brightest where one looks through its middle.
void main()
{
    float middle = max(dot(normalize(normal), ToEye()), 0.0);
    Finish(vec4(_Color.rgb, _Color.a * pow(middle, 5.0)));
}
